#include "spatial/texts.h"

#include "spatial/vkSpatial.h"

namespace spatial {

const char* luApiGetString(int number) {
    return text::wordingOf(number);
}

}  // namespace spatial
