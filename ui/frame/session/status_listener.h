#pragma once

#include <QString>
#include <functional>

#include "platform/automation.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

/// Piece `number`, from 1, of a text with separators; empty when there is no such piece.
QString GetDelimitedField(const QString& text, QChar separator, int number);

/// The object to which the host reports its status bar (`HostLink::setCallBack`), to follow the cursor in the map.
class TLUAuto : public platform::Dispatch {
public:
    TLUAuto();

    /// Passes on the position that the text begins with: two decimals or two angles in degrees, minutes and seconds.
    /// Any other text is ignored; only an angle with a piece that is no number throws.
    void SetStatusText(const QString& text);

    std::function<void(double x, double y)> onPosition;
};

}  // namespace gridman
