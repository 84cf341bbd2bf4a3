/*
 * Converts between a reader's working Description and the IMPORTINFO block with its text fields of
 * fixed size. block() fills a block and marks its items as supplied; takeOver() brings back those
 * the other side may have changed. The helpers below cut texts to fit, check node counts and write
 * a UTM clause.
 */
#include "import/description.h"

#include <algorithm>

#include "platform/numbers.h"
#include "platform/text.h"

namespace gridimport {
namespace {

constexpr std::uint32_t allSupplied = 0xFE00000F;
// One byte is left for the closing zero.
constexpr std::size_t longestShortText = sizeof(IMPORTINFO::description) - 1;

}  // namespace

IMPORTINFO Description::block() const {
    // A cell size of 0 is replaced by that of the lattice, except for a single column, which has
    // no neighbour to measure to.
    IMPORTINFO info{.typeId = typeId,
                    .gridKind = gridKind,
                    .askMask = askMask,
                    .suppliedMask = allSupplied,
                    .columns = static_cast<std::uint32_t>(lattice.ncols),
                    .rows = static_cast<std::uint32_t>(lattice.nrows),
                    .west = lattice.xmin,
                    .east = lattice.xmax,
                    .south = lattice.ymin,
                    .north = lattice.ymax,
                    .cellSize = cellSize == 0 && lattice.ncols > 1 ? lattice.cellSize() : cellSize,
                    .zUnitCode = static_cast<std::uint16_t>(zUnits.code),
                    .nullValue = nullValue};
    platform::copyText(info.description, shortText(title));
    platform::copyText(info.coordSys, coordSys);
    platform::copyText(info.zUnitName, shortText(zUnits.name));
    return info;
}

void Description::takeOver(const IMPORTINFO& info, std::uint32_t items) {
    using platform::fieldText;
    // An item has to be both asked for and supplied; the others keep their present values.
    items &= info.suppliedMask;
    if ((items & item::coordSys) != 0) coordSys = fieldText(info.coordSys).substr(0, sizeof info.coordSys - 1);
    if ((items & item::description) != 0) title = fieldText(info.description);
    if ((items & item::nullValue) != 0) nullValue = info.nullValue;
    if ((items & item::zUnits) != 0) {
        zUnits = {static_cast<gridfile::GridUnitCode>(info.zUnitCode & 0xFF), shortText(fieldText(info.zUnitName))};
    }
}

std::string shortText(std::string_view text) {
    const auto continuesCharacter = [](char byte) { return (byte & 0xC0) == 0x80; };
    std::size_t length = std::min(text.size(), longestShortText);
    // Continuation bytes of UTF-8 have the form 10xxxxxx. If the first byte cut off is one, the
    // cut moves back to the start of its character, which is dropped whole: a limit inside a
    // two-byte letter shortens the text by one more byte. Other encodings are cut at the limit.
    if (length < text.size() && platform::isUtf8(text)) {
        while (continuesCharacter(text[length])) --length;
    }
    return std::string(text.substr(0, length));
}

int nodeCount(double count) {
    // Checked while still a double, because converting one too large for int is undefined. NaN
    // fails the comparison too. A fraction is cut off: 12.9 gives 12.
    gridfile::require(count <= gridfile::maxNodesPerSide, message::cannotConvert, "A grid cannot have so many nodes");
    return static_cast<int>(std::max(count, 0.0));
}

std::string utmClause(int datum, double centralMeridian) {
    return platform::formatted("CoordSys Earth Projection 8, %d, \"m\", %s, 0, 0.9996, 500000, 0", datum,
                               platform::formatG(centralMeridian).c_str());
}

}  // namespace gridimport
