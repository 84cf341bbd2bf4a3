// Any bytes as a delimited text or a worksheet: for the tests that cut and damage files, and for the fuzzer.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "harness/scratch.h"
#include "platform/file.h"
#include "platform/path.h"
#include "tables/errors/errors.h"
#include "tables/records/table_data.h"
#include "tables/tests/sample_sheets.h"

namespace tabrix {

/// A file of foreign/, in which all data is invented. All but the database, which was put together page by page, come
/// from the writers of other programs.
inline std::string foreignFile(std::string_view name) {
    const char* source = std::getenv("LUMATRA_SOURCE");
    return platform::readWholeFile(platform::joinPath(source ? source : ".", "tables/tests/foreign/") += name);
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
              sheets::wk3WithEverything()}}};
}

struct ReadingOutcome {
    int error = 0;
    int rowCount = 0;
    std::string fault{};  ///< What no file may lead to; empty when all is well.
};

/// Describes the file and reads its first and last rows.
inline ReadingOutcome readHostileTable(const std::string& path, TableDataType type, const TypeOptions& options) {
    ClearErrors();
    TableData data;
    data.type = type;
    data.options = options;
    FieldList fields;
    if (!DescribeTableData(data, path, fields)) {
        const bool isPlanned =
            LastErrorId() != 0 && LastErrorId() != error::fatalFailure && LastErrorId() != error::outOfMemory;
        return {LastErrorId(), 0, isPlanned ? "" : "refused without a reason"};
    }
    const DataAccess access(data, AccessMode::Read);
    constexpr int rowsAtEachEnd = 80;
    for (int step = 0; step < std::min(data.rowCount, rowsAtEachEnd); ++step) {
        for (const int row : {1 + step, data.rowCount - step}) {
            if (ReadDataRecord(data, fields, row) != RowRead::Read)
                return {LastErrorId(), 0, "a described row is unreadable"};
        }
    }
    return {0, data.rowCount, fields.empty() || fields.size() > 250 ? "a wrong number of fields" : ""};
}

}  // namespace tabrix
