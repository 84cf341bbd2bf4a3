/*
 * Paints the picture that ScenePicture draws and turns mouse input into camera moves. A drag or
 * the wheel goes through moveCamera(), which asks for a quick preview; releasing the button or a
 * pause of the wheel asks for the fine picture. Each new picture comes back through the updated
 * signal to showNewPicture(), which fits the scroll bars and repaints. Painting and picking share
 * placeOfPicture(), so a click meets the pixel that is seen there. Printing and export wait for
 * finish() first.
 */
#include "viewer/windows/view.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>
#include <cmath>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/look.h"
#include "viewer/files/picture_export.h"
#include "viewer/scene/camera.h"
#include "viewer/scene/picking.h"
#include "viewer/windows/bmp_tab_dialog.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr double degreesPerPoint = 0.3;
constexpr double distanceFactorPerNotch = 0.87;
constexpr std::chrono::milliseconds wheelRestTime{250};

/// What was in the middle of the window stays there, and at first that is the middle of the picture.
void fitScrollRange(QScrollBar& bar, int content, int room) {
    constexpr int linesPerPage = 20;
    // Read before setRange(), which may clamp the value. With content 1000 and room 600 the
    // maximum is 400, and a value of 250 is 50 off centre; when the content grows to 1400 the
    // maximum is 800 and the value becomes 450.
    const int offCentre = bar.value() - bar.maximum() / 2;
    bar.setRange(0, std::max(content - room, 0));
    bar.setPageStep(room);
    bar.setSingleStep(room / linesPerPage);
    bar.setValue(bar.maximum() / 2 + offCentre);
}

void paintInvitation(QPainter& painter, const QRect& area) {
    constexpr int logoSize = 72;
    const QPoint centre = area.center();
    painter.setRenderHint(QPainter::Antialiasing);
    // The logo spans from 90 to 18 above the centre, which leaves a gap over the text that starts
    // at half the height.
    paintLogo(painter, QRect(centre - QPoint(logoSize / 2, logoSize + logoSize / 4), QSize(logoSize, logoSize)));
    painter.setPen(colours::quietText);
    painter.drawText(area.adjusted(0, area.height() / 2, 0, 0), Qt::AlignHCenter | Qt::AlignTop,
                     "Open a grid with Ctrl+O, or drop it here.\n"
                     "Then drag to turn it, and use the wheel to come closer.\n"
                     "A click tells the height there, a right click opens the scene's properties.");
}

// Row 0 of the result is the last line of the image. The cast needs an image with 32 bits per
// pixel in the layout of QRgb; alpha is replaced by 255.
RgbaImage bottomUp(const QImage& image) {
    RgbaImage picture(image.width(), image.height());
    for (int y = 0; y < picture.height; ++y) {
        const auto* line = reinterpret_cast<const QRgb*>(image.constScanLine(picture.height - 1 - y));
        std::transform(line, line + picture.width, &picture.at(0, y), [](QRgb colour) {
            return RgbaPixel{static_cast<std::uint8_t>(qRed(colour)), static_cast<std::uint8_t>(qGreen(colour)),
                             static_cast<std::uint8_t>(qBlue(colour)), 255};
        });
    }
    return picture;
}

}  // namespace

CTsView::CTsView(CTsDoc& document, QWidget* parent)
    : QAbstractScrollArea(parent), document_(document), picture_(document) {
    setFrameShape(QFrame::NoFrame);
    // Qt no longer clears the background, so paintEvent() has to cover the whole viewport.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    wheelRest_.setSingleShot(true);
    wheelRest_.setInterval(wheelRestTime);
    connect(&picture_, &ScenePicture::updated, this, &CTsView::showNewPicture);
    connect(&document, &CTsDoc::loadingEnded, viewport(), qOverload<>(&QWidget::update));
    connect(&wheelRest_, &QTimer::timeout, this, [this] {
        // During a drag the release of the button refines the picture instead.
        if (!isTurning_) picture_.refine();
    });
}

QSize CTsView::pictureSize() const {
    const double scale = devicePixelRatioF();
    const QSize pixels = picture_.image().size();
    // Rounded up so that scrolling reaches the last pixel: 1001 pixels at a scale of 1.5 take 668
    // units, not 667.
    return {static_cast<int>(std::ceil(pixels.width() / scale)), static_cast<int>(std::ceil(pixels.height() / scale))};
}

void CTsView::OnPrint(QPaintDevice& page) {
    if (!picture_.finish()) return;
    const QImage& image = picture_.image();
    QPainter painter;
    if (!image.isNull() && painter.begin(&page)) {
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        // An 800 by 600 picture on a page of 4000 by 5000 is printed at 4000 by 3000.
        painter.drawImage(QRect({0, 0}, image.size().scaled(page.width(), page.height(), Qt::KeepAspectRatio)), image);
        if (painter.end()) return;
    }
    messageBox({.text = "Not enough memory to print.\n"
                        "Try setting the DPI or printable area in the Print Properties dialog.",
                .kind = MessageKind::Warning});
}

void CTsView::OnExportBmpTab() {
    CBmpTabDlg dialog(document_.GetPathName(), platform::folderOf(document_.GetPathName()), this);
    // The dialog comes first, so that cancelling it costs no rendering.
    if (dialog.exec() != QDialog::Accepted || !picture_.finish()) return;
    const auto tell = [](const QString& cause) {
        messageBox({.text = "Could not export to BMP: " + cause, .kind = MessageKind::Warning});
    };
    try {
        // A missing picture is reported in the same way as a failed allocation in bottomUp().
        if (picture_.image().isNull()) throw std::bad_alloc();
        exportPicture(dialog.GetPathName(), bottomUp(picture_.image()));
    } catch (const platform::FileError& error) {
        tell(toQt(error.what()));
    } catch (const std::bad_alloc&) {
        tell("out of memory.");
    }
}

