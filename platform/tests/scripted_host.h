// A host for tests: it notes what it is sent and answers what it was told to.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/host_link.h"
#include "platform/text.h"

namespace platform {

class ScriptedHost : public Dispatch {
public:
    ScriptedHost() {
        offer("Do", HostLink::doId, 1, [this](Arguments arguments) { return run(arguments[0].toText()); });
        offer("Eval", HostLink::evalId, 1, [this](Arguments arguments) { return eval(arguments[0].toText()); });
        offer("RunMenuCommand", 1, 1, [this](Arguments arguments) {
            menuCommands.push_back(arguments[0].toInteger());
            return Value(1);
        });
        offer("SetCallBack", 2, 1, [this](Arguments arguments) {
            listener = arguments[0].toObject() == this ? nullptr : arguments[0].toObject();
            return Value();
        });
        offer("lastErrorMessage", 3, 0, [this](Arguments) { return Value(lastError_); });
    }

    /// Case and blanks in expressions and statements don't matter. An expression without an answer fails.
    void answer(std::string_view expression, std::string value) { answers_[keyOf(expression)] = std::move(value); }
    /// Statements that begin like this fail from now on.
    void refuse(std::string_view beginning) { refused_.push_back(keyOf(beginning)); }

    std::vector<std::string> statements;
    std::vector<int> menuCommands;
    Dispatch* listener = nullptr;
    /// Runs for every statement that is not refused.
    std::function<void(const std::string&)> onStatement;

private:
    static std::string keyOf(std::string_view text) {
        std::string key = lowerAscii(text);
        std::erase(key, ' ');
        return key;
    }

    Value run(const std::string& statement) {
        statements.push_back(statement);
        for (const std::string& beginning : refused_) {
            if (keyOf(statement).starts_with(beginning)) throw DispatchError(lastError_ = "Cannot run " + statement);
        }
        if (onStatement) onStatement(statement);
        return {};
    }

    Value eval(const std::string& expression) {
        const auto found = answers_.find(keyOf(expression));
        if (found == answers_.end()) throw DispatchError(lastError_ = "Cannot evaluate " + expression);
        return found->second;
    }

    std::map<std::string, std::string> answers_;
    std::vector<std::string> refused_;
    std::string lastError_;
};

}  // namespace platform
