// The API shell: the whole public grid API through one library that links none of those behind it.
//
// Its exports are the plain C names of gridfile/exports.h and spatial/exports.h that the *_forwarders.cpp list, with
// the same parameters and results, and the operations below, which are its own. A forwarder whose library or procedure
// is missing answers `unbound`, or 0 where the result is a truth value, pointer, id or count, and tries again next
// time.
#pragma once

#include <cstdint>

#include "gridfile/format/grid_header.h"
#include "gridfile/format/status.h"
#include "platform/door.h"

namespace apishell LU_DOOR {

/// The answer when a library or procedure is missing: a plain number without class, not stored as the last error.
constexpr gridfile::LuErrorCode unbound = 381;

/// Writes cells of a continuous grid. Unlike the grid file library's writers it moves a value outside the z range onto
/// the nearer end, in `values` too, where every null becomes gridfile::nullValue.
gridfile::LuErrorCode luWriteGRDBlock(gridfile::GridHeader* grid, std::uint16_t firstRow, std::uint16_t firstColumn,
                                      std::uint16_t rows, std::uint16_t columns, float* values);

/// What registering does with entries of the same title. Any other number leaves them.
namespace registration {
constexpr int replaceAll = 1;
constexpr int replaceOtherLocations = 2;
}  // namespace registration

/// Lists a tool in the host's registry of tools. 1 when it is listed now or already was; else 0, with nothing changed.
int luRegisterTool(const char* title, const char* description, const char* location, const char* owner, int autoload,
                   int hostVersion, int mode);
/// Removes every entry of that title, whatever its location. Always 0.
int luUnRegisterTool(const char* title, const char* location, int hostVersion);

}  // namespace apishell
