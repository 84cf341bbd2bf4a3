#pragma once

#include <QScrollArea>

#include "platform/door.h"

class QLayout;

namespace platform {
namespace ui LU_DOOR {

/// A page of fields that scrolls on a screen without room for all of them. It asks for its whole height, and so shows
/// no scroll bar elsewhere.
class ScrollPage : public QScrollArea {
public:
    explicit ScrollPage(QLayout* content);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
};

}  // namespace ui
}  // namespace platform
