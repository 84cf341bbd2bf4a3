// What the tests of values, files, records and indexes share.
#pragma once

#include <gmock/gmock.h>

#include <initializer_list>
#include <string>

#include "harness/scratch.h"
#include "harness/scratch_in_memory.h"
#include "tables/records/table_data.h"
#include "tables/tests/error_of.h"

namespace tabrix {

/// An empty folder, and WindowsLatin1, before and after.
class DataFixture : harness::ScratchInMemory, public testing::Test {
protected:
    DataFixture() { reset(); }
    ~DataFixture() override { reset(); }

    harness::ScratchFolder folder;

private:
    static void reset() { SetCurrentCharset(CharsetId::WindowsLatin1); }
};

inline TableValue valueOf(FieldType type, std::string_view text) {
    TableValue value;
    MakeValueFromText(text, type, 0, -1, value);
    return value;
}

inline void setValues(FieldList& fields, const std::vector<std::string>& texts) {
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i].value = valueOf(fields[i].type, texts.at(i));
}

inline std::string bytesOf(std::initializer_list<int> codes) {
    return {codes.begin(), codes.end()};
}

}  // namespace tabrix
