#include "gridfile/format/message_file.h"

#include <string_view>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gridfile {
namespace {

constexpr std::string_view headMark = "^^^";

bool isHeadOf(std::string_view line, std::uint32_t number) {
    return line.starts_with(headMark) && platform::leadingInteger(line.substr(headMark.size())) == number;
}

std::string textFrom(const std::string& head, platform::TextFile& file) {
    const std::size_t blank = head.find(' ', headMark.size());
    std::string text = (blank == std::string::npos ? "" : head.substr(blank + 1)) + '\n';
    for (std::string line; file.readLine(line) && !line.starts_with('^');) text += line + '\n';
    return text;
}

}  // namespace

std::string messageFromFile(const std::string& path, LuErrorCode code) {
    std::string fallback = platform::formatted("Lumatra Error #%d", static_cast<std::int32_t>(code));
    try {
        platform::TextFile file(path);
        for (std::string line; file.readLine(line);) {
            if (isHeadOf(line, messageNumber(code))) return textFrom(line, file);
        }
        return fallback;
    } catch (const platform::FileError&) {
        return fallback;
    }
}

}  // namespace gridfile
