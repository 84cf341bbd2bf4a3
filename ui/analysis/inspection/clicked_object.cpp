#include "ui/analysis/inspection/clicked_object.h"

#include <algorithm>

#include "ui/frame/session/front_map.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {

std::optional<RegionFile> clickedObject(std::initializer_list<std::string_view> kinds, const char* otherKind) {
    const int objectCount = isMapInFront() ? searchUnderClick() : 0;
    for (int number = 1; number <= objectCount; ++number) {
        const std::string info = "SearchInfo(" + std::to_string(number);
        const PickedRegion object{HostDispatch.eval(info + ",1)"), HostDispatch.evalInteger(info + ",2)")};
        const std::string table = platform::hostName(object.table);
        HostDispatch.run("Fetch Rec " + std::to_string(object.row) + " from " + table);
        const std::string kind = HostDispatch.eval("str$(" + table + ".obj)");
        if (std::ranges::count(kinds, std::string_view(kind)) > 0) return fileOf(object);
    }
    if (objectCount > 0) notice(otherKind);
    return {};
}

}  // namespace gridman
