// Foreign grid and elevation files become grids. A file is handed to one reader after the other until one knows it.
//
//     IMPORTINFO info;
//     if (luImportVarA(describeMode, &info, "tile.dem", "", nullptr, nullptr) != 0) ...
//     // complete what info.askMask names, then:
//     luImportVarA(importMode, &info, "tile.dem", "tile.tab", showPercent, showText);
//
// One thread at a time calls this library. Nothing here throws.
#pragma once

#include <cstdint>

#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace gridimport LU_DOOR {

using gridfile::LuErrorCode;

constexpr std::uint16_t describeMode = 1;
constexpr std::uint16_t importMode = 2;  ///< So does every mode but describeMode.

/// The values of IMPORTINFO::typeId.
namespace importType {
constexpr std::uint32_t usgsDem = 1;
constexpr std::uint32_t sdts = 2;
constexpr std::uint32_t dted = 3;
constexpr std::uint32_t crc500 = 4;  ///< Makes a second, classified grid, with "-st" behind the name of the first.
constexpr std::uint32_t geosoft = 5;
constexpr std::uint32_t gscText = 6;
constexpr std::uint32_t monaText = 7;
constexpr std::uint32_t asciiGrid = 8;
constexpr std::uint32_t swedish = 9;
constexpr std::uint32_t ordnanceSurvey = 11;
constexpr std::uint32_t kvg = 12;
}  // namespace importType

/// The bits of IMPORTINFO::gridKind.
namespace kind {
constexpr std::uint32_t continuous = 1;
constexpr std::uint32_t classified = 2;
constexpr std::uint32_t noPrefill = 0x02000000;
constexpr std::uint32_t wideClasses = 0x08000000;     ///< Class numbers of 16 bits instead of 8
constexpr std::uint32_t wideCodes = 0x80000000;       ///< Continuous: codes of 32 bits instead of 16
constexpr std::uint32_t numericClasses = 0x80000000;  ///< Classified: values instead of texts
}  // namespace kind

/// The bits of IMPORTINFO::askMask and suppliedMask.
namespace item {
constexpr std::uint32_t coordSys = 0x1;
constexpr std::uint32_t description = 0x2;
constexpr std::uint32_t nullValue = 0x4;
constexpr std::uint32_t zUnits = 0x8;
}  // namespace item

/// What a reader found in a file, and what the user adds to it. The extent is that of the outermost nodes.
struct [[gnu::packed]] IMPORTINFO {
    std::uint32_t typeId;
    std::uint32_t gridKind;
    std::uint32_t reservedWord;
    std::uint32_t askMask;       ///< What the user is to be asked
    std::uint32_t suppliedMask;  ///< What an import takes from this block, as far as its format leaves it open
    std::uint32_t columns;
    std::uint32_t rows;
    double west;
    double east;
    double south;
    double north;
    double cellSize;
    char description[32];
    char coordSys[256];
    std::uint16_t zUnitCode;  ///< A gridfile::GridUnitCode
    char zUnitName[32];
    double nullValue;  ///< Marks a missing cell in the input
    char reservedBytes[256];
};
static_assert(sizeof(IMPORTINFO) == 654);

/// The kinds of report that an ImportCallback gets.
constexpr int textReport = 1;     ///< `value` is the address of a text.
constexpr int percentReport = 2;  ///< `value` is a percentage; the answer 0 cancels.

using ImportCallback = std::uint32_t (*)(void* context, std::uintptr_t value, int kind);

/// Describes or imports a file of one format. Only 0 is a success; the low 12 bits of anything else are a message
/// number, and the bits above them tell where the reader stood.
using ImportReader = LuErrorCode (*)(std::uint16_t mode, IMPORTINFO* info, const char* inputPath,
                                     const char* outputPath, ImportCallback callback, void* context);

/// Message numbers of this library. Their sentences stand in import/messages.txt.
namespace message {
constexpr LuErrorCode cancelled = 0x100;
constexpr LuErrorCode otherFormat = 0x200;
constexpr LuErrorCode cannotConvert = 0x201;
constexpr LuErrorCode noOutput = 0x202;
}  // namespace message

/// Tries the registered readers in turn, and returns the result of the one that knows the file, else of the last.
/// `outputPath` names the raster table, or its folder, or is empty: see GetName. A failed or cancelled import leaves
/// no file and changes none.
LuErrorCode luImport(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                     ImportCallback callback, void* context);
/// The same with two plain callbacks, either of which may be null.
LuErrorCode luImportVarA(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                         platform::ProgressCallback progress, platform::ProgressTextCallback message);

int luGetImpTypeCnt();
/// Lists the ids of the formats in an array of luGetImpTypeCnt() elements, and returns 0.
int luGetImpTypes(int* ids);
/// The name of a format; null for an id that is not among them.
const char* luGetImpTypeName(int id);

/// The readers that are registered from the start, and their number.
std::uint16_t GetImpFns(const ImportReader** readers);
/// Registers a reader behind all others, unless it is registered. Returns 1.
int luAddImportFn(ImportReader reader);

/// Makes the path of the output, without extension, and points `result` at it until the next call. A given file name
/// is taken untested. Otherwise it is the input's name less the first of `endings` that fits, with "-lu" behind it when
/// a table of that name exists that is no grid of this kind. Returns 0 when that name is taken too, else 1.
int GetName(const char* inputPath, const char* outputPath, const char* const* endings, std::uint16_t endingCount,
            const char** result, std::uint32_t gridKind);

}  // namespace gridimport
