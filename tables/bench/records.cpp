// Native records and their indexes, without row texts and objects.

#include <cstdio>
#include <optional>
#include <random>

#include "harness/workload.h"
#include "platform/bytes.h"
#include "tables/records/field_indexes.h"

namespace tabrix {
namespace {

constexpr std::size_t headerBytes = 161;
// One byte in front and the 20 + 4 + 8 + 8 of the columns that Sample::create() makes. Other
// columns there need other numbers here, as "records-plain-read" goes by them alone.
constexpr std::size_t recordBytes = 41;

/// A table of a name, a number and two reals in the run's folder.
class Sample {
public:
    // Keeps a reference to the run's folder, so a sample must not outlive its run.
    explicit Sample(const harness::Run& run) : folder_(run.folder()), rows_(run.size()) {
        data.type = TableDataType::Native;
    }

    std::string dataPath() const { return folder_.path("sample.DAT"); }

    // Has to come before open() and fill(), since it sets the fields they work with. It leaves the
    // table closed and empty.
    void create() {
        fields = {{"Name", FieldType::Char, 20},
                  {"Id", FieldType::Integer},
                  {"X", FieldType::Float},
                  {"Y", FieldType::Float}};
        CreateTableData(data, dataPath(), fields);
        CloseTableData(data);
    }

    void open(AccessMode mode) {
        OpenTableData(data, dataPath(), fields);
        BeginDataAccess(data, mode);
        // The indexes work on this object's own data and fields, which is why insertRow() needs no
        // arguments. They are made anew at each opening, after the data has been opened.
        indexes.emplace(folder_.path("sample.TAB"), data, fields).open(mode);
    }

    void close() {
        // The indexes go first, while the data they belong to is still open.
        indexes->close();
        CloseTableData(data);
    }

    // Adds rows behind those already there and gives the number of all rows, not of the new ones.
    // An index is named only at the first filling; later ones find it in the table.
    double fill(std::optional<std::size_t> indexedField = std::nullopt) {
        open(AccessMode::Update);
        // Made before the first row goes in, so that each insertion pays for its key.
        if (indexedField) indexes->CreateFieldIndex(*indexedField);
        for (std::size_t row = 0; row < rows_; ++row) {
            fields[1].value.integer = randomId();
            // Name and Id come from the same random number, such as 17 and "Place 17". The text is
            // set anew for each row because AppendInteger() adds to what is there.
            fields[0].value.text = "Place ";
            AppendInteger(fields[0].value.text, fields[1].value.integer);
            fields[2].value.real = fields[3].value.real = static_cast<double>(row);
            indexes->insertRow();
        }
        close();
        return data.rowCount;
    }

    // From 0 to one less than the number of rows, with repeats, so the keys in an index aren't
    // unique. The fixed seed gives each new sample the same sequence.
    std::int64_t randomId() { return static_cast<std::int64_t>(random_() % rows_); }

    TableData data;
    FieldList fields;
    std::optional<FieldIndexes> indexes;

private:
    const harness::ScratchFolder& folder_;
    std::size_t rows_;
    std::minstd_rand random_{1};
};

const harness::Workload pass("records-pass", {"1m"}, "2k", [](harness::Run& run) {
    Sample sample(run);
    sample.create();
    sample.fill();
    run.measure([&] {
        double sum = 0;
        sample.open(AccessMode::Read);
        // Records are counted from 1. Adding up the last column makes the result comparable with
        // that of the plain read below.
        for (std::int32_t row = 1; row <= sample.data.rowCount; ++row) {
            ReadDataRecord(sample.data, sample.fields, row);
            sum += sample.fields[3].value.real;
        }
        sample.close();
        return sum;
    });
});

// What "records-pass" is held against: the same file through the C library's buffer, record by record.
const harness::Workload plainRead("records-plain-read", {"1m"}, "2k", [](harness::Run& run) {
    Sample sample(run);
    sample.create();
    sample.fill();
    run.measure([&] {
        double sum = 0;
        char record[recordBytes];
        std::FILE* file = std::fopen(sample.dataPath().c_str(), "rb");
        // Behind the header the records follow each other without gaps. Y is the last column, so
        // its eight bytes begin at 41 - 8 = 33.
        std::fseek(file, headerBytes, SEEK_SET);
        while (std::fread(record, sizeof record, 1, file) == 1) sum += platform::getF64(record + recordBytes - 8);
        std::fclose(file);
        return sum;
    });
});

// One pass is a thousand openings and closings of a table with an index on Id. No record is read,
// so the two sizes show whether opening depends on the number of rows.
const harness::Workload opening("records-open", {"1k", "1m"}, "2k", [](harness::Run& run) {
    Sample sample(run);
    sample.create();
    sample.fill(1);
    run.measure([&] {
        for (int i = 0; i < 1000; ++i) {
            sample.open(AccessMode::Read);
            sample.close();
        }
        return sample.data.rowCount;
    });
});

auto insertion(std::optional<std::size_t> indexedField) {
    return [indexedField](harness::Run& run) {
        Sample sample(run);
        // fill() only adds, so the second function makes the empty table for it, apart from the
        // work that is measured.
        run.measure([&] { return sample.fill(indexedField); }, [&] { sample.create(); });
    };
}

const harness::Workload insert("records-insert", {"100k", "1m"}, "2k", insertion(std::nullopt));
// Fields count from 0 here: 1 is Id and 0 is Name.
const harness::Workload insertByNumber("records-insert-number-index", {"100k", "1m"}, "2k", insertion(1));
const harness::Workload insertByText("records-insert-text-index", {"100k", "1m"}, "2k", insertion(0));

// The same into a table that has as many rows already, and their keys.
auto appending(std::optional<std::size_t> indexedField) {
    return [indexedField](harness::Run& run) {
        Sample sample(run);
        const auto prepare = [&] {
            sample.create();
            sample.fill(indexedField);
        };
        // No index is named in the measured filling: the one made in the preparation is opened
        // with the table, and gets the new keys.
        run.measure([&] { return sample.fill(); }, prepare);
    };
}

const harness::Workload append("records-append", {"100k"}, "2k", appending(std::nullopt));
const harness::Workload appendByNumber("records-append-number-index", {"100k"}, "2k", appending(1));
const harness::Workload appendByText("records-append-text-index", {"100k"}, "2k", appending(0));

const harness::Workload search("records-search", {"10k", "1m"}, "2k", [](harness::Run& run) {
    Sample sample(run);
    sample.create();
    sample.fill(1);
    sample.open(AccessMode::Read);
    // The table is opened before the pass, so this is the search alone. An id sought may be one
    // that no row has, since both are drawn at random.
    run.measure([&] {
        double sum = 0;
        for (int i = 0; i < 100'000; ++i)
            sum += sample.indexes->FindFieldKey(1, TableValue::ofInteger(sample.randomId()));
        return sum;
    });
});

}  // namespace
}  // namespace tabrix
