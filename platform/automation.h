// Objects whose methods are called by name: how Lumatra and its host speak to each other.
// Whoever holds a Dispatch* has borrowed it: its owner keeps it alive until the link is ended.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/door.h"

namespace platform LU_DOOR {

class Dispatch;

/// A call that failed; what() is the description that the called object gave.
class DispatchError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// An argument or an answer. Texts are UTF-8. What cannot be converted throws DispatchError.
class Value {
public:
    Value() = default;
    Value(std::int32_t number) : content_(number) {}
    Value(double number) : content_(number) {}
    Value(std::string text) : content_(std::move(text)) {}
    Value(const char* text) : content_(std::string(text)) {}
    Value(Dispatch* object) : content_(object) {}

    bool isEmpty() const { return std::holds_alternative<std::monostate>(content_); }

    /// The value as a text, with numbers in the C form; "" when empty.
    std::string toText() const;
    double toReal() const;
    /// The value as the nearest integer.
    std::int32_t toInteger() const;
    /// The object that the value holds; null when it is empty.
    Dispatch* toObject() const;

private:
    std::variant<std::monostate, std::int32_t, double, std::string, Dispatch*> content_;
};

using Arguments = std::span<const Value>;

/// An object with late-bound methods. A derived class offers them in its constructor:
///
///     offer("SetStatusText", 1, 1, [this](Arguments arguments) { show(arguments[0].toText()); return Value(); });
class Dispatch {
public:
    Dispatch() = default;
    Dispatch(const Dispatch&) = delete;
    Dispatch& operator=(const Dispatch&) = delete;
    virtual ~Dispatch();

    /// Calls a method by id, or by name in any case. Throws DispatchError for an unknown one, wrong argument counts and
    /// whatever the method throws.
    Value invoke(std::string_view name, std::initializer_list<Value> arguments = {});
    Value invoke(std::int32_t id, std::initializer_list<Value> arguments = {});

protected:
    void offer(std::string name, std::int32_t id, std::size_t argumentCount, std::function<Value(Arguments)> body);

private:
    struct Method {
        std::string name;
        std::int32_t id;
        std::size_t argumentCount;
        std::function<Value(Arguments)> body;

        Value call(Arguments arguments) const;
    };

    std::vector<Method> methods_;
};

/// Makes the object known under a name such as "Kestova.Application", until it is destroyed.
void registerObject(std::string_view name, Dispatch& object);
/// The object registered last under that name, or null.
Dispatch* activeObject(std::string_view name);
/// Connects to the running object of that name. No server is ever started: without one it throws DispatchError.
Dispatch& createObject(std::string_view name);

}  // namespace platform
