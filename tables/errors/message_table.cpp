/*
 * Holds the library's texts in a table built at compile time and finds them by id with a binary
 * search. `GetMessageText` and `IsMessageId` share that search and differ in what a missing id
 * means: for the first it is a fault, which throws while the trap is on and gives an empty text
 * while it is off; for the second it is a plain no. A caller that can't be sure of an id asks
 * `IsMessageId` first, as `FormatPendingErrors` does.
 */
#include "tables/errors/message_table.h"

#include <algorithm>
#include <string>

#include "tables/errors/error_trap.h"

namespace tabrix {
namespace {

// The text is a string literal, so its pointer stays valid as long as the program runs and nobody
// frees it. Placeholders such as %s and %d are stored as they are and not filled in here; whoever
// formats a text must pass arguments that match them in number, order and type. Text 6270, for
// one, takes two integers.
struct Message {
    int id;
    const char* text;
};

/// The library's fixed texts. Errors reach callers as numbers only, so most of their ids have no row.
constexpr Message messageTable[] = {
    {479, "Internal Error: %u"},
    {480,
     "The indexes of map %s are damaged; all data is intact.  Please pack the graphics of this database to correct "
     "this problem."},
    {524, "Cannot access file %s for reading."},
    {525, "Cannot access file %s for writing."},
    {588, "Too many errors.  Error information has been lost."},
    {611, "An identifier"},
    {612, "A string constant"},
    {613, "A numeric constant"},
    {614, "An unrecognized token."},
    {973, "Program cannot run because required resource was not found.  Executable file may be damaged."},
    {988, "Normalization table character %s cannot be converted."},
    {1580, "The server may not be able to fetch in this direction."},
    {2202, "Entire Worksheet"},
    {3023, "Packing graphic data..."},
    {3046, "Indexing field %s of table %s..."},
    {3047, "Indexing field %s..."},
    {3600, "Unsupported Character"},
    {3700, "The statement has no such column."},
    {3706, "The index file %s was build using a different language."},
    {3707, "Unable to access index for field %s of table %s."},
    {6000, "KESTOVAW"},
    {6020, "Point"},
    {6021, "Line"},
    {6022, "Polyline"},
    {6023, "Arc"},
    {6024, "Region"},
    {6025, "Text"},
    {6026, "Rectangle"},
    {6027, "Rounded Rectangle"},
    {6028, "Ellipse"},
    {6029, "Frame"},
    {6035, "into "},
    {6057, "Multipoint"},
    {6058, "Collection"},
    {6093, "\\Remote\\Table"},
    {6094, "\\Remote\\NoWritableColumn"},
    {6095, "\\Remote\\ConnectText"},
    {6098, "\\Remote\\NoKey"},
    {6108, "TABLE"},
    {6180, " Titles"},
    {6248, "Register Table"},
    {6249, "Delimiter"},
    {6250, "Titles"},
    {6251, "Charset"},
    {6252, "Range"},
    {6270, "CoordSys Earth Projection %d, %d"},
    {6271, " Bounds (%.12g, %.12g) (%.12g, %.12g)"},
    {6272, R"(CoordSys NonEarth Units "%s")"},
    {6273, R"(, "%s")"},
    {6274, ", %d, %.12g, %.12g, %.12g, %.12g, %.12g, %.12g, %.12g, %.12g"},
    {6275, R"(CoordSys Layout Units "%s")"},
    {6301, "Char"},
    {6302, "Decimal"},
    {6303, "Integer"},
    {6304, "Smallint"},
    {6305, "Date"},
    {6306, "Logical"},
    {6308, "Float"},
    {6309, "Memo"},
    {6310, "Time"},
    {6311, "DateTime"},
    {6312, "LargeInt"},
    {6400, "mi"},
    {6401, "km"},
    {6402, "in"},
    {6403, "ft"},
    {6404, "yd"},
    {6405, "mm"},
    {6406, "cm"},
    {6407, "m"},
    {6408, "survey ft"},
    {6409, "nmi"},
    {6410, "twip"},
    {6411, "pt"},
    {6412, "pica"},
    {6413, "degree"},
    {6414, "sq mi"},
    {6415, "sq km"},
    {6416, "sq in"},
    {6417, "sq ft"},
    {6418, "sq yd"},
    {6419, "sq mm"},
    {6420, "sq cm"},
    {6421, "sq m"},
    {6422, "sq survey ft"},
    {6423, "sq nmi"},
    {6424, "sq twip"},
    {6425, "sq pt"},
    {6426, "sq pica"},
    {6427, "sq degree"},
    {6428, "acre"},
    {6429, "hectare"},
    {6430, "li"},
    {6431, "ch"},
    {6432, "rd"},
    {6433, "sq li"},
    {6434, "sq ch"},
    {6435, "sq rd"},
    {6436, "perch"},
    {6437, "rood"},
    {6525, "Index"},
    {6600, "ASCII"},
    {6601, "WKS"},
    {6602, "XLS"},
    {6603, "DBF"},
    {6604, "NATIVE"},
    {6606, "LINKED"},
    {6607, "ACCESS"},
    {6608, "QUERY"},
    {6609, "ODBC"},
    {6613, "SHAPEFILE"},
    {6615, "WFS"},
    {6618, "FME"},
    {6992, "luSrvOdbc.so"},
    {6997, "ODBC"},
    {6998, "Default"},
    {7100, "CREATE TABLE `%s` (KESTOVA_ID autoincrement CONSTRAINT primarykey PRIMARY KEY"},
    {7101, "CHAR(%ld)"},
    {7102, "INTEGER"},
    {7103, "SMALLINT"},
    {7104, "CURRENCY"},
    {7105, "DOUBLE"},
    {7106, "DATE"},
    {7107, "LOGICAL"},
    {7108, "DROP TABLE `%s` "},
    {7110, ";pwd="},
    {7111, ";"},
    {7112, "KESTOVA_ID"},
    {7113, "create unique index `KV_INDEX_FIELD` on `%s`(`%s`)"},
    {7114, "KV_INDEX_FIELD"},
    {7115, "alter table `%s` add `KESTOVA_ID` counter"},
    {7116, "="},
    {7117, "KV__QUERY__TEMP"},
    {7118, "select `%s` from `%s` where `%s` > %ld"},
    {7119, ","},
    {7120, " "},
    {7121, ")"},
    {7122, "("},
    {7123, ""},
    {7124, "Alter Table `%s` Drop Column `%s`"},
    {7125, "Alter Table `%s` Add Column `%s` %s"},
    {7126, "Drop Index `%s` On `%s`"},
    {7127, "\\Remote\\Driver"},
    {7129, "\\Remote\\OracleOption"},
    {7600, "\\Remote\\UseWorkspace"},
    {7601, "\\Remote\\Workspace"},
    {7602, "\\Remote\\SecondWorkspace"},
};
// The binary search would miss rows that are out of order, so such a table doesn't compile:
// swapping 611 and 612 is enough to stop the build. Equal ids would pass this check, but only the
// first of them would ever be found, so a new row needs an id of its own.
static_assert(std::ranges::is_sorted(messageTable, {}, &Message::id));

const Message* findMessage(int id) {
    // This finds the first row whose id isn't smaller, which need not be the one asked for. For
    // 6307 it stops at 6308, so the ids must still be compared; for 7603 it runs to the end, which
    // must be ruled out before the row is read.
    const Message* message = std::ranges::lower_bound(messageTable, id, {}, &Message::id);
    return message != std::end(messageTable) && message->id == id ? message : nullptr;
}

}  // namespace

// The result is never null. It can be empty for a listed id too, as 7123 has an empty text, so
// emptiness doesn't tell that an id is missing.
const char* GetMessageText(int id) {
    if (const Message* message = findMessage(id)) return message->text;
    // Returns while the trap is off, which is when the empty text below is reached.
    ThrowFatalError("Unable to access string resource (" + std::to_string(id) + ")");
    return "";
}

// Doesn't touch the trap, so it can ask about any number, even one that `GetMessageText` would
// throw for.
bool IsMessageId(int id) {
    return findMessage(id) != nullptr;
}

}  // namespace tabrix
