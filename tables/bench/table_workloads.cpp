// Whole tables through the operations. Each size is a number of rows.
#include <vector>

#include "harness/workload.h"
#include "platform/text.h"
#include "tables/tests/sample_tables.h"

namespace tabrix {
namespace {

using harness::Run;
using harness::Workload;

// What a sample table has besides its three columns: points as objects, an index on the number or
// one on the name.
enum class With { Nothing, Points, Index, TextIndex };

/// Rows of a name, a key in no order and a height, and the table that they go into.
class SampleTable {
public:
    // Counts from 1, as the functions that take a table handle do; the Name column is 1.
    static constexpr int keyField = 2;

    explicit SampleTable(const Run& run) : path_(run.folder().path("sample.TAB")), points_(run.points()) {
        for (std::size_t row = 0; row < points_.size(); ++row) {
            // The row texts are made here so that their formatting stays out of the measured
            // filling. Columns are parted by tabs, and the name is quoted. Dividing the key by 7
            // makes names repeat: keys 70 to 76 all give "site 10".
            texts_.push_back(platform::formatted("\"site %d\"\t%d\t%.3f", keyOf(row) / 7, keyOf(row), points_[row].z));
        }
    }

    const std::string& path() const { return path_; }
    // The fraction is cut off, so an x of 0.5 gives 5000. searchOften() relies on getting the same
    // key again for the same row.
    int keyOf(std::size_t row) const { return static_cast<int>(points_[row].x * 10'000); }

    /// Replaces the table by an empty one.
    void create(With with) const {
        TableLayout layout{{makeFieldInfo("Name", FieldType::Char, 16), makeFieldInfo("Key", FieldType::Integer),
                            makeFieldInfo("Height", FieldType::Float)}};
        if (with == With::Points) layout.coordSys = samples::coordSysOf();
        Table table = Table::create(path_, layout);
        // The index is made while the table is empty, so that fill() pays for each key as its row
        // goes in.
        if (with == With::Index) checkResult(TbxlCreateFieldIndex(table.handle(), keyField));
        if (with == With::TextIndex) checkResult(TbxlCreateFieldIndex(table.handle(), 1));
        table.close();
    }

    // Adds the rows behind those already there, which is what appending() builds on. The result is
    // the row number that the last insertion reported.
    double fill(With with) const {
        Table table = Table::open(path_, updateMode);
        int row = 0;
        for (std::size_t i = 0; i < texts_.size(); ++i) {
            const TbxlObject point = samples::pointAt(points_[i].x, points_[i].y);
            checkResult(
                TbxlInsertRow(table.handle(), texts_[i].c_str(), with == With::Points ? &point : nullptr, &row));
        }
        table.close();
        return row;
    }

private:
    std::string path_;
    std::vector<harness::BenchPoint> points_;
    std::vector<std::string> texts_;
};

std::function<void(Run&)> inserting(With with) {
    return [with](Run& run) {
        const SampleTable sample(run);
        // The table is replaced by an empty one in the second function, apart from the measured
        // filling. Without it the rows would pile up.
        run.measure([&] { return sample.fill(with); }, [&] { sample.create(with); });
    };
}

/// The same into a table that has as many rows already.
std::function<void(Run&)> appending(With with) {
    return [with](Run& run) {
        const SampleTable sample(run);
        // Makes the table and fills it once, index included, so that the measured filling meets as
        // many rows and keys as it adds.
        const auto prepare = [&] {
            sample.create(with);
            sample.fill(with);
        };
        run.measure([&] { return sample.fill(with); }, prepare);
    };
}

// The table is filled once, before measuring. That holds only for work that leaves the table as it
// is, as the functions below do.
std::function<void(Run&)> onFilledTable(With with, double (*work)(const SampleTable&)) {
    return [with, work](Run& run) {
        const SampleTable sample(run);
        sample.create(with);
        sample.fill(with);
        run.measure([&] { return work(sample); });
    };
}

double openOften(const SampleTable& sample) {
    double rows = 0;
    // The table is a temporary, so it is closed again before the next opening.
    for (int time = 0; time < 100; ++time) rows += Table::open(sample.path()).rowCount();
    return rows;
}

double readAsText(const SampleTable& sample) {
    const Table table = Table::open(sample.path());
    // One buffer and one object serve for all rows; each reading overwrites the last.
    char text[rowTextSize];
    TbxlObject object;
    double sum = 0;
    for (int row = 1, rows = table.rowCount(); row <= rows; ++row) {
        checkResult(TbxlReadRow(table.handle(), row, text, &object));
        sum += object.point.position.x;
    }
    return sum;
}

double readTyped(const SampleTable& sample) {
    Table table = Table::open(sample.path());
    double sum = 0;
    for (int row = 1, rows = table.rowCount(); row <= rows; ++row) {
        // Takes one number and the object from the fetched row, without making a row text as
        // readAsText() does. A row that can't be fetched adds nothing.
        if (table.fetch(row)) sum += table.number(3).value_or(0) + table.object().point.position.x;
    }
    return sum;
}

double searchOften(const SampleTable& sample) {
    // Opened once outside the loop, but within the pass, so the opening is part of the time.
    const Table table = Table::open(sample.path());
    const std::size_t rows = table.rowCount();
    double sum = 0;
    for (std::size_t search = 0; search < 100'000; ++search) {
        // Goes through the rows in scattered order: with 10,000 rows search 1 takes row 7919 and
        // search 2 takes 15,838 % 10,000 = 5838, both from 0. 7919 is prime and shares no factor
        // with the sizes used, so no row comes twice before each has come once.
        const std::string key = std::to_string(sample.keyOf(search * 7919 % rows));
        int row = 0;
        // Keys can repeat, so the row found is the first with that key and not always the one the
        // key was taken from.
        checkResult(TbxlFindByKey(table.handle(), SampleTable::keyField, key.c_str(), findFirst, &row));
        sum += row;
    }
    return sum;
}

const Workload insertPoints("table-insert-points", {"1m"}, "2k", inserting(With::Points));
const Workload insertPlain("table-insert-plain", {"100k"}, "2k", inserting(With::Nothing));
const Workload insertIndexed("table-insert-indexed", {"100k"}, "2k", inserting(With::Index));
const Workload insertByText("table-insert-text-index", {"100k"}, "2k", inserting(With::TextIndex));
const Workload appendPlain("table-append-plain", {"100k"}, "2k", appending(With::Nothing));
const Workload appendIndexed("table-append-indexed", {"100k"}, "2k", appending(With::Index));
const Workload appendByText("table-append-text-index", {"100k"}, "2k", appending(With::TextIndex));
const Workload readPoints("table-read-points", {"1m"}, "2k", onFilledTable(With::Points, readAsText));
const Workload fetchPoints("table-fetch-points", {"1m"}, "2k", onFilledTable(With::Points, readTyped));
const Workload open100("table-open-100-times", {"1k", "1m"}, "2k", onFilledTable(With::Points, openOften));
const Workload search100k("table-search-100k-times", {"10k", "1m"}, "2k", onFilledTable(With::Index, searchOften));

}  // namespace
}  // namespace tabrix
