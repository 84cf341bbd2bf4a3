#pragma once

#include <QString>
#include <functional>
#include <string>

#include "platform/door.h"

/// What holds from `initDll` to `clearDll`, and the frame of every entry that the host calls in between.
namespace gridman LU_DOOR {

/// Where all libraries and the help lie; ends with "/".
extern std::string ApplicationDirectory;

/// The folder of the output or profile file that was chosen last, at first that of the session before, or the user's
/// home; ends with "/". Set it with `rememberDirectoryOf`.
extern std::string LastOutputDirectory;
void rememberDirectoryOf(const std::string& path);
/// Whether one has been chosen in this session.
bool hasChosenDirectory();

/// The projection that was chosen last, at first that of the session before: its parameters in the host's list. Set it
/// with `rememberProjection`.
extern std::string LastProjection;
void rememberProjection(const std::string& parameters);

/// The product's folder among the common application data; ends with "/" and need not exist.
std::string dataDirectory();

bool isStarted();

/// These open and close the session; only the system's start and end call them.
void beginSession(std::string applicationDirectory);
void endSession();

/// The body of an entry. Before the start it only tells the user so. What it throws is shown behind `errorPrefix`
/// ("Error in Show Preferences: ") and never reaches the host. True when it ran to its end.
bool runEntry(const QString& errorPrefix, const std::function<void()>& body) noexcept;

/// The same for what may also be called while the system starts or ends.
bool runGuarded(const QString& errorPrefix, const std::function<void()>& body) noexcept;

}  // namespace gridman
