// The surroundings of a test on the real desk: an empty folder, a scripted user, and the line that the tools use.
//
//     TEST_F(StartedDesk, InterpolatesAndMaps) {
//         open(tabrix::samples::writePointTable(folder.path("wells.tab"), {...}));
//         user.willUse<QDialog>([](QDialog& wizard) { press(wizard, "Next >>"); ... });
//         desk.tools.call("callInterpolate");
//         EXPECT_EQ(eval("TableInfo(0,3)"), "4");
//         EXPECT_GT(colourCount(frontMapPicture()), 50);
//     }
//
// The tools' library is loaded at run time, so their forms are reached as QDialog, their controls by controlOf.
#pragma once

#include <set>
#include <sstream>

#include "desk/desk.h"
#include "desk/map/map_picture.h"
#include "harness/scratch.h"
#include "platform/host_link.h"
#include "platform/registry.h"
#include "platform/ui/tests/scripted_user.h"
#include "tables/tests/sample_tables.h"

namespace desk {

using platform::hostText;
using platform::ui::controlOf;
using platform::ui::enterInto;
using platform::ui::ModalResult;
using platform::ui::press;
using platform::ui::savePicture;
using platform::ui::showActive;
using platform::ui::toQt;

inline int colourCount(const QImage& picture) {
    std::set<QRgb> colours;
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) colours.insert(picture.pixel(x, y));
    }
    return static_cast<int>(colours.size());
}

/// A desk in which Lumatra has not been started, with empty settings.
class EmptyDesk : public testing::Test {
protected:
    EmptyDesk() { platform::RegKey::create(platform::RegRoot::User, "Software").deleteSubkey("Kestova"); }
    ~EmptyDesk() override {
        desk.tools.end();
        EXPECT_THAT(user.takeMessages(), testing::IsEmpty()) << "The test did not look at these messages";
    }

    void run(const std::string& statements) const { host.run(statements); }
    std::string eval(const std::string& expression) const { return host.eval(expression); }

    /// Opens a table or grid and answers with its name.
    std::string open(const std::string& path) const {
        host.openTable(path);
        return eval("TableInfo(0,1)");
    }

    /// All that the user has arranged: the tables, the windows from back to front, and the selected rows.
    std::vector<std::string> arrangement() const {
        std::vector<std::string> lines;
        for (const TableRef& table : desk.session.tables.all()) lines.push_back(table->name());
        for (const DocumentRef& window : desk.session.windows.all()) {
            std::ostringstream line;
            line << window->title << ':';
            if (window->map) {
                const Viewport view = window->map->viewport();
                line << " at " << view.centre.x << ' ' << view.centre.y << ", " << view.xPerPixel << " a pixel";
                for (const Layer& layer : window->map->layers) {
                    line << ", " << layer.table()->name() << (layer.isVisible ? "" : " hidden")
                         << (layer.showsArrows ? " with arrows" : "") << (layer.isEditable ? " editable" : "");
                }
            }
            lines.push_back(line.str());
        }
        if (const TableRef& selection = desk.session.tables.selection()) {
            lines.push_back("selected in " + selection->base()->name() + ':');
            for (const int row : selection->shownPart().rows) lines.back() += ' ' + std::to_string(row);
        }
        return lines;
    }

    /// Clicks the front map with the active map tool, at a place in the map's system.
    void clickMap(Point place) { desk.tools.useMapTool(ObjectType::Point, {place}); }

    QImage frontMapPicture() {
        const Map& map = desk.session.map();
        const MapPicture picture = drawMap(map, map.viewport(), desk.session.tables.selection());
        EXPECT_THAT(picture.faults, testing::IsEmpty());
        EXPECT_THAT(picture.notices, testing::IsEmpty());
        return picture.image;
    }

    /// What the front map shows at a place in its system.
    QColor mapColourAt(Point place) {
        const QPointF pixel = desk.session.map().viewport().toPixel(place);
        return frontMapPicture().pixelColor(static_cast<int>(pixel.x()), static_cast<int>(pixel.y()));
    }

    const harness::ScratchFolder folder;
    platform::ui::ScriptedUser user;
    Desk desk;
    const platform::HostLink host{&desk.object};
};

class StartedDesk : public EmptyDesk {
protected:
    void SetUp() override { desk.tools.start(); }
};

}  // namespace desk
