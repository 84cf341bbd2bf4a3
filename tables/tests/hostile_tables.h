// Any bytes as a delimited text or a worksheet: for the tests that cut and damage files, and for the fuzzer.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "harness/scratch.h"
#include "platform/file.h"
#include "platform/path.h"
#include "tables/records/table_data.h"
#include "tables/table_error.h"
#include "tables/tests/sample_sheets.h"

namespace tabrix {

/// A file of foreign/, in which all data is invented. All but the database, which was put together page by page, come
/// from the writers of other programs.
inline std::string foreignFile(std::string_view name) {
    const char* source = std::getenv("LUMATRA_SOURCE");
    return platform::readWholeFile(platform::joinPath(source ? source : ".", "tables/tests/foreign/") += name);
}

/// The database of foreign/ with a block of properties in its catalogue, such as other writers put beside each table.
/// There an item has the length 0.
inline std::string databaseWithProperties() {
    using sheets::bytes, sheets::Byte;
    constexpr std::size_t page = 3 * 4096;
    constexpr std::size_t recordAt = page + 0xF91;  // the lowest of the page, so it can grow downwards
    constexpr std::size_t namesEnd = 0x20;
    constexpr std::size_t recordSize = 41;
    std::string file = foreignFile("wells.mdb");
    const std::string block = bytes("MR2", Byte{0}, 0U, 0x80, 0U, 0U);
    const std::string value = bytes(static_cast<std::uint32_t>(block.size()) | 0x80000000U, 0U, 0U) + block;
    const int end = static_cast<int>(namesEnd + value.size());
    const std::string record =
        file.substr(recordAt, namesEnd) + value + bytes(end, static_cast<int>(namesEnd), 0x10, 2, Byte{0x3F});
    const std::size_t start = recordAt + recordSize - record.size();
    file.replace(start, record.size(), record);
    file.replace(page + 14 + 2 * 2, 2, bytes(static_cast<int>(start - page)));
    return file;
}

struct TableReader {
    std::string name;
    TableDataType type;
    std::vector<TypeOptions> options;
    std::vector<std::string> soundFiles;
};

inline std::vector<TableReader> tableReaders() {
    const auto ranges = [](std::initializer_list<const char*> texts) {
        std::vector<TypeOptions> all;
        for (const char* text : texts) all.emplace_back(WorksheetOptions{text, true});
        return all;
    };
    return {{"text",
             TableDataType::Ascii,
             {DelimitedOptions{CharsetId::WindowsLatin1, ',', true}, DelimitedOptions{CharsetId::WindowsJapanese, ' '}},
             {foreignFile("wells.csv"), "\xEF\xBB\xBF\"a b\" 1e3\n\xC3\xA4 -7\x1A"}},
            {"excel",
             TableDataType::Xls,
             ranges({"", "Tail", "Joined"}),
             {foreignFile("biff2.xls"), foreignFile("biff8_labels.xls"), foreignFile("biff5_names.xls"),
              foreignFile("biff8_names.xls"), foreignFile("biff8_strings.xls"), sheets::biff3WithNames()}},
            {"lotus",
             TableDataType::Wks,
             ranges({"", "Days", "B:A1..B:F9"}),
             {foreignFile("wells.wk1"), foreignFile("wells.wk3"), sheets::wksWithEverything(),
              sheets::wk3WithEverything()}},
            {"access",
             TableDataType::Access,
             {AccessOptions{.tableName = "Wells"}, AccessOptions{.tableName = "Plain Readings"}},
             {foreignFile("wells.mdb"), databaseWithProperties()}}};
}

struct ReadingOutcome {
    int error = 0;
    int rowCount = 0;
    std::string fault{};  ///< What no file may lead to; empty when all is well.
};

/// Describes the file and reads its first and last rows.
inline ReadingOutcome readHostileTable(const std::string& path, TableDataType type, const TypeOptions& options) {
    TableData data;
    data.type = type;
    data.options = options;
    data.tabPath = path + ".TAB";
    FieldList fields;
    bool isDescribed = false;
    try {
        DescribeTableData(data, path, fields);
        isDescribed = true;
        const DataAccess access(data, AccessMode::Read);
        constexpr int rowsAtEachEnd = 80;
        for (int step = 0; step < std::min(data.rowCount, rowsAtEachEnd); ++step) {
            for (const int row : {1 + step, data.rowCount - step}) {
                if (ReadDataRecord(data, fields, row) != RowRead::Read) return {0, 0, "a described row is missing"};
            }
        }
    } catch (const TableError& failure) {
        // The records of a database are only looked at one by one.
        const bool isPlanned = !isDescribed || type == TableDataType::Access;
        return {failure.id(), 0, isPlanned ? "" : "a described row is unreadable"};
    }
    return {0, data.rowCount, fields.empty() || fields.size() > 250 ? "a wrong number of fields" : ""};
}

}  // namespace tabrix
