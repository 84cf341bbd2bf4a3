// Two programs change one table. Each of them is held back at every file call in turn while the other does its work.
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <set>
#include <stdexcept>

#include "desk/data/open_table.h"
#include "gridfile/VKGridApi.h"
#include "gridfile/format/grid_place.h"
#include "gridfile/format/raster_table.h"
#include "gridfile/open_grid.h"
#include "gridfile/tests/test_grids.h"
#include "harness/mishaps/file_calls.h"
#include "harness/mishaps/neighbour.h"
#include "harness/scratch.h"
#include "harness/scratch_in_memory.h"
#include "platform/agreed_loss.h"
#include "platform/path.h"
#include "tables/column_update.h"
#include "tables/foreign_files.h"
#include "tables/tests/sample_tables.h"

namespace harness {
namespace {

using tabrix::Table;

constexpr int firstDepth = 12;
constexpr int newDepth = 99;

// Writes a whole new table at `path` with one row, "first". The depth tells who wrote it, since
// the tests read it back from row 1.
void makeTable(const std::string& path, int kind, double depth) {
    tabrix::RowWriter writer(path, {{tabrix::makeFieldInfo("Depth", tabrix::FieldType::Decimal, 8, 1),
                                     tabrix::makeFieldInfo("Name", tabrix::FieldType::Char, 8)},
                                    tabrix::samples::coordSysOf(),
                                    kind});
    const tabrix::TbxlObject point = tabrix::samples::pointAt(1, 1);
    writer.add({depth, "first"}, &point);
    writer.finish();
}

/// As a desk does it: it reads the table, and commits it with one more row.
void addRow(const std::string& path, const std::string& name) {
    // The state that came with the contents goes back with the commit. By it a commit can tell
    // that the table has changed since it was read, and is then refused.
    desk::LoadedTable table = desk::readTable(path);
    table.contents.addRow({"1", name});
    desk::rewriteTable(path, table.contents, table.state);
}

/// As a tool does it.
void deepen(const std::string& path) {
    // The callback picks column 1, Depth, as the one to be filled. The rows are counted in the
    // update's own table, so a row that a neighbour saved before the update began is filled too.
    tabrix::ColumnUpdate update(path, [](const Table&) { return std::vector{1}; });
    const int rowCount = update.table().rowCount();
    for (int row = 1; row <= rowCount; ++row) update.setValue(row, newDepth);
    update.finish();
}

// What the tests compare after a meeting: the depth of row 1, and the names without their order. A
// row saved twice does not show in a set, so whoever cares about that has to count the rows as
// well.
struct Contents {
    double firstDepth = 0;
    std::set<std::string> names;
};

Contents read(const std::string& path) {
    const desk::LoadedTable table = desk::readTable(path);
    // Columns are counted from 0 here and rows from 1.
    Contents found{table.contents.columns[0].value(1).real, {}};
    for (int row = 1; row <= table.contents.rowCount(); ++row) found.names.insert(table.contents.columns[1].text(row));
    return found;
}

/// Its name makes it run first, while the process is small and cheap to fork.
class NeighboursDeathTest : ScratchInMemory, public testing::TestWithParam<int> {
protected:
    /// Runs `ours` once for each of its file calls, at which `theirs` comes in between, and then `check`, which hears
    /// who has reported success.
    void meet(const std::function<void()>& prepare, const std::function<void()>& ours,
              const std::function<void()>& theirs, const std::function<void(bool, bool)>& check) {
        // The number of rounds is not known beforehand. It starts at 1 to let the first round in,
        // and each round counts the calls of `ours` anew. If a run makes 5 calls, the neighbour
        // comes in at calls 1 to 5, and the loop ends when `at` is 6.
        int calls = 1;
        for (int at = 1; at <= calls; ++at) {
            prepare();
            Neighbour neighbour(theirs);
            calls = 0;
            bool isDone = true;
            {
                // The watch lives in this block alone, so the file calls of `prepare` and `check`
                // are neither counted nor interrupted.
                const FileCallWatch watch(root, [&](const FileCall&) {
                    // The neighbour works inside our call, before it is carried out. The 0 then
                    // lets the call go on as usual; an error number would make it fail.
                    if (++calls == at) neighbour.work();
                    return 0;
                });
                try {
                    ours();
                } catch (const tabrix::TableError& failure) {
                    // Being refused is a fair outcome, but only for these two reasons. An
                    // exception of another type leaves `meet` and fails the test.
                    isDone = false;
                    EXPECT_THAT(failure.id(),
                                testing::AnyOf(tabrix::error::changedMeanwhile, tabrix::error::fileReadOnly))
                        << failure.what();
                }
            }
            const bool isTheirsDone = neighbour.finish();
            // One may be refused in favour of the other, but two who refuse each other would leave
            // nobody's work saved.
            EXPECT_TRUE(isDone || isTheirsDone) << "call " << at;
            // Added up over all rounds, so that a test can demand that at least one meeting lets
            // both through.
            bothSaved += isDone && isTheirsDone;
            // A fatal failure in `check` ends the loop here. The next line does the same for the
            // milder ones, so that one fault is told once and not again for every later call.
            ASSERT_NO_FATAL_FAILURE(check(isDone, isTheirsDone)) << "call " << at;
            if (HasFailure()) return;
        }
        EXPECT_GT(calls, 3) << "The file calls went unheard";
    }

