/*
 * Checks the library through its exported procedures, as a foreign caller would use them. Pictures
 * of characters are packed into a raster, traced, and read back, so that a test sees both the
 * outlines and what the call left in the raster. One test compares outlines spelt as text for
 * small shapes, another fills the outlines of random pictures and expects the cells again. The
 * last reads a net file built byte by byte, then damaged forms of it.
 */
#include <gmock/gmock.h>

#include <random>

#include "engines/analysis/vectorize/Vectorize.h"
#include "harness/scratch.h"
#include "platform/module.h"

namespace vectorize {
namespace {

using testing::ElementsAre;

/// Rows of "#" and ".".
using Picture = std::vector<std::string>;
using Entries = std::vector<std::pair<int, int>>;

/// Leaves in the picture what is left in the raster.
Entries traced(Picture& picture, int mode) {
    // The picture needs at least one row and one column, and rows of equal length.
    const int rows = int(picture.size()), columns = int(picture[0].size());
    // Rounds up to whole bytes: 16 cells take 2 bytes, 17 take 3.
    std::vector<std::uint8_t> raster((rows * columns - 1) / 8 + 1);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            estimators::SetCellBit(raster, columns, row, column, picture[row][column] == '#');

    const platform::Module library = platform::loadModule("vectorize.dll");
    // The pointers begin as null because a count of 0 leaves them unset, and they are handed to
    // the freeing procedure all the same.
    std::int32_t *x = nullptr, *y = nullptr, count = -1;
    EXPECT_EQ(library.proc<decltype(Vectorize)>("Vectorize")(rows, columns, raster.data(), mode, x, y, count), 0);
    Entries entries;
    // Copied before the arrays are freed below.
    for (int i = 0; i < count; ++i) entries.emplace_back(x[i], y[i]);
    library.proc<decltype(delete_xy_bounds)>("delete_xy_bounds")(x, y);
    EXPECT_TRUE(!x && !y);

    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            picture[row][column] = estimators::GetCellBit(raster, columns, row, column) ? '#' : '.';
    return entries;
}

/// Column and row as two digits; "+" begins an outer outline, "-" a hole's.
std::string spelt(const Entries& entries) {
    std::string text;
    // Adding 100 keeps a leading zero once the first digit is cut off: column 0, row 2 gives 102
    // and then "02". This holds for columns and rows up to 9.
    for (const auto& [x, y] : entries)
        text += (text.empty() ? "" : " ") +
                (x == -1 ? std::string(y == 1 ? "+" : "-") : std::to_string(100 + 10 * x + y).substr(1));
    return text;
}

TEST(Outlines, RunAsTheModeAsks) {
    // A square of area cells with a thin cell at its corner (22), a line of two cells (53, 44) and
    // a cell without neighbours (50). Mode 1 goes out to 22 and back through 11; mode 2 gives 22
    // last, as a single cell.
    const Picture kite{"##...#", "##....", "..#...", ".....#", "....#."};
    const struct {
        Picture before;
        int mode;
        const char* outlines;
        Picture after;
    } cases[] = {
        {{"..", ".#"}, 0, "", {"..", ".."}},
        {{"..", ".#"}, 1, "+ 11", {"..", ".."}},
        {{".....", ".###.", ".###.", ".###."}, 0, "11 21 31 32 33 23 13 12", {}},
        {{"#####", "#####", "##.##", "#####", "#####"},
         0,
         "00 10 20 30 40 41 42 43 44 34 24 14 04 03 02 01 - 21 12 23 32",
         {}},
        {{"#.#", ".#.", "#.."}, 1, "00 11 20 11 02 11", {}},
        {kite, 0, "00 10 11 01", {"##....", "##....", "......", "......", "......"}},
        {kite, 1, "00 10 11 22 11 01 + 53 44 + 50", {"##....", "##....", "..#...", ".....#", "....#."}},
        {kite, 2, "00 10 11 01 + 53 44 + 50 + 22", {"......", "......", "..#...", ".....#", "....#."}},
    };
    for (const auto& c : cases) {
        Picture picture = c.before;
        EXPECT_EQ(spelt(traced(picture, c.mode)), c.outlines);
        // An empty `after` stands for a raster that the call must leave as it was.
        EXPECT_EQ(picture, c.after.empty() ? c.before : c.after) << c.outlines;
    }
}

/// The cells on the outlines, and those that outer ones wind round more often than holes.
Picture filled(const Entries& entries, int rows, int columns) {
    Picture picture(rows, std::string(columns, '.'));
    std::vector<std::vector<int>> winding(rows, std::vector<int>(columns));
    // The first outline has no separator to tell its kind, so it counts as an outer one.
    int kind = outerKind;
    for (std::size_t first = 0, end = 0; first < entries.size(); first = ++end) {
        while (end < entries.size() && entries[end].first != separator) ++end;
        // The shoelace sum. As y grows downwards, clockwise outlines come out positive: 00 10 11
        // 01 gives 2, the hole 21 12 23 32 gives -4. A line out and back gives 0 and passes as an
        // outer one.
        int twiceArea = 0;
        for (std::size_t i = first; i < end; ++i) {
            const auto [x, y] = entries[i];
            const auto [nextX, nextY] = entries[i + 1 < end ? i + 1 : first];
            // Neighbouring entries, the last and first included, are one cell apart, also aslant.
            // A single cell is its own successor, at distance 0.
            EXPECT_EQ(std::max(std::abs(nextX - x), std::abs(nextY - y)), end - first > 1 ? 1 : 0);
            twiceArea += x * nextY - nextX * y;
            picture[y][x] = '#';
            // A step down adds 1 to the cells left of its upper end, in that end's row, and a step
            // up takes 1 away. Cells left of the whole outline get both and return to 0, those
            // inside keep 1, and a hole's outline takes that 1 off again.
            for (int c = 0; c < (y < nextY ? x : nextX); ++c) winding[std::min(y, nextY)][c] += nextY - y;
        }
        EXPECT_EQ(twiceArea < 0, kind == holeKind);
        // The separator that ends this outline tells the kind of the next.
        if (end < entries.size()) kind = entries[end].second;
    }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            if (winding[row][column] != 0) picture[row][column] = '#';
    return picture;
}

TEST(Outlines, FilledAgainGiveTheRaster) {
    // A fixed seed gives the same pictures in each run.
    std::mt19937 random(11);
    for (int round = 0; round < 90; ++round) {
        // The widths 63, 64 and 65 lie around the 64 cells of a plane's word, and 131 needs three
        // words.
        const int rows = 1 + round % 17, columns = std::array{1, 7, 13, 63, 64, 65, 131}[round % 7];
        Picture original(rows, std::string(columns, '.'));
        // Between one and nine cells in ten are set, depending on the round.
        for (std::string& row : original)
            std::ranges::generate(row, [&] { return random() % 10 <= unsigned(round % 9) ? '#' : '.'; });
        for (const int mode : {AreasOnly, WithLines, LinesApart}) {
            Picture left = original;
            const Entries entries = traced(left, mode);
            // AreasOnly clears thin cells and gives no outline for them, so only what is left can
            // come back. The other modes outline every cell, whatever they clear in the raster.
            ASSERT_EQ(filled(entries, rows, columns), mode == AreasOnly ? left : original) << round << ", " << mode;
        }
    }
}

template <class... Numbers>
std::string bytesOf(Numbers... numbers) {
    // Joins the numbers as they lie in memory without padding, so each argument's type decides its
    // width: 10.F takes four bytes, a Short two.
    return (std::string(reinterpret_cast<const char*>(&numbers), sizeof numbers) + ...);
}

TEST(FloatNet, ReadsANetFileAndNothingBeyondIt) {
    using Short = std::uint16_t;
    const std::string block(156, 'h');
    const std::string rest = bytesOf(10.F, 20.F, 100.F, 120.F, 50.F, 70.F, 1.F, 6.F) +
                             bytesOf(Short(2), Short(0), Short(1), Short(2), Short(1), -9.F) +
                             bytesOf(1.F, 2.F, -9.F, 4.F, 5.F, 6.F);
    const std::string whole = block + bytesOf(Short(3), Short(2)) + rest;
    const harness::ScratchFolder folder;
    T_net_parm net;
    net.AssignFname(folder.write("net", whole));
    long length = 0;
    // The stream must still be good after the last height, and the length must equal the file's
    // size.
    EXPECT_TRUE(net.Read(T_net_parm::withHeights, 4, false, length)->good());
    EXPECT_EQ(length, long(whole.size()));
    EXPECT_EQ(net.aux, block);
    EXPECT_THAT((std::array{net.dx, net.dy, net.xmin, net.xmax, net.ymin, net.ymax, net.zmin, net.zmax}),
                ElementsAre(10, 20, 100, 120, 50, 70, 1, 6));
    EXPECT_THAT(net.heights[1], ElementsAre(4, 5, 6));
    EXPECT_THAT(net.boundaryCols, ElementsAre(2, 1));
    EXPECT_EQ(std::pair(net.sumCols, net.sumRows), std::pair(3, 1));
    EXPECT_EQ(net.VectorBounds(), 0);
    // One bit a cell, the highest first: of the six cells only the third, with height -9, is
    // clear, and the last two bits are unused.
    EXPECT_THAT(net.mask, ElementsAre(0b1101'1100));

    // The same file has just been read with 4, so the refusal comes from the 8 alone.
    EXPECT_EQ(net.Read(T_net_parm::withHeights, 8), -1);
    // The files end within the leading block, among the boundary numbers and one byte before the
    // end; the last one claims 65535 columns and rows with data for six cells.
    for (const std::string& damaged : {whole.substr(0, 100), whole.substr(0, 197), whole.substr(0, whole.size() - 1),
                                       block + bytesOf(Short(65535), Short(65535)) + rest}) {
        net.AssignFname(folder.write("damaged", damaged));
        EXPECT_EQ(net.Read(T_net_parm::withHeights, 4), -1) << damaged.size();
    }
}

}  // namespace
}  // namespace vectorize
