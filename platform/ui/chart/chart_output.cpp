/*
 * Brings a chart to places other than its own window: a bitmap file, a metafile, a printer page
 * and a maximised modal view. The first three share one path, since each gets a painter for its
 * target and passes it to drawScaled, which has the widget draw itself there. Files are then
 * written whole from bytes held in memory.
 */
#include <QBuffer>
#include <QGridLayout>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QScreen>

#include "platform/file.h"
#include "platform/ui/app.h"
#include "platform/ui/chart/chart.h"
#include "platform/ui/chart/metafile.h"
#include "platform/ui/form.h"

namespace platform::ui {
namespace {

/// Draws the chart as it would look in a window of a comfortable width, scaled to `size`.
void drawScaled(const ChartWidget& chart, QPainter& painter, QSizeF size) {
    // Up to a width of 1000 the scale stays at 1; above, the chart is laid out 1000 wide and
    // enlarged. A width of 3000 gives scale 3, so text does not come out tiny.
    constexpr double sheetWidth = 1000;
    const double scale = std::max(size.width() / sheetWidth, 1.0);
    painter.scale(scale, scale);
    chart.draw(painter, size / scale);
}

void save(const std::string& path, const QByteArray& bytes) {
    writeWholeFile(path, {bytes.constData(), static_cast<std::size_t>(bytes.size())});
}

}  // namespace

QImage ChartWidget::toImage(QSize size) const {
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    drawScaled(*this, painter, size);
    return image;
}

void ChartWidget::saveBitmap(const std::string& path, QSize size) const {
    QBuffer bitmap;
    toImage(size).save(&bitmap, "BMP");
    save(path, bitmap.data());
}

void ChartWidget::saveMetafile(const std::string& path, QSize size) const {
    save(path, recordMetafile(size, [&](QPainter& painter) { drawScaled(*this, painter, size); }));
}

void ChartWidget::print() {
    QPrinter printer(QPrinter::HighResolution);
    printer.setPageOrientation(QPageLayout::Landscape);
    if (QPrintDialog(&printer, this).exec() == QDialog::Accepted) printOn(printer);
}

void ChartWidget::printOn(QPagedPaintDevice& printer) const {
    QPainter painter;
    if (!painter.begin(&printer)) throw std::runtime_error("The chart cannot be printed. Check the printer.");
    // The largest 5 to 3 area that fits the page: on 4000 by 3000 it is 4000 by 2400.
    drawScaled(*this, painter, QSizeF(5, 3).scaled(printer.width(), printer.height(), Qt::KeepAspectRatio));
}

void ChartWidget::showMaximisedView() {
    Form view(window()->windowTitle() + " - Esc closes this view");
    auto* frame = new QGridLayout(&view);
    frame->setContentsMargins({});
    // The layout makes the twin a child of view, which deletes it on return.
    frame->addWidget(makeTwin());
    view.resize(screen()->availableSize());
    view.setWindowState(Qt::WindowMaximized);
    view.showModal();
}

}  // namespace platform::ui