void CTsView::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    const QRect area = viewport()->rect();
    const QImage& image = picture_.image();
    if (image.isNull()) {
        painter.fillRect(area, colours::window);
        if (!document_.scene.master() && !document_.LoadingScene()) paintInvitation(painter, area);
        return;
    }

    // In the screen's own pixels, so that the picture is copied and never resampled.
    const double scale = devicePixelRatioF();
    painter.scale(1 / scale, 1 / scale);
    // The extra pixel covers what rounding cuts off at a fractional scale: 1001 units at 1.25 are
    // 1251.25 pixels, which round to 1251.
    const QSize room = area.size() * scale + QSize(1, 1);
    const QRect place = placeOfPicture();
    const RgbaColour& background = document_.scene.Properties.BackgroundColor;
    // Only the parts beside the picture are filled, so no pixel flashes in the background colour
    // before the picture covers it.
    for (const QRect& around : QRegion(QRect({0, 0}, room)) - place) {
        painter.fillRect(around, QColor::fromRgbF(background.red, background.green, background.blue));
    }
    painter.drawImage(place.topLeft(), image);
}

void CTsView::resizeEvent(QResizeEvent*) {
    fitScrollRanges();
}

void CTsView::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && !picture_.image().isNull()) grip_ = event->position();
    showCursor();
}

void CTsView::mouseMoveEvent(QMouseEvent* event) {
    TipCtrl.mouseMovedTo(event->pos());
    if (!grip_) return;
    const QPointF moved = event->position() - *grip_;
    // Until the drag distance is passed, grip_ stays where the button went down, so slow small
    // moves add up. After that it follows the mouse, and each event turns the scene by the latest
    // move alone: 10 points make 3 degrees.
    if (!isTurning_ && moved.manhattanLength() < QApplication::startDragDistance()) return;
    isTurning_ = true;
    grip_ = event->position();
    moveCamera(moved.x() * degreesPerPoint, moved.y() * degreesPerPoint, 1);
}

void CTsView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    if (std::exchange(isTurning_, false)) {
        picture_.refine();
    } else if (grip_) {
        pick(event->position());
    }
    grip_.reset();
    showCursor();
}

void CTsView::contextMenuEvent(QContextMenuEvent*) {
    if (!grip_) runReported([this] { document_.OnSceneProperties(); });
}

void CTsView::wheelEvent(QWheelEvent* event) {
    const double notches = event->angleDelta().y() / static_cast<double>(QWheelEvent::DefaultDeltasPerStep);
    if (notches == 0 || picture_.image().isNull()) return QAbstractScrollArea::wheelEvent(event);
    // Two notches forward multiply the distance by 0.87 * 0.87, about 0.76, and one back by 1 /
    // 0.87, about 1.15. Fine wheels send parts of a notch, which the power handles too.
    moveCamera(0, 0, std::pow(distanceFactorPerNotch, notches));
    // Starts the wait afresh with each turn, so refining begins 250 ms after the last one.
    wheelRest_.start();
}

// The preview is not followed by a finer picture on its own, so a caller must see to it that
// refine() runs later.
void CTsView::moveCamera(double azimuthChange, double inclinationChange, double distanceFactor) {
    orbit(document_.scene, azimuthChange, inclinationChange, distanceFactor);
    picture_.preview();
}

QRect CTsView::placeOfPicture() const {
    const double scale = devicePixelRatioF();
    // Spare room is halved to centre the picture: 1000 pixels for a width of 600 put it at 200. A
    // side larger than the viewport has none, and the scroll position moves it instead.
    const QSize left = (viewport()->size() * scale - picture_.image().size()).expandedTo({0, 0});
    const QPoint scrolled = QPoint(horizontalScrollBar()->value(), verticalScrollBar()->value()) * scale;
    return {QPoint(left.width() / 2, left.height() / 2) - scrolled, picture_.image().size()};
}

void CTsView::pick(QPointF position) {
    constexpr double middleOfPixel = 0.5;
    const QRectF place = placeOfPicture();
    const QPointF pixel = position * devicePixelRatioF() + QPointF(middleOfPixel, middleOfPixel);
    std::string report;
    if (place.contains(pixel)) {
        const Scene& scene = document_.scene;
        const Ray ray = lineOfSight(scene, pixel.x() - place.x(), pixel.y() - place.y(), place.width(), place.height());
        // Looks at full detail, even while the screen shows a coarser picture. A click beside the
        // picture passes on an empty report.
        report = BuildPickReport(scene, ray, Detail::Full, document_.AppProperties.Precision);
    }
    TipCtrl.show(position.toPoint(), report);
}

void CTsView::showNewPicture() {
    fitScrollRanges();
    showCursor();
    viewport()->repaint();  // now, before the next slice of a rendering takes its time
}

void CTsView::fitScrollRanges() {
    const QSize content = pictureSize();
    // Visible scroll bars make the viewport smaller. Measured against that, a picture that just
    // fits the bare window would keep both bars alive, each taking the room that makes the other
    // necessary. So the size without bars decides first.
    const QSize whole = maximumViewportSize();
    const bool fits = content.boundedTo(whole) == content;
    const QSize room = fits ? whole : viewport()->size();
    fitScrollRange(*horizontalScrollBar(), content.width(), room.width());
    fitScrollRange(*verticalScrollBar(), content.height(), room.height());
}

void CTsView::showCursor() {
    const Qt::CursorShape hand = grip_ ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    viewport()->setCursor(picture_.image().isNull() ? Qt::ArrowCursor : hand);
}

}  // namespace viewer
