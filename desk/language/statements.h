// The statements of the host's language, by subject.
#pragma once

#include <span>

#include "desk/data/host_error.h"
#include "desk/language/parser.h"

namespace desk {

struct Statement {
    /// The words with which it begins.
    const char* phrase;
    /// Reads what follows them, and does it.
    void (*body)(Parser& parser);
};

/// Whole tables and their files.
std::span<const Statement> tableStatements();
/// Rows, selections and the objects in them.
std::span<const Statement> rowStatements();
std::span<const Statement> metadataStatements();
/// Maps and browsers.
std::span<const Statement> windowStatements();
/// Variables, settings, buttons and menus.
std::span<const Statement> sessionStatements();

}  // namespace desk
