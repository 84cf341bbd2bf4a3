// Plays the host's grid handler, over a format of its own:
//
//     grid9 <columns> <rows> <west> <east> <north> <lowest> <highest> <stops>
//     <coordinate system>
//     <values, row by row; -1 for a cell without one>
#include "import/readers/kvg_handler.h"

#include <vector>

#include "platform/bytes.h"
#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/text.h"

using gridimport::KvgGridInfo;

namespace {

constexpr bool hasNamedEntries = INTERFACE_VERSION >= 2;

std::string coordSys;
double range[2];
std::vector<double> values;
bool isOpen = false;
bool isReading = false;

constexpr platform::Ordinal ordinals[] = {{102, "acceptsFile"}, {108, "acceptsFile"}, {201, "openGrid"},
                                          {202, "closeGrid"},   {204, "readCell"},    {101, "tellVersion"}};

template <class Integer>
Integer takeCount(std::string_view& text) {
    return static_cast<Integer>(platform::takeInteger(text).value_or(0));
}

}  // namespace

LU_MODULE{.ordinals = std::span(ordinals).first(hasNamedEntries ? 6 : 5)};

LU_EXPORT int tellVersion(void* buffer) {
    platform::put16(buffer, INTERFACE_VERSION);
    return 1;
}

LU_EXPORT int acceptsFile(const char* path) {
    return platform::readWholeFile(path).starts_with("grid9 ") ? 1 : 0;
}

/// Refuses a record that is not prepared as its version asks, and a second grid while one is open.
LU_EXPORT int openGrid(KvgGridInfo* grid, const char* path, std::uint32_t flags) {
    const void* workBlock = hasNamedEntries ? grid->workBlock : grid->firstWorkBlock;
    const bool prepared = grid->mark == 0xBBBB && grid->version == 1 && workBlock != nullptr &&
                          platform::get32(workBlock) == 0xAAAA && flags == 0x10000;
    const std::string content = platform::readWholeFile(path);
    std::vector<std::string_view> lines = platform::split(content, '\n');
    if (!prepared || isOpen || lines.size() < 3) return 0;

    std::string_view header = lines[0].substr(5);
    grid->columns = takeCount<std::uint32_t>(header);
    grid->rows = takeCount<std::uint32_t>(header);
    for (double* number : {&grid->west, &grid->east, &grid->north, &range[0], &range[1]}) {
        *number = platform::takeReal(header).value_or(0);
    }
    grid->south = -12345;
    grid->range = range;
    grid->stopCount = takeCount<std::int16_t>(header);
    for (int i = 0; i < gridimport::mostKvgStops; ++i) {
        grid->stopValues[i] = i;
        grid->stopColours[i] = 0x102000 + i;
    }
    coordSys = lines[1];
    grid->coordSys = coordSys.c_str();
    values.clear();
    while (const auto value = platform::takeReal(lines[2])) values.push_back(*value);
    isOpen = true;
    return 1;
}

/// A grid that is still being read stays open, so that the next one is refused.
LU_EXPORT int closeGrid(KvgGridInfo*) {
    isOpen = isReading;
    return 1;
}

LU_EXPORT int readCell(KvgGridInfo* grid, std::uint32_t column, std::uint32_t row, double* value,
                       std::uint8_t* isNull) {
    const std::size_t index = std::size_t{row} * grid->columns + column;
    if (index >= values.size() || isReading != hasNamedEntries) return 0;
    *isNull = values[index] == -1 ? 1 : 0;
    *value = values[index] == -1 ? range[0] : values[index];
    return 1;
}

#if INTERFACE_VERSION >= 2
LU_EXPORT int GH_StartRead(KvgGridInfo*) {
    isReading = true;
    return 1;
}

LU_EXPORT int GH_EndRead(KvgGridInfo*) {
    isReading = false;
    return 1;
}
#endif
