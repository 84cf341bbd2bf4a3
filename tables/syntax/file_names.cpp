#include "tables/syntax/file_names.h"

#include <algorithm>

#include "platform/path.h"
#include "platform/text.h"
#include "tables/files/file_paths.h"

namespace tabrix {

std::string findNamedFile(std::string_view name, CharsetId charset, const std::string& basePath) {
    const std::string converted = CharsetTextToUtf8(name, charset).value_or(std::string(name));
    const auto lastPart = [](std::string_view text) { return text.substr(text.find_last_of("/\\:") + 1); };
    for (const std::string_view candidate : {std::string_view(converted), name, lastPart(converted), lastPart(name)}) {
        std::string path = ResolveRelativePath(candidate, basePath);
        if (platform::fileExists(path)) return path;
    }
    return ResolveRelativePath(converted, basePath);
}

std::string nameOfFile(const std::string& path, CharsetId charset, const std::string& basePath) {
    std::string name = GetRelativeFilePath(path, basePath);
    const std::string lowerCase = platform::lowerAscii(name);
    if (platform::isSameFile(ResolveRelativePath(lowerCase, basePath), path)) name = lowerCase;
    std::ranges::replace(name, '/', '\\');
    return Utf8ToCharsetText(name, charset).value_or(name);
}

}  // namespace tabrix
