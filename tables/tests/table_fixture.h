// What the tests of tables stand on: a started library, an empty folder, and short ways to say common things.
#pragma once

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <map>

#include "harness/scratch.h"
#include "platform/path.h"
#include "tables/tests/error_of.h"
#include "tables/tests/sample_tables.h"

namespace tabrix {

/// Why an operation failed; -1 when its result says that it didn't.
inline int errorOf(int result) {
    return result == 0 ? TbxlGetLastError() : -1;
}

inline std::string withCrLf(std::string_view text) {
    std::string result;
    for (const char c : text) result += c == '\n' ? std::string("\r\n") : std::string(1, c);
    return result;
}

inline void setModTime(const std::string& path, std::int64_t seconds) {
    const timespec times[] = {{seconds, 0}, {seconds, 0}};
    ASSERT_EQ(utimensat(AT_FDCWD, path.c_str(), times, 0), 0);
}

inline std::string readText(TbxlHandle handle, int row) {
    char text[rowTextSize];
    return TbxlReadRow(handle, row, text, nullptr) ? text : "error " + std::to_string(TbxlGetLastError());
}

inline std::string metadataValue(TbxlHandle handle, const char* key) {
    char value[2000];
    TbxlGetMetadataValue(handle, key, value, sizeof value);
    return value;
}

/// All rows that an index finds for a key, in the order of the search.
inline std::vector<int> rowsWithKey(TbxlHandle handle, int field, const std::string& key) {
    std::vector<int> rows;
    int row = 0;
    for (auto mode = findFirst; TbxlFindByKey(handle, field, key.c_str(), mode, &row) == keyFound; mode = findNext) {
        rows.push_back(row);
    }
    return rows;
}

class TableFixture : public testing::Test {
protected:
    static std::vector<TbxlFieldInfo> nameAndValue() {
        return {makeFieldInfo("Name", FieldType::Char, 10), makeFieldInfo("Value", FieldType::Float)};
    }

    /// Three rows: a, b and a again. The first has a point.
    std::string writeTable(std::string_view name, int kind = nativeKind) const {
        const TbxlObject point = samples::pointAt(1, 2);
        Table table = Table::create(folder.path(name), {nameAndValue(), samples::coordSysOf(), kind});
        table.insertRow({"a", 1.5}, &point);
        table.insertRow({"b", 2});
        table.insertRow({"a", 3});
        table.close();
        return folder.path(name);
    }

    void replaceIn(std::string_view name, std::string_view from, std::string_view to) const {
        std::string text = folder.read(name);
        ASSERT_THAT(text, testing::HasSubstr(std::string(from)));
        folder.write(name, text.replace(text.find(from), from.size(), to));
    }

    /// Every file of the folder with its bytes.
    std::map<std::string, std::string> contents() const {
        std::map<std::string, std::string> files;
        for (const std::string& name : folder.names()) {
            if (platform::fileExists(folder.path(name))) files[name] = folder.read(name);
        }
        return files;
    }

    harness::ScratchFolder folder;
    LibraryUse library;
};

}  // namespace tabrix
