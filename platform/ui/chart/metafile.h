#pragma once

#include <QByteArray>
#include <QSize>
#include <functional>

class QPainter;

namespace platform::ui {

/// What `draw` paints, as a placeable Windows metafile. `size`, at most 32767 each way, is in the painter's units,
/// which are hundredths of a millimetre. Texts become outlines; pictures and clipping are not recorded, and a
/// translucent colour is mixed with white.
QByteArray recordMetafile(QSize size, const std::function<void(QPainter&)>& draw);

}  // namespace platform::ui
