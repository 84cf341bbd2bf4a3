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
    return tabrix::IsNumericKind(column.type()) && (stored.type == 'N' || stored.type == 'F');
}

/// The stored digits, unless the value is no longer theirs.
std::string digitsFor(const tabrix::TableValue& value, std::string_view stored, const NativeFieldDesc& column) {
    if (value.real == tabrix::numericNull) return std::string(column.length, ' ');
    tabrix::TableValue meant;
    tabrix::MakeValueFromText(stored, value.kind, 0, -1, meant);
    if (!stored.empty() && meant.real == value.real && meant.integer == value.integer) return std::string(stored);
    if (!tabrix::IsIntegerKind(value.kind))
        return tabrix::FormatFixedDecimal(column.length, column.decimals, value.real);
    std::string digits;
    tabrix::AppendInteger(digits, value.integer, column.length);
    return digits;
}

/// A column of the merged file.
struct MergedColumn {
    NativeFieldDesc desc;
    std::size_t width;  ///< in the file that was just written
    /// Where the older records hold its digits, if it keeps them.
    std::optional<std::size_t> olderOffset;
};

constexpr std::size_t deletedMarkSize = 1;

std::vector<MergedColumn> planColumns(const NativeDataFile& older, const NativeDataFile& written,
                                      const TableContents& contents, const ColumnOrigins& origins) {
    std::vector<std::size_t> olderOffsets{deletedMarkSize};
    for (const NativeFieldDesc& stored : older.fields()) olderOffsets.push_back(olderOffsets.back() + stored.length);

    std::vector<MergedColumn> columns;
    for (std::size_t i = 0; i < origins.size(); ++i) {
        const NativeFieldDesc& fresh = written.fields()[i];
        MergedColumn& column = columns.emplace_back(MergedColumn{fresh, std::size_t(fresh.length), std::nullopt});
        if (!origins[i]) continue;
        const NativeFieldDesc& stored = older.fields().at(*origins[i]);
        if (!holdsDigits(stored, contents.columns[i])) continue;
        column.desc = {fresh.name, 'N', stored.length, stored.decimals};
        column.olderOffset = olderOffsets[*origins[i]];
    }
    return columns;
}

/// The record of a row, from the one just written and the older one, which is null for a new row.
std::string mergedRecord(const std::vector<MergedColumn>& columns, const char* written, const char* older,
                         const TableContents& contents, int row) {
    std::string record(written, deletedMarkSize);
    written += deletedMarkSize;
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const MergedColumn& column = columns[i];
        if (column.olderOffset) {
            const auto stored = older ? std::string_view(older + *column.olderOffset, column.desc.length) : "";
            record += digitsFor(contents.columns[i].value(row), stored, column.desc);
        } else {
            record.append(written, column.width);
        }
        written += column.width;
    }
    return record;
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

    const std::vector<MergedColumn> columns = planColumns(*older, *written, contents, origins);
    if (std::ranges::none_of(columns, [](const MergedColumn& column) { return column.olderOffset.has_value(); }))
        return false;

    std::vector<NativeFieldDesc> fields;
    for (const MergedColumn& column : columns) fields.push_back(column.desc);
    require(NativeDataFile::create(mergedFile, fields));
    const auto merged = NativeDataFile::open(mergedFile, AccessMode::Update);
    require(merged != nullptr);
    int number = 0;
    for (const int row : rows) {
        const bool isOld = row <= older->recordCount();
        const char* before = isOld ? older->read(row) : nullptr;
        const char* now = written->read(++number);
        require((before != nullptr || !isOld) && now != nullptr);
        require(merged->append(mergedRecord(columns, now, before, contents, row).data()));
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
