// The settings store: a tree of keys with typed values, one for the user and one for the machine.
//
//     RegKey key = RegKey::create(RegRoot::User, lumatraKey);
//     key.setNumber("DEC", 3);
//     key.close();
//
// Each tree is one readable text file in settingsFolder(). Changes show at once in this process and reach the file
// when the key is closed: merged under a lock into what the file holds by then, so two programs lose nothing.
// Names ignore case; "\" parts the names of keys.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/bytes.h"
#include "platform/door.h"

namespace platform LU_DOOR {

/// Where Lumatra keeps its own settings.
constexpr std::string_view lumatraKey = R"(Software\Kestova\Kestova\Lumatra\350)";

enum class RegRoot { User, Machine };
enum class RegType { Number, Text, Binary };

class RegKey {
public:
    /// Opens a key; none when the key doesn't exist.
    static std::optional<RegKey> open(RegRoot root, std::string_view path);
    /// Opens the key, or makes it and those above it.
    static RegKey create(RegRoot root, std::string_view path);
    /// The same for a path below this key.
    std::optional<RegKey> open(std::string_view path) const;
    RegKey create(std::string_view path) const;

    RegKey(RegKey&& other) noexcept;
    RegKey& operator=(RegKey&&) = delete;
    /// Closes; a failure goes to the registry's reporter.
    ~RegKey();

    /// Whether create() made the key.
    bool created() const { return created_; }

    std::optional<RegType> type(std::string_view name) const;
    /// These read a value; none when the value is missing or of another type.
    std::optional<std::int32_t> number(std::string_view name) const;
    std::optional<std::string> text(std::string_view name) const;
    /// The bytes of a value of any type: four for a number, a text's with a closing NUL.
    std::optional<Bytes> binary(std::string_view name) const;

    void setNumber(std::string_view name, std::int32_t value);
    void setText(std::string_view name, std::string_view value);
    void setBinary(std::string_view name, std::span<const std::uint8_t> value);

    /// The names of the keys and of the values directly in this key, sorted without case.
    std::vector<std::string> subkeys() const;
    std::vector<std::string> valueNames() const;

    void deleteValue(std::string_view name);
    /// Deletes a key with all that is below it.
    void deleteSubkey(std::string_view name);

    /// Writes the changes now. Throws FileError, and then the changes are dropped and the file is as it was.
    void close();

private:
    RegKey(RegRoot root, std::string path, bool created);

    RegRoot root_;
    std::string path_;
    bool created_;
    bool changed_;
};

/// Who hears of a damaged file that was put aside, and of changes that a destructor could not write.
/// Standard error unless set; an empty function puts that back.
void setRegistryReporter(std::function<void(const std::string& message)> reporter);

}  // namespace platform
