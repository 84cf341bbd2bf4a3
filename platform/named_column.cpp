#include "platform/named_column.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace platform {
namespace {

/// No table has so many columns.
constexpr int firstNumber = 1 << 24;

std::mutex mutex;

std::vector<std::string>& names() {
    static std::vector<std::string> all;
    return all;
}

}  // namespace

int columnNamed(std::string_view name) {
    const std::scoped_lock lock(mutex);
    const auto known = std::ranges::find(names(), name);
    const auto index = static_cast<int>(known - names().begin());
    if (known == names().end()) names().emplace_back(name);
    return firstNumber + index;
}

std::string nameOfColumn(int number) {
    const std::scoped_lock lock(mutex);
    const auto index = static_cast<std::size_t>(number) - firstNumber;
    return number >= firstNumber && index < names().size() ? names()[index] : std::string();
}

}  // namespace platform
