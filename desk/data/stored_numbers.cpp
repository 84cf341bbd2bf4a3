#include "desk/data/stored_numbers.h"

#include "desk/data/host_error.h"
#include "platform/file.h"
#include "tables/records/column_coding.h"
#include "tables/records/native_data_file.h"

namespace desk {
namespace {

using tabrix::AccessMode;
using tabrix::NativeDataFile;
using tabrix::NativeFieldDesc;

bool holdsDigits(const NativeFieldDesc& stored, const Column& column) {
    const bool isReal = column.type() == FieldType::Decimal || column.type() == FieldType::Float;
    return isReal && (stored.type == 'N' || stored.type == 'F');
}

/// Takes the next column's bytes off a record.
std::string_view take(const char*& record, const NativeFieldDesc& column) {
    const std::string_view bytes(record, column.length);
    record += column.length;
    return bytes;
}

/// The stored digits, unless the value is no longer theirs.
std::string digitsFor(const tabrix::TableValue& value, std::string_view stored, const NativeFieldDesc& column) {
    tabrix::TableValue meant;
    tabrix::MakeValueFromText(stored, value.kind, 0, -1, meant);
    if (!stored.empty() && meant.real == value.real) return std::string(stored);
    return tabrix::FormatFixedDecimal(column.length, column.decimals, value.real);
}

/// False when no column is one of digits, and nothing was written.
bool merge(const std::string& mergedPath, const std::string& dataPath, const std::string& olderPath,
           const TableContents& contents, const std::vector<int>& rows, const ColumnOrigins& origins) {
    const auto require = [&](bool done) {
        if (!done) throw HostError(inQuotes(olderPath) + " cannot be written anew.");
    };
    tabrix::FileId olderFile = tabrix::RegisterFile(olderPath);
    tabrix::FileId writtenFile = tabrix::RegisterFile(dataPath);
    tabrix::FileId mergedFile = tabrix::RegisterFile(mergedPath);
    const auto older = NativeDataFile::open(olderFile, AccessMode::Read);
    const auto written = NativeDataFile::open(writtenFile, AccessMode::Read);
    require(older && written && origins.size() == written->fields().size());

    std::vector<std::size_t> olderOffsets{1};  // behind the mark of a deleted row
    for (const NativeFieldDesc& stored : older->fields()) olderOffsets.push_back(olderOffsets.back() + stored.length);

    std::vector<NativeFieldDesc> columns = written->fields();
    std::vector<bool> kept(columns.size());
    for (std::size_t i = 0; i < columns.size(); ++i) {
        if (!origins[i]) continue;
        const NativeFieldDesc& stored = older->fields().at(*origins[i]);
        kept[i] = holdsDigits(stored, contents.columns[i]);
        if (kept[i]) columns[i] = {columns[i].name, 'N', stored.length, stored.decimals};
    }
    if (std::ranges::count(kept, true) == 0) return false;

    require(NativeDataFile::create(mergedFile, columns));
    const auto merged = NativeDataFile::open(mergedFile, AccessMode::Update);
    require(merged != nullptr);
    std::string record;
    int number = 0;
    for (const int row : rows) {
        const bool isOld = row <= older->recordCount();
        const char* before = isOld ? older->read(row) : "";
        const char* now = written->read(++number);
        require(before != nullptr && now != nullptr);
        record.assign(1, *now++);
        for (std::size_t i = 0; i < columns.size(); ++i) {
            const std::string_view fresh = take(now, written->fields()[i]);
            if (!kept[i]) {
                record += fresh;
                continue;
            }
            const auto stored = isOld ? std::string_view(before + olderOffsets[*origins[i]], columns[i].length) : "";
            record += digitsFor(contents.columns[i].value(row), stored, columns[i]);
        }
        require(merged->append(record.data()));
    }
    require(merged->close());
    return true;
}

}  // namespace

void keepStoredNumbers(const std::string& dataPath, const std::string& olderPath, const TableContents& contents,
                       const std::vector<int>& rows, const ColumnOrigins& origins) {
    const std::string mergedPath = dataPath + ".TMP";
    try {
        if (merge(mergedPath, dataPath, olderPath, contents, rows, origins)) platform::renameFile(mergedPath, dataPath);
    } catch (...) {
        platform::removeFile(mergedPath);
        throw;
    }
}

}  // namespace desk
