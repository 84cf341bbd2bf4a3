#pragma once

#include <string>

#include "desk/session/session.h"
#include "platform/automation.h"

namespace desk {

/// The desk as the tools see it: Eval, Do, RunMenuCommand, SetCallBack and lastErrorMessage. While it lives it is the
/// running application. Any of its methods may be called again before it has returned.
class DeskObject : public platform::Dispatch {
public:
    explicit DeskObject(Session& session);

private:
    /// Offers a method of one argument, whose failures are remembered.
    void offerMethod(std::string name, std::int32_t id, std::function<platform::Value(const platform::Value&)> body);

    std::string lastError_;
};

}  // namespace desk
