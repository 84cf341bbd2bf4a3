/*
 * Carries calls between objects that know each other only by name. A derived object fills its
 * method table through offer(), and registerObject() puts a pointer to it on a shared list, where
 * activeObject() finds it. invoke() then picks the method, and Method::call() checks and runs it,
 * with Values converted only when they are read. The mutex guards the list alone, not the method
 * tables or the calls.
 */
#include "platform/automation.h"

#include <cmath>
#include <limits>
#include <mutex>

#include "platform/numbers.h"
#include "platform/text.h"

namespace platform {
namespace {

struct RunningObjects {
    /// Never destroyed: an object in a static variable takes itself off the list very late.
    static RunningObjects& instance() {
        static auto* objects = new RunningObjects;
        return *objects;
    }

    std::mutex mutex;
    std::vector<std::pair<std::string, Dispatch*>> list;
};

}  // namespace

std::string Value::toText() const {
    if (const auto* text = std::get_if<std::string>(&content_)) return *text;
    // An object falls through to toReal(), which throws for it.
    return isEmpty() ? "" : formatExact(toReal());
}

double Value::toReal() const {
    if (const auto* integer = std::get_if<std::int32_t>(&content_)) return *integer;
    if (const auto* real = std::get_if<double>(&content_)) return *real;
    if (isEmpty()) return 0;
    const auto* text = std::get_if<std::string>(&content_);
    if (!text) throw DispatchError("An object stands where a value is needed.");
    if (const auto number = parseReal(*text)) return *number;
    throw DispatchError("\"" + *text + "\" is not a number.");
}

std::int32_t Value::toInteger() const {
    using Limits = std::numeric_limits<std::int32_t>;
    // Halves go to the even neighbour in the default rounding mode: 2.5 gives 2, and 3.5 gives 4.
    const double rounded = std::nearbyint(toReal());
    // The range is tested after rounding, so 2147483647.4 still passes. NaN fails both comparisons
    // and throws as well.
    if (rounded >= Limits::min() && rounded <= Limits::max()) return std::int32_t(rounded);
    throw DispatchError(toText() + " is too large for a whole number.");
}

Dispatch* Value::toObject() const {
    if (const auto* object = std::get_if<Dispatch*>(&content_)) return *object;
    if (isEmpty()) return nullptr;
    throw DispatchError("\"" + toText() + "\" is not an object.");
}

Dispatch::~Dispatch() {
    RunningObjects& objects = RunningObjects::instance();
    const std::lock_guard lock(objects.mutex);
    // Takes off all entries of the object, as it may be registered under several names.
    std::erase_if(objects.list, [this](const auto& entry) { return entry.second == this; });
}

Value Dispatch::invoke(std::string_view name, std::initializer_list<Value> arguments) {
    for (const Method& method : methods_)
        if (equalsNoCase(method.name, name)) return method.call(arguments);
    throw DispatchError("The object has no method " + std::string(name) + ".");
}

Value Dispatch::invoke(std::int32_t id, std::initializer_list<Value> arguments) {
    for (const Method& method : methods_)
        if (method.id == id) return method.call(arguments);
    throw DispatchError("The object has no method number " + std::to_string(id) + ".");
}

void Dispatch::offer(std::string name, std::int32_t id, std::size_t argumentCount,
                     std::function<Value(Arguments)> body) {
    methods_.push_back({std::move(name), id, argumentCount, std::move(body)});
}

Value Dispatch::Method::call(Arguments arguments) const {
    // Thanks to this check a body may index its arguments up to the count that it was offered
    // with.
    if (arguments.size() != argumentCount)
        throw DispatchError(
            formatted("%s takes %zu arguments, not %zu.", name.c_str(), argumentCount, arguments.size()));
    try {
        return body(arguments);
    } catch (const DispatchError&) {
        // Passed on as it is; other standard exceptions are turned into a DispatchError with the
        // same text, so a caller needs to catch only one type.
        throw;
    } catch (const std::exception& error) {
        throw DispatchError(error.what());
    }
}

void registerObject(std::string_view name, Dispatch& object) {
    RunningObjects& objects = RunningObjects::instance();
    const std::lock_guard lock(objects.mutex);
    objects.list.emplace_back(name, &object);
}

Dispatch* activeObject(std::string_view name) {
    RunningObjects& objects = RunningObjects::instance();
    const std::lock_guard lock(objects.mutex);
    // Searched from the end, so the newest registration wins. When that object is destroyed, an
    // older one of the same name is found again.
    for (auto entry = objects.list.rbegin(); entry != objects.list.rend(); ++entry)
        if (equalsNoCase(entry->first, name)) return entry->second;
    return nullptr;
}

Dispatch& createObject(std::string_view name) {
    if (Dispatch* object = activeObject(name)) return *object;
    throw DispatchError(std::string(name) + " is not running.");
}

}  // namespace platform
