/*
 * Draws a legend by sending the host commands, first into a temporary table and at the end into
 * the legend's own. The constructor makes the table and its map; then the scale must be settled,
 * since texts are measured and drawn at whatever scale the window has. Boxes, lines and texts
 * follow, and `finish()` saves the table at its path, opens it and fits the window. The destructor
 * puts back the host's font and drops the temporary table, whether or not the legend was finished.
 */
#include "ui/grids/legends/legend_sheet.h"

#include <cmath>

#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_styles.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/host/host_window.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

using platform::hostText;
using platform::ui::fromAnsi;
using platform::ui::toAnsi;

// The sizes that windows start with, about 3.33 by 5.33 and 11.67 by 2.33 inches. `finish()` may
// enlarge a window but does not go below them.
constexpr QSizeF tallWindowInches(20 / 6.0, 32 / 6.0);
constexpr QSizeF wideWindowInches(70 / 6.0, 14 / 6.0);
constexpr QSizeF largestWindowInches(300, 300);
constexpr double usualBounds = 10000;

/// To a micrometre, so that no exponent is needed.
std::string length(double value) {
    // Adding 0.0 turns a negative zero into a plain one: -0.00001 rounds to -0, and would
    // otherwise keep its sign.
    constexpr double stepsPerUnit = 1e4;
    return platform::hostNumber(std::round(value * stepsPerUnit) / stepsPerUnit + 0.0);
}

std::string point(QPointF place) {
    return "(" + length(place.x()) + "," + length(place.y()) + ")";
}

}  // namespace

LegendSheet::LegendSheet(LegendTable table, const std::string& source, const LegendSettings& settings, double reach)
    : legend_(std::move(table)),
      unit_(settings.isInInches ? "in" : "cm"),
      windowInches_(settings.isVertical ? tallWindowInches : wideWindowInches),
      hostFont_(currentFontClause()) {
    // This stands before the `try`, as there is no table to drop if its creation fails. Once it
    // exists, a failure must drop it here, because no destructor runs for an object whose
    // constructor throws.
    HostTable::create(alias_, std::string(legendColumn) + " Char(10)", file_.path());
    try {
        CreateLegendTable(source, reach);
    } catch (...) {
        discard();
        throw;
    }
}

LegendSheet::~LegendSheet() {
    if (currentFont_ != hostFont_) restoreStyle(hostFont_);
    discard();
}

// Runs in the destructor and while another exception is on its way, so a failure to drop the table
// must not get out.
void LegendSheet::discard() noexcept {
    try {
        HostTable(alias_).drop();
    } catch (const std::exception&) {
        // The host may have closed it already.
    }
}

void LegendSheet::CreateLegendTable(const std::string& source, double reach) {
    // The bounds reach equally far to all sides of the origin: a reach of 400 gives 10000, one of
    // 12000.3 gives 12001.
    const double bound = std::max(usualBounds, std::ceil(reach));
    const HostTable table(alias_);
    table.insert(hostText(source));
    HostDispatch.run("Create Map For " + alias_ + " CoordSys NonEarth Units " + hostText(unit_) + " Bounds " +
                     point({-bound, -bound}) + point({bound, bound}));
    useCoordSysOf(table);
    openMap(table);
    window_.resize(windowInches_);
}

void LegendSheet::openMap(const HostTable& table) {
    table.map();
    // The new map is found only by being in front, so nothing that could bring up another window
    // may come between these two lines.
    window_ = HostWindow::inFront().value();
    window_.setTitle(platform::splitPath(legend_.path).stem);
    changeTopLayer("Editable On Distance Units " + hostText(unit_) + " Layer 1 Display Graphic");
}

void LegendSheet::drawBox(const QRectF& box, const std::string& styles) {
    HostDispatch.run("create rect " + point(box.topLeft()) + " " + point(box.bottomRight()) + " " + styles);
}

void LegendSheet::drawLine(QPointF from, QPointF to, const std::string& pen) {
    HostDispatch.run("Create Line " + point(from) + " " + point(to) + " " + pen);
}

void LegendSheet::drawFrame(const QRectF& box) {
    const std::string pen = "Pen (2,2,0)";
    drawLine(box.topLeft(), box.topRight(), pen);
    drawLine(box.topLeft(), box.bottomLeft(), pen);
    drawLine(box.bottomLeft(), box.bottomRight(), pen);
    drawLine(box.bottomRight(), box.topRight(), pen);
}

