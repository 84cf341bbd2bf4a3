#pragma once

#include <optional>
#include <string>

#include "tables/definition/definition.h"
#include "tables/syntax/scanner.h"

/// The Type clause, which says how a table's rows are stored: `Type ASCII Delimiter "," Titles Charset "Neutral"`.
namespace tabrix LU_DOOR {

enum class TypeContext { Definition, Registration };

/// Reads the name of a type and its options, from behind the word Type.
TypeClause ParseTypeClause(Scanner& scanner, TypeContext context);

/// Reads a coordinate system with its bounds from behind the word CoordSys. Nothing for a clause that names none.
std::optional<geo::CoordSysContext> parseCoordSys(Scanner& scanner);

/// The clause as a line of a definition of that version, which may be empty. Throws 754 for a type that no definition
/// of this library holds.
std::string typeClauseText(const TypeClause& clause, int version);

}  // namespace tabrix
