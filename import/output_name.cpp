#include "import/output_name.h"

#include "gridfile/format/grid_place.h"
#include "gridfile/format/raster_table.h"
#include "import/luImp.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridimport {
namespace {

/// A grid of the same type may be replaced; any other table or file is somebody's work.
bool isFree(const OutputName& name) {
    const std::string path = platform::resolvePath(name.tablePath());
    if (!platform::fileExists(path)) return gridfile::strangerInPlaceOfGrid(path, name.type).empty();
    try {
        const auto table = gridfile::RasterTable::read(path);
        return table && platform::hasExtension(table->fileName, gridExtension(name.type));
    } catch (const gridfile::StatusError&) {
        return false;
    }
}

std::string withoutEnding(const std::string& name, std::span<const char* const> endings) {
    for (const std::string_view ending : endings) {
        if (platform::endsWithNoCase(name, ending)) return name.substr(0, name.size() - ending.size());
    }
    return name;
}

}  // namespace

std::string OutputName::gridName() const {
    return platform::fileNameOf(gridPath());
}

bool OutputName::replaces(const std::string& path) const {
    const auto isAt = [file = platform::resolvePath(path)](const std::string& place) {
        return platform::isSameFile(file, platform::resolvePath(place));
    };
    return isAt(gridPath()) || isAt(tablePath());
}

OutputName chooseOutputName(std::string_view inputPath, std::string_view outputPath,
                            std::span<const char* const> endings, std::uint32_t gridKind) {
    constexpr std::uint32_t typeBits = 0xF;
    OutputName name;
    if ((gridKind & typeBits) != kind::continuous) name.type = gridfile::GridType::Classified;

    std::string folder = platform::folderOf(inputPath);
    if (!outputPath.empty()) {
        folder = outputPath;
        if (!folder.ends_with('/') && !platform::folderExists(platform::resolvePath(folder))) {
            name.base = withoutEnding(folder, {{".tab", gridExtension(name.type)}});
            return name;
        }
    }
    name.base = platform::joinPath(folder, withoutEnding(platform::fileNameOf(inputPath), endings));
    if (isFree(name)) return name;
    name.base += "-lu";
    name.free = isFree(name);
    return name;
}

int GetName(const char* inputPath, const char* outputPath, const char* const* endings, std::uint16_t endingCount,
            const char** result, std::uint32_t gridKind) {
    return gridfile::guardedOr(0, [&] {
        gridfile::requireArguments(inputPath, result);
        static OutputName last;
        last = chooseOutputName(inputPath, outputPath != nullptr ? outputPath : "",
                                {endings, endings != nullptr ? endingCount : 0U}, gridKind);
        *result = last.base.c_str();
        return last.free ? 1 : 0;
    });
}

}  // namespace gridimport
