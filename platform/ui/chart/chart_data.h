#pragma once

#include <QColor>
#include <QString>
#include <cmath>
#include <optional>
#include <vector>

#include "platform/ui/look.h"

/// What a chart shows, as plain values.
namespace platform {
namespace ui LU_DOOR {

enum class LineType { ThinSolid, Dashed, Dot, DashDot, DashDotDot, MediumSolid, ThickSolid };

enum class PointType {
    Plus,
    Cross,
    Circle,
    SolidCircle,
    Square,
    SolidSquare,
    Diamond,
    SolidDiamond,
    UpTriangle,
    SolidUpTriangle,
    DownTriangle,
    SolidDownTriangle,
};

enum class PlottingMethod {
    Point,
    PointsPlusLine,
    PointsPlusSpline,
    PointsPlusBestFitLine,
    PointsPlusBestFitCurve,
    Line,
    Spline,
    Stick,
    Bar,
    Area,
};

enum class GridLines { Both, None, XOnly, YOnly };
enum class FontSize { Large, Medium, Small };
enum class ViewingStyle { Colour, Monochrome, MonochromePlusSymbols };

/// The y of a point without a value. Lines are interrupted there.
constexpr double nullY = -1e36;

struct ChartPoint {
    double x = 0;
    double y = 0;
    QColor colour = {};  ///< of its symbol and of the line that leads to it; none: that of its data set
};

struct DataSet {
    QString label = {};
    QColor colour = colours::accent;
    LineType lineType = LineType::ThinSolid;
    PointType pointType = PointType::SolidCircle;
    std::vector<ChartPoint> points = {};
    int axis = 0;
    std::optional<PlottingMethod> method = {};  ///< in place of that of its axis
};

struct ChartRange {
    double minimum = 0;
    double maximum = 1;

    double span() const { return maximum - minimum; }
    bool operator==(const ChartRange&) const = default;
};

struct YAxis {
    QString title = {};
    PlottingMethod method = PlottingMethod::Line;
    std::optional<ChartRange> manualRange = {};  ///< none: automatic
    double share = 1;                            ///< of the height, relative to the other axes
};

struct ChartStyle {
    QString mainTitle = {};
    QString subTitle = {};
    FontSize fontSize = FontSize::Medium;
    GridLines gridLines = GridLines::Both;
    ViewingStyle viewingStyle = ViewingStyle::Colour;
    QColor deskColour = Qt::white;    ///< around the plot
    QColor shadowColour = Qt::white;  ///< under the plot's lower right edges
    QColor textColour = colours::text;
    QColor graphForeground = {128, 128, 128};  ///< frame, ticks and grid lines
    QColor graphBackground = Qt::white;
    bool showsLegend = true;  ///< when more than one data set has a label
};

/// Data sets over one x axis and up to six y axes, stacked from the top.
struct Chart : ChartStyle {
    static constexpr int mostAxes = 6;

    QString xTitle = {};
    std::vector<YAxis> axes = {YAxis{}};
    std::vector<DataSet> dataSets = {};
    /// An x that also marks a point without a value: -1 where x is a distance, none where any x may occur.
    std::optional<double> nullX = {};

    bool isNull(const ChartPoint& point) const {
        constexpr double lowestValue = nullY / 10;  // nullY also after a trip through a float
        return !std::isfinite(point.x) || !std::isfinite(point.y) || point.y <= lowestValue || point.x == nullX;
    }
};

/// Data sets whose x is an angle in degrees, anticlockwise from the right, and whose y is a radius.
/// The rim is labelled like a compass, clockwise from the top.
struct PolarChart : ChartStyle {
    std::vector<DataSet> dataSets = {};
};

}  // namespace ui
}  // namespace platform
