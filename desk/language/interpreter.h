// The host's language. What it refuses throws; the statements before the refused one have then been done.
#pragma once

#include <string>
#include <string_view>

#include "desk/language/parser.h"

namespace desk {

/// Does the statement that stands next. A statement ends where its form ends, so no sign separates two.
void runStatement(Parser& parser);
void runStatements(Session& session, std::string_view text);

/// The value of one expression, as text.
std::string evaluate(Session& session, std::string_view text);

}  // namespace desk
