#pragma once

#include "tables/geo/objects/object_exchange.h"

namespace tabrix::geo {

/// Reprojects a record; `out` may be `in`, and `in` may point into the buffers. It is checked and tidied as a store
/// would do it, but its vertices are converted in doubles and may lie anywhere. Pushes no errors.
bool transformObject(const TbxlObject& in, const CoordSysContext& from, TbxlObject& out, const CoordSysContext& to,
                     ObjectBuffers& buffers);

}  // namespace tabrix::geo
