#pragma once

namespace desk {

/// Gives a user without any settings two colour profiles, and makes the one for any quantity the default. To be called
/// before Lumatra starts, which writes settings of its own.
void bringFirstColours();

}  // namespace desk
