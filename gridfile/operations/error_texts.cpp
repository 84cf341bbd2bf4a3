#include "gridfile/VKGridApi.h"
#include "gridfile/format/message_file.h"
#include "platform/system.h"
#include "platform/text.h"

namespace gridfile {
namespace {

std::string messageOf(LuErrorCode code) {
    // The file's sentence for number 0 is that of status::outsideGrid.
    if (code == status::ok) return "The operation was successful.\n";
    return messageFromFile(platform::applicationFolder() + "luMessages.msg", code);
}

}  // namespace

std::uint32_t luGetErrorInfo(LuErrorCode code, int part) {
    switch (part) {
        case 0: return messageNumber(code);
        case 1: return statusDetail(code);
        default: return statusClass(code);
    }
}

LuErrorCode luGetErrorText(LuErrorCode code, char* text) {
    constexpr std::size_t textBufferSize = 256;
    if (text != nullptr) guarded([&] { platform::copyText(text, textBufferSize, messageOf(code)); });
    return status::ok;
}

std::string errorText(LuErrorCode code) {
    return std::string(platform::trimmed(messageOf(code)));
}

}  // namespace gridfile
