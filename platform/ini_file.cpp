/*
 * Keeps an INI file in memory as a list of sections, each with a list of entries, and reads,
 * changes and writes it. Values are held as they stand behind "=", quotes included; the quotes
 * come off only when a value is looked up, so reading and writing a file leaves them in place. The
 * typed getters go through find, and the setters end in store, which makes a missing section or
 * key. Lookups walk the lists in order and ignore case.
 */
#include "platform/ini_file.h"

#include <algorithm>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace platform {
namespace {

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

// Gives the first item of that name, or null. The pointer leads into the list itself and holds
// only until the list grows or loses items.
template <class List>
auto* named(List& list, std::string_view name) {
    const auto found =
        std::find_if(list.begin(), list.end(), [&](const auto& item) { return equalsNoCase(item.name, name); });
    return found == list.end() ? nullptr : &*found;
}

template <class List>
std::vector<std::string> namesOf(const List& list) {
    std::vector<std::string> names;
    names.reserve(list.size());
    for (const auto& item : list) names.push_back(item.name);
    return names;
}

/// What a reader makes of the text behind "=".
std::string_view unwrapped(std::string_view value) {
    value = trimmed(value);
    // A lone quote is both front and back of its text, so the size check keeps it from being taken
    // for a pair.
    const bool quoted = value.size() >= 2 && value.front() == value.back() && (value[0] == '"' || value[0] == '\'');
    return quoted ? value.substr(1, value.size() - 2) : value;
}

std::string onOneLine(std::string_view text) {
    std::string line(text);
    // A line break inside a value would start a new line in the file, and its rest could be read
    // as another key or section. CR LF becomes two blanks.
    std::replace_if(line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n' || c == '\x1A'; }, ' ');
    return line;
}

}  // namespace

IniFile IniFile::read(std::string_view path) {
    IniFile ini;
    // Points into the vector of sections, which may move when one is added. That happens here only
    // in makeSection, whose result replaces this pointer at once.
    Section* section = nullptr;
    TextFile file(path);
    for (std::string whole; file.readLine(whole);) {
        std::string_view line = whole;
        if (line.starts_with(byteOrderMark)) line.remove_prefix(byteOrderMark.size());
        line = trimmed(line);
        const std::size_t equals = line.find('=');
        // A heading that comes again leads back to the first section of that name, and its keys
        // are added there. Without a "]" the rest of the line is the name. Keys before the first
        // heading are dropped.
        if (line.starts_with('['))
            section = &ini.makeSection(trimmed(line.substr(1, line.rfind(']') - 1)));
        else if (section && equals != std::string_view::npos && !line.starts_with(';'))
            section->entries.push_back(
                {std::string(trimmed(line.substr(0, equals))), std::string(line.substr(equals + 1))});
    }
    return ini;
}

void IniFile::write(std::string_view path) const {
    NewFile file(path);
    for (const Section& section : sections_) {
        file.writeLine("[" + section.name + "]");
        for (const Entry& entry : section.entries) file.writeLine(entry.name + "=" + entry.value);
    }
    // Comes after the last line, so an exception on the way leaves the file uncommitted.
    file.commit();
}

std::vector<std::string> IniFile::sections() const {
    return namesOf(sections_);
}

std::vector<std::string> IniFile::keys(std::string_view section) const {
    const Section* found = named(sections_, section);
    return found ? namesOf(found->entries) : std::vector<std::string>();
}

bool IniFile::hasSection(std::string_view section) const {
    return named(sections_, section) != nullptr;
}

std::optional<std::string> IniFile::find(std::string_view section, std::string_view key) const {
    const Section* found = named(sections_, section);
    const Entry* entry = found ? named(found->entries, key) : nullptr;
    if (!entry) return std::nullopt;
    return std::string(unwrapped(entry->value));
}

std::string IniFile::text(std::string_view section, std::string_view key, std::string_view fallback) const {
    return find(section, key).value_or(std::string(fallback));
}

std::int64_t IniFile::integer(std::string_view section, std::string_view key, std::int64_t fallback) const {
    return parseInteger(text(section, key)).value_or(fallback);
}

bool IniFile::boolean(std::string_view section, std::string_view key, bool fallback) const {
    // The fallback travels as 1 or 0, and a stored number other than 0 is true, so 2 and -1 are
    // too.
    return integer(section, key, fallback) != 0;
}

double IniFile::real(std::string_view section, std::string_view key, double fallback) const {
    return parseReal(text(section, key)).value_or(fallback);
}

void IniFile::setText(std::string_view section, std::string_view key, std::string_view value) {
    std::string line = onOneLine(value);
    // Text that reading would strip gets a pair of quotes to lose: "a" with its own quotes is
    // stored as ""a"", and find takes off just the outer pair. Outer blanks are kept the same way.
    if (unwrapped(line) != line) return setQuotedText(section, key, line);
    store(section, key, std::move(line));
}

void IniFile::setQuotedText(std::string_view section, std::string_view key, std::string_view value) {
    store(section, key, '"' + onOneLine(value) + '"');
}

void IniFile::store(std::string_view section, std::string_view key, std::string stored) {
    std::vector<Entry>& entries = makeSection(onOneLine(section)).entries;
    // A key that exists keeps its place and spelling and only changes its value; a new one goes to
    // the end.
    if (Entry* entry = named(entries, key))
        entry->value = std::move(stored);
    else
        entries.push_back({onOneLine(key), std::move(stored)});
}

void IniFile::setInteger(std::string_view section, std::string_view key, std::int64_t value) {
    setText(section, key, std::to_string(value));
}

void IniFile::setBoolean(std::string_view section, std::string_view key, bool value) {
    setText(section, key, value ? "1" : "0");
}

void IniFile::removeSection(std::string_view section) {
    std::erase_if(sections_, [&](const Section& present) { return equalsNoCase(present.name, section); });
}

IniFile::Section& IniFile::makeSection(std::string_view name) {
    Section* found = named(sections_, name);
    // The reference holds only until another section is added or one is removed.
    return found ? *found : sections_.emplace_back(Section{std::string(name), {}});
}

}  // namespace platform
