/*
 * Splits a version text into the digits of its first three fields and those of the fourth, and
 * formats the former for display.
 */
#include "about/product_version.h"

#include "platform/module.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace about {

ProductVersion::ProductVersion(std::string_view text) {
    constexpr int buildField = 3;
    int field = 0;
    for (const char c : text) {
        // A comma starts the next field: "3, 5, 0, 31" gives digits "350" and build "31", and a
        // fifth field is dropped.
        if (c == ',') ++field;
        if (platform::isDigit(c) && field <= buildField) (field < buildField ? digits : build) += c;
    }
}

ProductVersion ProductVersion::ofLoadedApi() {
    return ProductVersion(platform::findModule("luapi.dll").moduleVersion());
}

std::string ProductVersion::line() const {
    // Digits "350" give 350 / 100 = 3.5; empty digits give 0.0.
    return "Version " + platform::formatFixed(platform::leadingReal(digits) / 100, 1);
}

}  // namespace about
