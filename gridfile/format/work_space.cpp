#include "gridfile/format/work_space.h"

#include "gridfile/format/grid_header.h"
#include "gridfile/format/status.h"
#include "platform/file.h"
#include "platform/system.h"
#include "platform/text.h"

namespace gridfile {

int luCheckForDiskSpace(const char* path, std::uint64_t bytes) {
    return guardedOr(0, [&] { return path != nullptr && platform::freeSpace(path).value_or(0) > bytes ? 1 : 0; });
}

int luGetTmpFileName(char* path) {
    return guardedOr(0, [&] {
        require(path != nullptr, status::missingArgument);
        const std::string made = withFileStatus([] { return platform::makeTempFile(); }, status::noTemporaryFile);
        if (made.size() >= pathBufferSize) {
            platform::removeFile(made);
            throw StatusError(status::noTemporaryFile, made);
        }
        platform::copyText(path, pathBufferSize, made);
        return 1;
    });
}

}  // namespace gridfile
