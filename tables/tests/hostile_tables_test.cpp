#include <random>

#include "tables/tests/foreign_fixture.h"

namespace tabrix {
namespace {

class HostileTables : public ForeignFixture {
protected:
    // The library that reads databases tells there of all that it stumbles over.
    HostileTables() { testing::internal::CaptureStderr(); }
    ~HostileTables() override { testing::internal::GetCapturedStderr(); }
};

TEST_F(HostileTables, CutShortAreRefusedOrHaveNoMoreRows) {
    for (const TableReader& reader : tableReaders()) {
        for (const std::string& file : reader.soundFiles) {
            const std::string path = folder.write("data", file);
            const int rows = readHostileTable(path, reader.type, reader.options[0]).rowCount;
            const platform::File cut(path, platform::OpenMode::Update);
            const int step = file.size() < 2000 ? 1 : 13;
            for (auto length = std::ssize(file) - 1; length >= 0; length -= step) {
                cut.setSize(length);
                const ReadingOutcome outcome = readHostileTable(path, reader.type, reader.options[0]);
                ASSERT_EQ(outcome.fault, "") << reader.name << " at " << length;
                ASSERT_LE(outcome.rowCount, rows);
                // The last pages of a database may belong to another table.
                const bool mayBeWhole = reader.type == TableDataType::Access && outcome.rowCount == rows;
                if (reader.type == TableDataType::Ascii || mayBeWhole) continue;
                const int expected = reader.type == TableDataType::Xls   ? 521
                                     : reader.type == TableDataType::Wks ? 522
                                                                         : 1342;
                ASSERT_EQ(outcome.error, expected) << reader.name << " at " << length;
            }
        }
    }
}

TEST_F(HostileTables, DamagedAreRefusedOrRead) {
    std::mt19937 random(5);
    for (const TableReader& reader : tableReaders()) {
        for (std::size_t trial = 0; trial < 1200; ++trial) {
            std::string file = reader.soundFiles[trial % reader.soundFiles.size()];
            for (int hits = 1 + random() % 3; hits > 0; --hits)
                file[random() % file.size()] = static_cast<char>(random());
            const TypeOptions& options = reader.options[random() % reader.options.size()];
            ASSERT_EQ(readHostileTable(folder.write("data", file), reader.type, options).fault, "")
                << reader.name << trial;
        }
    }
}

}  // namespace
}  // namespace tabrix
