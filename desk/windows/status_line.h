#pragma once

#include <QLabel>
#include <QStatusBar>

#include "desk/session/session.h"

namespace desk {

/// "x, y" in the map's unit and the user's signs, with as many decimals as tell pixels apart.
std::string positionText(const Map& map, Point place);

/// What the active tool does, how much is selected, how wide the map is, and where the cursor is on it.
class StatusLine : public QStatusBar {
public:
    explicit StatusLine(Session& session);

    /// Shows where the cursor is, and tells the tools too. The place is in the system of the front map.
    void showPosition(Point place);
    void refresh();

private:
    Session& session_;
    QLabel* hint_ = new QLabel;
    QLabel* selection_ = new QLabel;
    QLabel* width_ = new QLabel;
    QLabel* position_ = new QLabel;
};

}  // namespace desk
