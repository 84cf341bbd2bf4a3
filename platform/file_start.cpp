#include "platform/file_start.h"

#include "platform/file.h"

namespace platform {

std::string startOfFile(const std::string& path, std::size_t size) {
    std::string bytes(size, '\0');
    bytes.resize(File(path, OpenMode::Read).readSomeAt(0, bytes.data(), size));
    return bytes;
}

std::string readableStartOfFile(const std::string& path, std::size_t size) {
    try {
        return startOfFile(path, size);
    } catch (const FileError&) {
        return {};
    }
}

}  // namespace platform
