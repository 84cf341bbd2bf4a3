#pragma once

#include <optional>
#include <string>

#include "tables/definition/definition.h"
#include "tables/syntax/scanner.h"

/// The Type clause, which says how a table's rows are stored: `Type ASCII Delimiter "," Titles Charset "Neutral"`.
namespace tabrix LU_DOOR {

enum class TypeContext { Definition, Registration };

/// Reads the name of a type and its options, from behind the word Type.
std::optional<TypeClause> ParseTypeClause(Scanner& scanner, TypeContext context);

/// Reads a coordinate system from behind the word CoordSys. A clause that names none leaves `system` as it is.
bool parseCoordSys(Scanner& scanner, std::optional<geo::CoordSysContext>& system);

/// The clause as a line of a definition of that version, which may be empty. Nothing for a type that no definition of
/// this library holds.
std::optional<std::string> typeClauseText(const TypeClause& clause, int version);

}  // namespace tabrix
