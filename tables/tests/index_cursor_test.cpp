#include "tables/table/index_cursor.h"

#include <random>

#include "tables/table/navigation.h"
#include "tables/table/table_slots.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using Kind = IndexCursor::Kind;

class IndexCursors : public TableFixture {
protected:
    /// An open table of one Integer field.
    TableObject& tableWith(const std::vector<int>& numbers) {
        const std::string path = folder.path("t" + std::to_string(tables.size()) + ".TAB");
        Table& table = tables.emplace_back(Table::create(path, {{makeFieldInfo("N", FieldType::Integer)}}));
        for (const int number : numbers) table.insertRow({number});
        return tableOf(table.handle());
    }

    static IndexCursor cursorOver(QueryCursor& query, bool unique = false, bool expressionOnly = false) {
        return IndexCursor::PrepareIndexedSearch(query, query.columns[0].reference, unique, expressionOnly);
    }

    static int search(IndexCursor& cursor, KeyCommand command, int key = 0) {
        return cursor.SearchIndexKey(command, TableValue::ofInteger(key));
    }

    static std::int64_t numberIn(const TableObject& table) { return table.fields()[0].value.integer; }

    std::vector<Table> tables;
};

TEST_F(IndexCursors, CommandsWalkInTheOrderOfTheKeys) {
    using enum KeyCommand;
    // In the order of their keys the rows are 2, 5, 1, 3, 6, 4.
    QueryCursor query = OpenQueryCursor(tableWith({20, 10, 20, 30, 10, 20}));
    const struct {
        KeyCommand command;
        int key;
        int row;
    } steps[] = {
        {Next, 0, 2},       {NextDistinct, 0, 1},   {NextEqual, 20, 3}, {NextEqual, 20, 6},
        {NextEqual, 20, 0}, {Previous, 0, 6},       {Previous, 0, 3},   {PreviousDistinct, 0, 5},
        {FindLast, 20, 6},  {PreviousEqual, 20, 3}, {Find, 20, 1},      {Find, 25, 0},
        {Next, 0, 4},       {Next, 0, 0},           {Previous, 0, 4},   {First, 0, 2},
        {Previous, 0, 0},   {Last, 0, 4},           {GoFirst, 0, 0},    {Next, 0, 2},
        {GoLast, 0, 0},     {Previous, 0, 4},       {FindLast, 5, 0},
    };
    for (const bool expressionOnly : {false, true}) {
        IndexCursor cursor = cursorOver(query, false, expressionOnly);
        EXPECT_EQ(cursor.kind(), expressionOnly ? Kind::Expression : Kind::Field);
        for (const auto& step : steps) EXPECT_EQ(search(cursor, step.command, step.key), step.row) << &step - steps;
    }
    EXPECT_THAT(folder.read("t0.TAB"), testing::HasSubstr("Index 1"));
}

TEST_F(IndexCursors, AWalkBackMirrorsTheWalkForward) {
    using enum KeyCommand;
    std::mt19937 random(5);
    std::vector<int> numbers(5000);
    for (int& number : numbers) number = static_cast<int>(random() % 700) - 350;
    QueryCursor query = OpenQueryCursor(tableWith(numbers));
    IndexCursor cursor = cursorOver(query);
    std::vector<std::pair<int, int>> met;
    while (const int row = search(cursor, Next)) met.emplace_back(numbers[row - 1], row);
    ASSERT_EQ(met.size(), numbers.size());
    EXPECT_TRUE(std::ranges::is_sorted(met));
    for (; !met.empty(); met.pop_back()) ASSERT_EQ(search(cursor, Previous), met.back().second);
}

TEST_F(IndexCursors, AnExpressionIndexIsSharedAndFollowsTheRows) {
    using enum KeyCommand;
    QueryCursor query = OpenQueryCursor(tableWith({7, 7, 8}));
    IndexCursor cursor = cursorOver(query, true);
    EXPECT_EQ(cursor.CountIndexEntries(), 2);
    tables[0].insertRow({5});
    EXPECT_EQ(search(cursor, First), 4);
    EXPECT_EQ(cursorOver(query, true).CountIndexEntries(), 3);
    EXPECT_EQ(query.expressionIndexes.size(), 1U);
}

TEST_F(IndexCursors, ARowListUsesTheFieldIndexOfASmallTableOnly) {
    using enum KeyCommand;
    for (const auto& [rows, kind] : {std::pair(45, Kind::MappedField), {60, Kind::Expression}}) {
        std::vector<int> numbers(rows);
        for (int i = 0; i < rows; ++i) numbers[i] = (i + 1) % 10;
        QueryCursor query = OpenQueryCursor(tableWith(numbers));
        query.kind = CursorKind::RowListJoin;
        query.rowList = {19, 23, 31, 33, 5};
        IndexCursor cursor = cursorOver(query);
        EXPECT_EQ(cursor.kind(), kind);
        EXPECT_EQ(cursor.CountIndexEntries(), 5);
        EXPECT_EQ(search(cursor, Find, 2), 0);
        EXPECT_EQ(search(cursor, Find, 3), 2);
        EXPECT_EQ(search(cursor, NextDistinct), 5);
        EXPECT_EQ(search(cursor, FindLast, 3), 4);
    }
}

TEST_F(IndexCursors, NavigationReadsJoinedRowsAndStopsAtTheEnds) {
    using enum NavigateCommand;
    TableObject& joined = tableWith({5, 6, 7});
    TableObject& driving = tableWith({7, 9, 5});
    joined.indexes.CreateFieldIndex(0);
    QueryCursor query = OpenQueryCursor(joined);
    query.kind = CursorKind::IndexJoin;
    query.tables.push_back(&driving);
    query.joins = {{0, 0}};

    const struct {
        NavigateCommand command;
        int row;
        bool offEnd;
        int number;
    } steps[] = {
        {Next, 1, false, 7},     {Next, 0, false, 0}, {GoTo, 3, false, 5},       {AfterLast, 0, true, 5},
        {Previous, 3, false, 5}, {Next, 0, true, 0},  {BeforeFirst, 0, true, 0}, {Next, 1, false, 7},
    };
    for (const auto& step : steps) {
        const Navigated reached = NavigateRecord(query, step.command, 3);
        EXPECT_EQ(std::tuple(reached.row, reached.offEnd, numberIn(joined), numberIn(driving)),
                  std::tuple(step.row, step.offEnd, step.number, step.number))
            << &step - steps;
    }
}

}  // namespace
}  // namespace tabrix
