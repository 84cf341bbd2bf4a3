#include "platform/distinct_names.h"

#include <algorithm>
#include <vector>

namespace platform {
namespace {

/// The path, and what is left of it as one folder after the other is taken from its front; the shortest is the last.
std::vector<std::string_view> endsOf(std::string_view path) {
    std::vector<std::string_view> ends{path};
    for (std::size_t slash = path.find('/'); slash < path.size() - 1; slash = path.find('/', slash + 1)) {
        ends.push_back(path.substr(slash + 1));
    }
    return ends;
}

}  // namespace

void DistinctNames::add(std::string_view path) {
    for (const std::string_view end : endsOf(path)) ++files_[std::string(end)];
}

void DistinctNames::remove(std::string_view path) {
    for (const std::string_view end : endsOf(path)) {
        const auto counted = files_.find(end);
        if (--counted->second == 0) files_.erase(counted);
    }
}

int DistinctNames::filesWith(std::string_view end) const {
    const auto found = files_.find(end);
    return found != files_.end() ? found->second : 0;
}

std::string DistinctNames::of(std::string_view path) const {
    const std::vector<std::string_view> ends = endsOf(path);
    const auto isOwn = [this, sameFile = filesWith(path)](std::string_view end) { return filesWith(end) == sameFile; };
    return std::string(*std::find_if(ends.rbegin(), ends.rend(), isOwn));
}

bool DistinctNames::lengthensAnother(std::string_view path) const {
    return std::ranges::any_of(endsOf(path), [this](std::string_view end) { return filesWith(end) == 2; });
}

}  // namespace platform
