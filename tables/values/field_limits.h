#pragma once

namespace tabrix {

/// The largest widths that a definition can state; columns of files from elsewhere may be larger.
inline constexpr int maxCharWidth = 254;
inline constexpr int maxDecimalWidth = 20;

}  // namespace tabrix
