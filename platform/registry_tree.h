// One tree of the registry in memory, and its text form:
//
//     Lumatra settings 1
//
//     ["Software\Kestova\Kestova\Lumatra\350"]
//     "Cross" = binary 0000000000002440
//     "DEC" = number 3
//     "Title" = text "100%25 %22pure%22"
//
//     end
//
// Between quotes, "%" and two hex digits stand for a quote, a percent sign or a control character.
// The last line tells a whole file from one that was cut.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/registry.h"

namespace platform {

class RegistryTree {
public:
    struct Entry {
        RegType type;
        /// A number's four bytes, a text without NUL, or the binary value.
        std::string bytes;
    };
    struct NameOrder {
        bool operator()(std::string_view a, std::string_view b) const;
        using is_transparent = void;
    };
    using Entries = std::map<std::string, Entry, NameOrder>;

    /// Takes in every line that can be read. False when one could not, or the text is not whole.
    bool parse(std::string_view text);
    std::string text() const;

    /// The values of a key; null when it doesn't exist. Paths have no "\" at their ends; "" is the root.
    const Entries* find(std::string_view path) const;
    Entries& make(std::string_view path);
    void remove(std::string_view path);
    std::vector<std::string> subkeys(std::string_view path) const;

private:
    std::map<std::string, Entries, NameOrder> keys_{{"", {}}};
};

}  // namespace platform
