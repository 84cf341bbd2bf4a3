#include "spatial/inherited_metadata.h"

#include <optional>

#include "platform/file.h"

namespace spatial {
namespace {

/// All lines of a table file from each "begin_metadata" to its "end_metadata"; none when it cannot be opened.
std::string metadataBlocks(const std::string& path) {
    std::optional<platform::TextFile> source;
    try {
        source.emplace(path);
    } catch (const platform::FileError&) {
        return {};
    }
    std::string blocks;
    bool copying = false;
    for (std::string line; source->readLine(line);) {
        if (line.starts_with("end_metadata")) {
            blocks += "end_metadata\r\n";
            copying = false;
        } else if (copying || line.starts_with("begin_metadata")) {
            blocks += line + "\r\n";
            copying = true;
        }
    }
    return blocks;
}

}  // namespace

void inheritMetadata(const tabrix::Table& table, const std::string& sourcePath) {
    const std::string blocks = metadataBlocks(sourcePath);
    if (!blocks.empty()) platform::writeWholeFile(table.path(), platform::readWholeFile(table.path()) + blocks);
}

}  // namespace spatial
