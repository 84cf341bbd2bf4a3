#pragma once

#include <optional>
#include <string>

#include "platform/system.h"

namespace gridman {

/// A further table that an engine writes beside a tool's main one. Unless the user wants to keep it, it has a temporary
/// name and lasts as long as this does.
class SideTable {
public:
    /// One that is not kept.
    SideTable();

    /// One that is kept lies at `mainTable` with `ending` in place of its extension. Nothing when that name is refused,
    /// which the user has then been told or has decided.
    static std::optional<SideTable> beside(const std::string& mainTable, const char* ending, bool isKept = true);

    const char* path() const { return path_.c_str(); }
    void browseIfKept() const;

private:
    explicit SideTable(std::string path) : path_(std::move(path)) {}

    std::optional<platform::TempFile> temporary_;
    std::string path_;
};

/// Has the host open a table and show it in a browser.
void openAndBrowse(const std::string& table);

}  // namespace gridman
