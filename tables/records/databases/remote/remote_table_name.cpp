/*
 * Cuts a table name, as a user writes it for a server, into its parts, and joins owner and table
 * again for use in a statement. The splitting moves views over the caller's text and copies
 * strings only at the end. Which parts are looked for, and in what order, depends on flags of the
 * connection, so it must be connected before.
 */
#include "tables/records/databases/remote/remote_table_name.h"

#include <algorithm>
#include <utility>

#include "tables/records/databases/sql_text.h"
#include "tables/text/text_routines.h"

namespace tabrix {
namespace {

constexpr std::size_t longestName = 780;
constexpr std::size_t longestQualifier = 512;
constexpr std::size_t longestPart = 128;

/// Takes the text before the first of the signs off the front, with that sign; all of it when there is none.
std::string_view takeUpTo(std::string_view& text, std::string_view signs) {
    const std::string_view start = text.substr(0, text.find_first_of(signs));
    // The sign goes too. Without one, the minimum keeps the step inside the text: for "abc" it is
    // 3, not 4.
    text.remove_prefix(std::min(start.size() + 1, text.size()));
    return start;
}

std::string_view defaultOwner(const ServerConnection& server) {
    const std::string_view dbms = server.dbmsName;
    if (dbms == "IUS") return {};
    const bool hasSchemas = (dbms == "SQL Server OX" || dbms == "Microsoft SQL Server") && server.dbmsVersion >= 9;
    return hasSchemas ? server.defaultSchema : server.userName;
}

}  // namespace

bool SplitRemoteTableName(const ServerConnection& server, std::string_view name, TableNameParts& parts) {
    std::string_view rest = TrimTrailingBlanks(name);
    std::string_view table = takeUpTo(rest, " ");
    std::string_view qualifier;
    std::string_view owner;
    const std::string_view separator = server.qualifierSeparator;
    if (server.usesQualifiers && table.find_first_of(separator) != table.npos) {
        qualifier = takeUpTo(table, separator);
        if (!server.qualifierFirst) std::swap(qualifier, table);
    }
    if (server.usesOwners) {
        // With "." as separator and the qualifier first, "a.b" arrives as qualifier "a" and table
        // "b". This makes "b" the owner and empties the table; the next step then moves both
        // along, to owner "a" and table "b".
        owner = takeUpTo(table, ".");
        // Of two names the first is the owner.
        if (table.empty()) table = std::exchange(owner, server.qualifierFirst ? std::exchange(qualifier, {}) : "");
        if (owner.empty()) owner = defaultOwner(server);
    }

    bool fits = true;
    const auto fitted = [&](std::string_view text, std::size_t longest) {
        fits = fits && text.size() <= longest;
        return std::string(TrimTrailingBlanks(text.substr(0, longest)));
    };
    // The parts are filled even when one is cut. The result must be read after this, since each
    // call of the lambda may clear it.
    parts = {fitted(qualifier, longestQualifier), fitted(owner, longestPart), fitted(table, longestPart),
             fitted(rest, longestPart), fitted(name, longestName)};
    return fits;
}

std::string quotedTableName(const ServerConnection& server, std::string_view owner, std::string_view table) {
    return (owner.empty() ? "" : sqlQuoted(owner, server.identifierQuote) + '.') +
           sqlQuoted(table, server.identifierQuote);
}

}  // namespace tabrix