void LegendSheet::dolimite(QPointF first, QPointF second) {
    for (const QPointF place : {first, second})
        HostDispatch.run("Create Point Into Window " + window_.token() + point(place));
    window_.zoomToAll();
    // The two points were added last, so they are the last two rows. The count is read once,
    // before either object is deleted, and nothing may be inserted in between.
    const int rows = HostTable(alias_).integer(TableInfo::RowCount);
    for (const int row : {rows, rows - 1}) {
        HostDispatch.run("Delete Object From " + alias_ + " Where Rowid =" + std::to_string(row));
    }

    // The host does not tell its scale, but a text does: it is as many times as high as at one unit to the inch.
    const LegendText probe{"0", currentFont_};
    // If the probe is 1.2 units high now and 0.4 at one unit to the inch, the window shows 3 units
    // to the inch. The second measurement is taken before the last `setScale` takes effect. The
    // probe never enters the table.
    const double height = measure(probe).height();
    setScale(1);
    setScale(height / measure(probe).height());
}

void LegendSheet::setScale(double unitsPerInch) {
    window_.setScale(1, unitsPerInch, unit_);
    // Kept only after the window has accepted the scale, so that a refusal leaves the old number.
    scale_ = unitsPerInch;
}

// `currentFont_` mirrors the host's font. It saves a command for each text in the same font, and
// tells the destructor whether there is anything to restore.
void LegendSheet::SetMapFont(const std::string& font) {
    if (font == currentFont_) return;
    setCurrentStyle(font);
    currentFont_ = font;
}

// Leaves the text in a host variable, not in the table, so that measuring and drawing share one
// way of making it. The font comes first, because the command itself names none.
void LegendSheet::makeText(const LegendText& text, QPointF start) {
    SetMapFont(text.font);
    text_.set("CreateText(" + window_.token() + "," + length(start.x()) + "," + length(start.y()) + "," +
              hostText(platform::ui::toUtf8(text.text)) + "," + std::to_string(text.angle) + ",5,0)");
}

QRectF LegendSheet::measure(const LegendText& text) {
    // A blank text takes no room: its box is empty, and no host object is made.
    if (text.text.trimmed().isEmpty()) return {};
    makeText(text, {});
    const HostObject made = text_.object();
    return {made.place(1), made.place(2)};
}

void LegendSheet::CreateLegendText(const LegendText& text, QPointF start) {
    if (text.text.trimmed().isEmpty()) return;
    makeText(text, start);
    HostTable(alias_).insertObject(text_.object());
    noteLostLetters(text.text);
}

void LegendSheet::noteLostLetters(const QString& text) {
    const auto isKept = [](const QString& letters) { return fromAnsi(toAnsi(letters)) == letters; };
    if (isKept(text)) return;
    // Goes by whole code points, as half of a surrogate pair would not survive alone. A letter is
    // lost if it comes back changed from the ANSI code page: in 1252 "é" returns, "Ω" does not.
    // Each is noted once.
    for (const char32_t letter : text.toUcs4()) {
        const QString alone = QString::fromUcs4(&letter, 1);
        if (!isKept(alone) && !lostLetters_.contains(alone)) lostLetters_ += alone;
    }
}

QRectF LegendSheet::TableExtent() const {
    return HostTable(alias_).extent();
}

// The older legend is closed only here, when the new one is fully drawn. The saved copy is then
// opened under the legend's alias, which is what the user keeps.
void LegendSheet::putInPlace() {
    if (legend_.older) HostTable(*legend_.older).closeAsking();
    HostTable(alias_).commitAs(legend_.path);
    HostDispatch.run("Open Table " + hostText(legend_.path) + " As " + platform::hostName(legend_.alias));
}

void LegendSheet::finish() {
    constexpr double withMargins = 1.06;
    // Units divided by units per inch give inches: an extent of 50 by 30 at scale 5 needs 10 by 6,
    // and with margins 10.6 by 6.36.
    const QSizeF needed = TableExtent().size() * withMargins / scale_;
    putInPlace();
    // From here on `window_` is the map of the saved table, no longer that of the temporary one.
    openMap(HostTable(legend_.alias));
    window_.resize(needed.expandedTo(windowInches_).boundedTo(largestWindowInches));
    window_.zoomToAll();
    if (!lostLetters_.isEmpty())
        notice("The legend's table cannot hold these letters, and has \"_\" for them:", lostLetters_);
}

}  // namespace gridman
