#pragma once

#include <QString>
#include <string>

#include "engines/geometry/box.h"
#include "platform/door.h"

/// Coordinates come without their system, which the user then states. This tells metres from degrees, not one zone from
/// the next.
namespace gridman LU_DOOR {

/// Whether places in that range can be in the system: none on earth lies beyond 360 degrees or the poles, and hardly
/// any within 360 metres of a projection's origin.
bool suitsCoordSys(const geometry::Box& places, const std::string& clause);

/// The same, but the user may insist on a system that doesn't suit. `systemName` is what the question calls it.
bool acceptCoordSys(const geometry::Box& places, const std::string& clause, const QString& systemName);

}  // namespace gridman
