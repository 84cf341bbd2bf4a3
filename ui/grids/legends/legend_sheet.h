#pragma once

#include <QPointF>
#include <QRectF>
#include <QSizeF>
#include <span>
#include <string>

#include "platform/door.h"
#include "ui/frame/forms/input_table.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/host/host_window.h"
#include "ui/grids/legends/legend_settings.h"
#include "ui/grids/legends/legend_table.h"

namespace gridman LU_DOOR {

struct LegendText {
    QString text;
    std::string font;
    int angle = 0;  ///< in degrees, against the clock
};

/// A temporary table and its map window in the host, into which a legend is drawn. Places are in the legend's unit with
/// y upwards, so a box's `top()` is its lowest y. Whatever the host refuses throws, and an older legend stays as it is
/// until the sheet is finished.
///
/// A text is as large as its font at the window's scale of the moment: the scale is settled before the first is drawn.
class LegendSheet {
public:
    /// `source` is the path of what the legend explains; `reach` how far from the origin it may be drawn.
    LegendSheet(LegendTable table, const std::string& source, const LegendSettings& settings, double reach);
    ~LegendSheet();
    LegendSheet(const LegendSheet&) = delete;
    LegendSheet& operator=(const LegendSheet&) = delete;

    /// These draw a box and a line; `styles` is a pen and a brush clause, `pen` a pen clause.
    void drawBox(const QRectF& box, const std::string& styles);
    void drawLine(QPointF from, QPointF to, const std::string& pen);
    /// Draws a frame of four lines, two pixels wide.
    void drawFrame(const QRectF& box);

    /// Sets the scale at which the window shows all that is drawn and these two places.
    void dolimite(QPointF first, QPointF second);
    /// The legend's units in an inch of the window.
    double scale() const { return scale_; }
    void setScale(double unitsPerInch);

    /// The box that the text would take if it began, at half its height, at the origin.
    QRectF measure(const LegendText& text);
    /// Draws a text, unless it is blank.
    void CreateLegendText(const LegendText& text, QPointF start);

    QRectF TableExtent() const;

    /// Puts the complete legend in its place and shows all of it, in a window that is large enough for its fonts.
    void finish();

private:
    void CreateLegendTable(const std::string& source, double reach);
    /// Opens the front window's map of a table, under the legend's name.
    void openMap(const HostTable& table);
    void putInPlace();
    void noteLostLetters(const QString& text);
    void SetMapFont(const std::string& font);
    void makeText(const LegendText& text, QPointF start);
    void discard() noexcept;

    const LegendTable legend_;
    const TemporaryTable file_;
    const std::string alias_ = freeAliasFor(file_.path());  ///< of the temporary table
    const std::string unit_;
    const QSizeF windowInches_;
    const std::string hostFont_;
    std::string currentFont_ = hostFont_;
    HostWindow window_{0};
    const HostVariable text_{"atext"};
    double scale_ = 1;
    QString lostLetters_;  ///< which the table cannot hold
};

}  // namespace gridman