    int bothSaved = 0;
    const ScratchFolder folder;
    // Built from `folder`, so it has to stay below it: members are initialised in the order of
    // their declaration. The canonical path has its symbolic links resolved and no slash at its
    // end, hence the one added.
    const std::string root = std::filesystem::canonical(folder.path()).string() + '/';
    const std::string path = root + "wells.TAB";
};

// A name has to be in the table exactly when its program reported success. This catches a row lost
// after a success as well as one that was saved in spite of a refusal.
TEST_P(NeighboursDeathTest, KeepTheRowsThatEachHasCommitted) {
    meet([&] { makeTable(path, GetParam(), firstDepth); }, [&] { addRow(path, "ours"); },
         [&] { addRow(path, "theirs"); },
         [&](bool ours, bool theirs) {
             const Contents found = read(path);
             EXPECT_EQ(found.names.contains("ours"), ours);
             EXPECT_EQ(found.names.contains("theirs"), theirs);
         });
    // Without this the test would also pass if one of the two were refused at every single call.
    EXPECT_GT(bothSaved, 0);
}

TEST_P(NeighboursDeathTest, KeepRowsAndANewColumnOfNumbers) {
    meet([&] { makeTable(path, GetParam(), firstDepth); }, [&] { deepen(path); }, [&] { addRow(path, "theirs"); },
         [&](bool ours, bool theirs) {
             const Contents found = read(path);
             // Row 1 alone is compared, so the depth of 1 that comes with the neighbour's row does
             // not matter. It is 99 if our update went through and 12 if it was refused.
             EXPECT_EQ(found.firstDepth, ours ? newDepth : firstDepth);
             EXPECT_EQ(found.names.contains("theirs"), theirs);
         });
    EXPECT_GT(bothSaved, 0);
}

TEST_P(NeighboursDeathTest, KeepTheTableThatWasSavedFirstUnderAFreeName) {
    constexpr int ourDepth = 3;
    constexpr int theirDepth = 4;
    const auto clear = [&] {
        for (const auto& entry : std::filesystem::directory_iterator(root)) std::filesystem::remove(entry.path());
    };
    // As a tool does it whose user has chosen a free name.
    const auto save = [&](double depth) {
        // The name is noted before the look at whether it is free. In the other order, a file that
        // came between the two steps would have slipped past the look by the time the name is
        // noted.
        platform::noteChosenName(path);
        if (platform::fileExists(path)) throw tabrix::TableError(tabrix::error::changedMeanwhile);
        makeTable(path, GetParam(), depth);
    };
    meet(
        clear, [&] { save(ourDepth); }, [&] { save(theirDepth); },
        [&](bool ours, bool theirs) {
            // Stricter than the rule in `meet`: both were promised a free name, so exactly one may
            // succeed, and the table must hold that one's depth.
            EXPECT_NE(ours, theirs);
            EXPECT_EQ(read(path).firstDepth, ours ? ourDepth : theirDepth);
        });
}

TEST_P(NeighboursDeathTest, CanAlwaysReadTheTable) {
    // Our side only reads here. The neighbour's row comes after the first, so the depth is 12 in
    // the old table and in the new one. Neither side may be refused: a reader must not turn a
    // writer away.
    meet([&] { makeTable(path, GetParam(), firstDepth); }, [&] { EXPECT_EQ(read(path).firstDepth, firstDepth); },
         [&] { addRow(path, "theirs"); }, [&](bool ours, bool theirs) { EXPECT_TRUE(ours && theirs); });
}

TEST_P(NeighboursDeathTest, DescribeANewTextOnce) {
    const std::string text = root + "survey.csv";
    const auto open = [&] { EXPECT_EQ(tabrix::defineForeignFile(text).tabPath, root + "survey.TAB"); };
    meet(
        [&] {
            // In the first round there is no such file yet, which `remove` takes without an error.
            // Later rounds need it gone, or there would be nothing left to describe.
            std::filesystem::remove(root + "survey.TAB");
            platform::NewFile file(text);
            file.write("Depth,Name\n12,first\n");
            file.commit();
        },
        open, open,
        [&](bool ours, bool theirs) {
            EXPECT_TRUE(ours && theirs);
            // The whole list is compared, so a work file left behind by either program fails the
            // test too.
            EXPECT_EQ(platform::findFiles(root + "*"), (std::vector{root + "survey.TAB", text}));
        });
}

TEST_P(NeighboursDeathTest, KeepTheNotesThatEachHasMadeOnAGrid) {
    const std::string table = root + "dem.tab";
    const auto note = [&](const char* key) {
        EXPECT_EQ(gridfile::luAddMetaData(table.c_str(), key, "1"), gridfile::status::ok);
    };
    // The grid is made anew for each round, so a note found afterwards comes from this round and
    // not from an earlier one. Both must succeed, as two different keys do not contradict each
    // other.
    meet([&] { testgrids::makeGrid(table, {{1, 2}, {3, 4}}); }, [&] { note("\\Ours"); }, [&] { note("\\Theirs"); },
         [&](bool ours, bool theirs) {
             EXPECT_TRUE(ours && theirs);
             const std::string text = gridfile::readTableText(table);
             EXPECT_THAT(text, testing::AllOf(testing::HasSubstr("\\Ours"), testing::HasSubstr("\\Theirs")));
         });
}

/// Births on such a disk differ from one hundredth of a second to the next. The clock of files goes on in ticks, so one
/// may need a little more than that.
TEST_P(NeighboursDeathTest, KnowTheirOwnFilesOnAFatDisk) {
    const FatDisk disk;
    // In microseconds, as `usleep` takes it: 20'000 are 0.02 seconds, twice the step in which
    // births differ.
    constexpr int twoHundredths = 20'000;
    const auto fails = [](const std::function<void()>& save) {
        try {
            save();
            return false;
        } catch (const std::runtime_error&) {
            return true;
        }
    };
    makeTable(path, GetParam(), firstDepth);
    // The first pass demands that a program knows its own files again and is not refused. The
    // second demands that a stranger's files in the same place are noticed.
    for (const bool isSavedMeanwhile : {false, true}) {
        desk::LoadedTable wells = desk::readTable(path);
        // The pause comes between reading and the neighbour's save, so that the births of the old
        // and the new files cannot fall into the same step.
        usleep(twoHundredths);
        if (isSavedMeanwhile) addRow(path, "theirs");
        wells.contents.addRow({"1", "ours"});
        EXPECT_EQ(fails([&] { desk::rewriteTable(path, wells.contents, wells.state); }), isSavedMeanwhile);

        const std::string table = root + "dem.tab";
        testgrids::makeGrid(table, {{1, 2}, {3, 4}});
        // The consent to overwrite holds for the grid with this mark and not for another that
        // takes its name later.
        platform::noteChosenName(table, gridfile::markOfGrid(table));
        usleep(twoHundredths);
        gridfile::GridCreation grid({.tablePath = table, .lattice = {0, 1, 0, 1, 2, 2}});
        grid.setRange(0, 1);
        if (isSavedMeanwhile) {
            // Writing a file makes the folders in its name, so this gives the next grid a folder
            // to be written into.
            folder.write("theirs/keep", "");
            testgrids::makeGrid(root + "theirs/dem.tab", {{5, 6}, {7, 8}});
            for (const char* name : {"dem.grd", "dem.tab"}) platform::renameFile(root + "theirs/" + name, root + name);
        }
        // The creation began before the other grid arrived, so it is `finish` that has to notice
        // the exchange.
        EXPECT_EQ(fails([&] { grid.finish(); }), isSavedMeanwhile);
    }

    // Another grid of the same size and heights takes the place of an open one.
    const std::string table = root + "open.tab";
    testgrids::makeGrid(table, {{1, 2}, {3, 4}});
    const gridfile::OpenGrid grid(table);
    usleep(twoHundredths);
    // Both grids are 2 by 2 with heights from 1 to 4, so neither size nor range tells them apart.
    // Only the raster file is exchanged, under the open grid.
    testgrids::makeGrid(root + "other.tab", {{4, 3}, {2, 1}});
    platform::renameFile(root + "other.grd", root + "open.grd");
    EXPECT_EQ(gridfile::luSetZRange(grid.get(), 0, 5), gridfile::status::invalidGrid);
}

TEST_P(NeighboursDeathTest, LoseNothingWhenTwelveOfThemWorkAtOnce) {
    makeTable(path, GetParam(), firstDepth);
    constexpr int rounds = 6;
    // Tries again for as long as the refusal is one that a neighbour can cause. `change` starts
    // from the beginning each time and so reads the table as it is by then.
    const auto untilAccepted = [](const std::function<void()>& change) {
        while (true) {
            try {
                return change();
            } catch (const tabrix::TableError& refusal) {
                if (refusal.id() == tabrix::error::changedMeanwhile || refusal.id() == tabrix::error::fileReadOnly)
                    continue;
                // `finish` tells only whether a program succeeded, so the reason is printed before
                // the failure goes on.
                std::fprintf(stderr, "%s; %s\n", refusal.what(), refusal.cause() ? refusal.cause()->path.c_str() : "");
                throw;
            }
        }
    };
    std::set<std::string> names{"first"};
    std::vector<std::unique_ptr<Neighbour>> programs;
    for (int number = 0; number < 12; ++number) {
        // Numbers 3, 7 and 11 fill the column, the other nine add rows. With 6 rounds that makes
        // 54 new rows, and 55 with the first.
        const bool isTool = number % 4 == 3;
        const auto nameOf = [number](int round) { return std::to_string(number) + "-" + std::to_string(round); };
        // Captured by value, since the programs start after this loop has ended and its variables
        // are gone.
        programs.push_back(std::make_unique<Neighbour>([=, this] {
            for (int round = 0; round < rounds; ++round)
                untilAccepted([&] { isTool ? deepen(path) : addRow(path, nameOf(round)); });
        }));
        for (int round = 0; round < rounds && !isTool; ++round) names.insert(nameOf(round));
    }
    // All are started before the first is waited for; with both steps in one loop they would work
    // one after another.
    for (const auto& program : programs) program->work();
    for (const auto& program : programs) EXPECT_TRUE(program->finish());
    // The count finds a row that was saved twice, which the set of names below would hide.
    EXPECT_EQ(desk::readTable(path).contents.rowCount(), std::ssize(names));
    EXPECT_EQ(read(path).names, names);
    EXPECT_EQ(read(path).firstDepth, newDepth);
}

TEST_P(NeighboursDeathTest, WaitForOneWhoIsJustReading) {
    makeTable(path, GetParam(), firstDepth);
    // Three ways to change a table: filling a column, committing it with a new row, and writing it
    // anew.
    const std::function<void()> works[] = {[&] { deepen(path); }, [&] { addRow(path, "ours"); },
                                           [&] { makeTable(path, GetParam(), firstDepth); }};
    for (const auto& work : works) {
        Neighbour reader([&] {
            Table table = Table::open(path);
            usleep(200'000);
            // The row is fetched after the pause, so the table has to stay readable for as long as
            // the reader holds it open.
            tabrix::require(table.fetch(1), tabrix::error::rowUnreadable);
        });
        reader.work();
        EXPECT_NO_THROW(work());
        EXPECT_TRUE(reader.finish());
    }
}

TEST_P(NeighboursDeathTest, LetALongRunOfAToolEndBeforeTheyChangeItsTable) {
    makeTable(path, GetParam(), firstDepth);
    Neighbour impatient([&] { addRow(path, "theirs"); });
    Neighbour secondTool([&] { deepen(path); });
    // The update is open before the two neighbours start, and they have to cope with it until
    // `finish`.
    tabrix::ColumnUpdate run(path, [](const Table&) { return std::vector{1}; });
    impatient.work();
    secondTool.work();
    // The second tool writes 99 over this 5. Finding 99 at the end therefore shows that its update
    // came after this one and not before.
    run.setValue(1, 5);
    EXPECT_NO_THROW(run.finish());
    EXPECT_TRUE(secondTool.finish());
    // This neighbour does not try again, so it may be refused; its row has to be there only if it
    // reports success.
    const bool isRowSaved = impatient.finish();
    EXPECT_EQ(read(path).names.contains("theirs"), isRowSaved);
    EXPECT_EQ(read(path).firstDepth, newDepth);
}

/// Who hears of a failure enters the row again, and has it twice.
TEST_P(NeighboursDeathTest, MakeNoFailureOfACommitThatWentThrough) {
    makeTable(path, GetParam(), firstDepth);
    desk::OpenTable table("wells", path, desk::readTable(path));
    table.edit().addRow({"1", "ours"});
    {
        bool isSaved = false;
        const FileCallWatch watch(root, [&](const FileCall& call) {
            // The renaming of the new table file is taken as the moment of the commit. From then
            // on each opening of the table fails, so only what follows the commit is disturbed.
            isSaved |= call.name == "rename" && call.path == root + "wells.~new.TAB";
            return isSaved && call.name == "open" && call.path == path ? EIO : 0;
        });
        EXPECT_NO_THROW(table.rewrite(table.contents()));
        EXPECT_TRUE(isSaved);
    }
    // The watch has ended by now, so the table can be opened again. Two rows are the first and
    // ours, entered once.
    EXPECT_FALSE(table.hasUnsavedEdits());
    EXPECT_EQ(table.rowCount(), 2);
    EXPECT_TRUE(read(path).names.contains("ours"));
}

INSTANTIATE_TEST_SUITE_P(Of, NeighboursDeathTest, testing::Values(tabrix::nativeKind, tabrix::dbaseKind));

}  // namespace
}  // namespace harness
