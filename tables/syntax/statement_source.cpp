/*
 * Reads statements line by line through a stack of files. nextLine takes lines off the last file,
 * and include puts another behind it, so the including file goes on at its next unread line once
 * the included one is used up. Lines are views: the first text must be kept alive by the caller,
 * while included texts stay in includedTexts_, a deque whose strings keep their place as it grows.
 * Definitions hold across all files of the stack.
 */
#include "tables/syntax/statement_source.h"

#include "platform/path.h"
#include "platform/system.h"
#include "tables/files/file_paths.h"
#include "tables/syntax/file_names.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

/// No definition comes near these; they keep a crafted one from taking all memory.
constexpr std::size_t maxStatementBytes = 16 << 20;
constexpr std::size_t maxIncludes = 100;

}  // namespace

std::string readStatementFile(const std::string& path) {
    require(isRegularFile(path), error::fileNotFound, path);
    require(platform::fileSize(path) <= maxStatementBytes, error::badHeader, path);
    try {
        return platform::readWholeFile(path);
    } catch (const platform::FileError& failure) {
        throw TableError(failure);
    }
}

std::string_view takeLine(std::string_view& text) {
    // Without a line end, find_first_of gives npos and the whole text is the line. "a\r\nb" gives
    // "a" and leaves "b", but "a\r\rb" has an empty line in between.
    const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    text.remove_prefix(line.size());
    if (text.starts_with('\r')) text.remove_prefix(1);
    if (text.starts_with('\n')) text.remove_prefix(1);
    return line;
}

StatementSource::StatementSource(std::string_view text, const std::string& path, CharsetId charset)
    : charset_(charset), files_{{path, text}} {}

std::optional<std::string_view> StatementSource::nextLine() {
    while (!files_.empty()) {
        std::string_view& rest = files_.back().rest;
        // Ctrl-Z counts only at the start of a line; what follows it in that file is dropped.
        if (rest.empty() || rest.front() == endOfText) {
            files_.pop_back();
        } else if (const std::string_view line = takeLine(rest); !line.starts_with('!')) {
            return line;
        }
    }
    return std::nullopt;
}

void StatementSource::include(std::string_view name) {
    std::string path = findNamedFile(name, charset_, files_.back().path);
    if (!platform::fileExists(path) && name.find_first_of("/\\") == std::string_view::npos) {
        path = findNamedFile(name, charset_, platform::programFolder());
    }
    std::string text = readStatementFile(path);
    includedBytes_ += text.size();
    // Texts are counted over the whole run, also those already read to their end, so a file that
    // includes itself stops here at the latest.
    require(includedTexts_.size() < maxIncludes && includedBytes_ <= maxStatementBytes, error::fileNotOpened, path);
    files_.push_back({std::move(path), includedTexts_.emplace_back(std::move(text))});
}

bool StatementSource::define(std::string_view name, std::string_view replacement) {
    // emplace keeps the first definition of a name and reports a second as false.
    return defines_.emplace(StringToUpper(name, charset_), replacement).second;
}

const std::string* StatementSource::replacementOf(std::string_view name) const {
    const auto entry = defines_.find(StringToUpper(name, charset_));
    return entry == defines_.end() ? nullptr : &entry->second;
}

}  // namespace tabrix
