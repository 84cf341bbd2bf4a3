// Delimited texts and worksheets of x, y and z. Each size is a number of rows.
#include <charconv>

#include "harness/workload.h"
#include "platform/text.h"
#include "tables/Tabrix.h"
#include "tables/definition/statements.h"
#include "tables/tests/sample_sheets.h"

namespace tabrix {
namespace {

using harness::Run;
using harness::Workload;

constexpr const char* textClause = R"("ASCII" Delimiter "," Titles)";

// The first line holds the column names, which the Titles in textClause makes no row of.
std::string writeText(const Run& run) {
    std::string text = "x,y,z\n";
    for (const auto& [x, y, z] : run.points()) text += platform::formatted("%.3f,%.3f,%.2f\n", x, y, z);
    return run.folder().write("points.csv", text);
}

std::string writeWorksheet(const Run& run, bool excel) {
    std::string records;
    int cell = 0;
    for (const auto& [x, y, z] : run.points()) {
        for (const double number : {x, y, z}) {
            // Cells are counted through: cell 7 is the second of the third row, 7 / 3 = 2 and 7 %
            // 3 = 1, both from 0. The two record makers take row and column in opposite order.
            records += excel ? sheets::number(cell / 3, cell % 3, number)
                             : sheets::record(14, sheets::Byte{0xFF}, cell % 3, cell / 3, number);
            ++cell;
        }
    }
    return run.folder().write("points.xls", excel ? sheets::biff(4, records) : sheets::wks(records));
}

// Gives the path of the table definition that the statement leaves for the file, which is what
// Table::open() needs.
std::string registerFile(const std::string& path, const std::string& clause) {
    RunStatementText("Register Table " + QuoteText(path) + " Type " + clause);
    return TabPathForFile(path);
}

double sumOfRows(Table& table, bool backwards) {
    double sum = 0;
    // Of three rows it fetches 1, 2, 3 or, backwards, 3, 2, 1. The number of rows is asked for
    // once, before the first fetch.
    for (int step = 0, rows = table.rowCount(); step < rows; ++step) {
        // The numbers are taken without a check for absent ones, which holds because the writers
        // above fill all three columns of each row.
        if (table.fetch(backwards ? rows - step : step + 1))
            sum += *table.number(1) + *table.number(2) + *table.number(3);
    }
    return sum;
}

/// What a pass over the text costs at the least: reading its bytes and converting its numbers.
void convertNumbers(Run& run) {
    const std::string path = writeText(run);
    run.measure([&] {
        const std::string text = platform::readWholeFile(path);
        const char* end = text.data() + text.size();
        double sum = 0;
        // Starts behind the line of titles. from_chars stops at the comma or line end behind a
        // number, and the 1 steps over it, so both separators are handled alike.
        for (const char* next = text.data() + text.find('\n') + 1; next < end;) {
            double number = 0;
            next = std::from_chars(next, end, number).ptr + 1;
            sum += number;
        }
        return sum;
    });
}

void registerText(Run& run) {
    const LibraryUse library;
    const std::string path = writeText(run);
    // The file is written before, so the pass has the registration, the opening and the row count,
    // but no row is fetched.
    run.measure([&] { return Table::open(registerFile(path, textClause)).rowCount(); });
}

/// The opening, which counts the lines, is part of the pass.
std::function<void(Run&)> readingText(bool backwards) {
    return [backwards](Run& run) {
        const LibraryUse library;
        // Registered once, outside the pass, unlike the worksheets below.
        const std::string tabPath = registerFile(writeText(run), textClause);
        run.measure([&] {
            Table table = Table::open(tabPath);
            return sumOfRows(table, backwards);
        });
    };
}

std::function<void(Run&)> readingWorksheet(bool excel) {
    return [excel](Run& run) {
        const LibraryUse library;
        const std::string path = writeWorksheet(run, excel);
        run.measure([&] {
            // Registering belongs to the pass here. The rows are then read from the last to the
            // first.
            Table table = Table::open(registerFile(path, excel ? R"("XLS")" : R"("WKS")"));
            return sumOfRows(table, true);
        });
    };
}

const Workload numbersAlone("text-numbers-alone", {"1m"}, "2k", convertNumbers);
const Workload textRegister("text-register", {"1m"}, "2k", registerText);
const Workload textForwards("text-read", {"1m"}, "2k", readingText(false));
const Workload textBackwards("text-read-backwards", {"1m"}, "2k", readingText(true));
const Workload excelSheet("excel-register-and-read", {"6k", "60k"}, "2k", readingWorksheet(true));
const Workload lotusSheet("lotus-register-and-read", {"6k", "60k"}, "2k", readingWorksheet(false));

}  // namespace
}  // namespace tabrix
