#pragma once

namespace desk {

/// Gives a user who has chosen neither colours nor preferences two colour profiles, and makes the one for any quantity
/// the default. To be called before the first grid is opened, which keeps the colours that it gets then.
void bringFirstColours();

}  // namespace desk
