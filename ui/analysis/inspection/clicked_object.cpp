#include "ui/analysis/inspection/clicked_object.h"

#include <algorithm>

#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_window.h"
#include "ui/frame/session/messages.h"

namespace gridman {

std::optional<RegionFile> clickedObject(std::initializer_list<std::string_view> kinds, const char* otherKind) {
    const std::vector<HostRow> objects = isMapInFront() ? objectsUnderClick() : std::vector<HostRow>();
    for (const HostRow& row : objects) {
        const std::string kind = HostObject::ofRow(row).kind();
        if (std::ranges::count(kinds, std::string_view(kind)) > 0) return fileOf(row);
    }
    if (!objects.empty()) notice(otherKind);
    return {};
}

}  // namespace gridman
