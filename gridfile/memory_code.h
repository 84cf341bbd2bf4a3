#pragma once

#include <new>

#include "gridfile/format/status.h"

namespace gridfile {

/// The result of `work`; a lack of memory in it becomes `code`.
template <class Work>
auto withMemoryCode(LuErrorCode code, Work work) {
    try {
        return work();
    } catch (const std::bad_alloc&) {
        throw StatusError(code);
    }
}

}  // namespace gridfile
