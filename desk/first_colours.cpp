#include "desk/first_colours.h"

#include "gridfile/format/colour_profile.h"
#include "gridfile/format/status.h"
#include "platform/registry.h"

namespace desk {
namespace {

using gridfile::ColourProfile;

/// It grows lighter with the value, so that it can be read without telling colours apart, and in print.
const ColourProfile anyQuantity{.name = "Any quantity",
                                .byPercentile = true,
                                .stops = {{0, 0x17, 0x50, 0x8a},
                                          {25, 0x2a, 0x8f, 0xb0},
                                          {50, 0x5c, 0xc0, 0xa0},
                                          {75, 0xd6, 0xe5, 0x8a},
                                          {100, 0xff, 0xf6, 0xd8}}};

/// Green lowlands, brown slopes and white summits.
const ColourProfile heights{.name = "Heights",
                            .byPercentile = true,
                            .stops = {{0, 90, 140, 80},
                                      {40, 150, 175, 95},
                                      {60, 215, 205, 130},
                                      {80, 200, 155, 95},
                                      {95, 150, 110, 85},
                                      {100, 245, 242, 238}}};

}  // namespace

void bringFirstColours() {
    if (platform::RegKey::open(platform::RegRoot::User, platform::lumatraKey)) return;
    try {
        gridfile::setDefaultProfile(gridfile::storeProfile(anyQuantity));
        gridfile::storeProfile(heights);
    } catch (const gridfile::StatusError&) {
        // That settings can't be saved is told when Lumatra has some of its own.
    }
}

}  // namespace desk
