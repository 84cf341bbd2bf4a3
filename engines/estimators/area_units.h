/*
 * Gives the label and conversion factor for a unit code; codes without a case, such as 3, mean
 * square metres.
 */
#pragma once

#include <string_view>

namespace estimators {

/// The unit that a density is given in.
struct AreaUnit {
    std::string_view densityName;
    // Units in one square metre: 0.002 per square metre, divided by 0.0001, is 20 per hectare.
    double perSquareMetre;
};

constexpr AreaUnit areaUnit(int code) {
    switch (code) {
        case 1: return {"Per Sq. Mile", 3.861021585e-7};
        case 2: return {"Per Sq. Kilometer", 1e-6};
        case 4: return {"Per Sq. Foot", 10.763910416709722};
        case 5: return {"Per Acre", 0.000247104552407169};
        case 6: return {"Per Hectare", 0.0001};
        default: return {"Per Sq. Meter", 1};
    }
}

}  // namespace estimators
