// What the machine tells and offers: folders, room, the user, the time, other programs. Folders end in "/".
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

namespace platform LU_DOOR {

/// The folder for temporary files: TMPDIR, else /tmp.
std::string tempFolder();
/// Where the running program lies.
std::string programFolder();
/// Where Lumatra's libraries lie, whichever program loaded them.
std::string applicationFolder();
/// Writable data that all of the user's programs share: LUMATRA_DATA, else ~/.local/share. Not made here.
std::string commonDataFolder();
/// The registry's files: LUMATRA_SETTINGS, else ~/.config/lumatra. Not made here.
std::string settingsFolder();

/// How the names of our temporary files and folders begin.
constexpr std::string_view temporaryPrefix = "~lu";
/// Whether a path begins like theirs. What lies there is lost at the end.
bool isTemporary(std::string_view path);

/// Makes an empty file "<prefix>XXXXXX.tmp" in the temporary folder and returns its path; the caller removes it.
std::string makeTempFile(std::string_view prefix = temporaryPrefix);

/// A name in the temporary folder that nobody else has. At its end it removes all files of that name, whatever
/// their extensions.
class TempFile {
public:
    explicit TempFile(std::string_view prefix = temporaryPrefix);
    TempFile(TempFile&& other) noexcept;
    TempFile& operator=(TempFile&& other) noexcept;
    ~TempFile();

    /// The path with an extension, which comes with its dot. Only the ".tmp" file exists at first, and is empty.
    std::string path(std::string_view extension = ".tmp") const { return stem_ + std::string(extension); }

private:
    std::string stem_;
};

/// Bytes that may still be written in a folder, or beside a file that need not exist; none when the folder is missing.
std::optional<std::uint64_t> freeSpace(std::string_view path);
/// Bytes of memory that can be had without swapping.
std::uint64_t availableMemory();

/// The user's name: USERNAME, else USER, else the name of the account.
std::string userName();

/// Milliseconds of a clock that never jumps.
std::uint64_t tickCount();
/// Local time as "Sat Dec 26 10:31:56 2026".
std::string timeText();
std::string timeText(std::int64_t secondsSince1970);

/// Starts a program that lives on by itself; no shell sees the arguments. False when it could not be started.
bool startProgram(const std::string& path, const std::vector<std::string>& arguments = {});

}  // namespace platform
