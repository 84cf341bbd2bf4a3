// Files of "[section]" and "key=value" lines. Names are found without case; sections and keys keep their order.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

namespace platform LU_DOOR {

class IniFile {
public:
    /// Empty.
    IniFile() = default;
    /// Reads a file, dropping comments and lines that hold no key. This and `write` throw FileError.
    static IniFile read(std::string_view path);
    /// Writes the file, whole or not at all, with CR LF as line ends.
    void write(std::string_view path) const;

    std::vector<std::string> sections() const;
    std::vector<std::string> keys(std::string_view section) const;
    bool hasSection(std::string_view section) const;

    /// The value without its outer blanks and one pair of quotes. Of two keys with one name the first counts.
    std::optional<std::string> find(std::string_view section, std::string_view key) const;

    /// These read a value, or `fallback` when the key is missing or holds no such value. Numbers are in the C form.
    std::string text(std::string_view section, std::string_view key, std::string_view fallback = {}) const;
    std::int64_t integer(std::string_view section, std::string_view key, std::int64_t fallback = 0) const;
    bool boolean(std::string_view section, std::string_view key, bool fallback = false) const;
    double real(std::string_view section, std::string_view key, double fallback = 0) const;

    /// Stores a text so that it reads back as it is given, but for line breaks, which become blanks.
    void setText(std::string_view section, std::string_view key, std::string_view value);
    /// The same, and in double quotes whether the text needs them or not.
    void setQuotedText(std::string_view section, std::string_view key, std::string_view value);
    void setInteger(std::string_view section, std::string_view key, std::int64_t value);
    /// Stores a truth value as 1 or 0.
    void setBoolean(std::string_view section, std::string_view key, bool value);

    void removeSection(std::string_view section);

private:
    struct Entry {
        std::string name;
        std::string value;
    };
    struct Section {
        std::string name;
        std::vector<Entry> entries;
    };

    Section& makeSection(std::string_view name);
    void store(std::string_view section, std::string_view key, std::string stored);

    std::vector<Section> sections_;
};

}  // namespace platform
