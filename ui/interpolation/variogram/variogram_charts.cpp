#include "ui/interpolation/variogram/variogram_charts.h"

#include <algorithm>
#include <cmath>

#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

using namespace platform::ui;

QString degreesText(int degrees) {
    return QString::number(degrees) + QChar(0xB0);
}

DataSet experimentalSet(const ExperimentalVariogram& variogram, int direction) {
    // Shapes tell the directions apart where colours cannot.
    constexpr std::array symbols{PointType::Circle,  PointType::Square,       PointType::UpTriangle,
                                 PointType::Diamond, PointType::DownTriangle, PointType::Cross};
    constexpr int opacity = 170;
    const Directions& directions = variogram.directions;
    DataSet set{.label = degreesText(directions.DirectionAngles[direction]) + ' ' + QChar(0xB1) + ' ' +
                         degreesText(directions.DirectionTolerances[direction]),
                .colour = directionInk(direction + 1),
                .pointType = symbols.at(direction)};
    set.colour.setAlpha(opacity);

    int lag = 0;
    for (const float value : variogram.series[direction]) {
        const bool hasValue = value != semivar::noLagValue && value != 0;
        set.points.push_back(
            {semivar::lagDistance(lag++, variogram.VariogramRequest.lagSize), hasValue ? value : nullY});
    }
    return set;
}

DataSet modelSet(const QString& label, const QColor& colour, const std::vector<float>& values, double step) {
    DataSet set{.label = label, .colour = colour, .lineType = LineType::MediumSolid, .method = PlottingMethod::Line};
    for (const float value : values) set.points.push_back({step * static_cast<double>(set.points.size()), value});
    return set;
}

ChartRange semivarianceRange(const Chart& chart) {
    constexpr double roomAbove = 1.05;
    double largest = 0;
    for (const DataSet& set : chart.dataSets) {
        for (const ChartPoint& point : set.points) largest = chart.isNull(point) ? largest : std::max(largest, point.y);
    }
    return {0, largest > 0 ? roomAbove * largest : 1};
}

DataSet ellipse(double angle, double ratio, const QColor& colour) {
    constexpr double along = 10;
    const double across = std::max(std::round(along * ratio), 1.0);
    DataSet set{.colour = colour, .lineType = LineType::MediumSolid};
    for (int degrees = 0; degrees <= 360; ++degrees) {
        const double offAxis = geometry::radiansOf(degrees + 90 - angle);
        const double radius = across * along / std::hypot(along * std::sin(offAxis), across * std::cos(offAxis));
        set.points.push_back({static_cast<double>(-degrees), radius});
    }
    return set;
}

}  // namespace

Chart semivariogramChart(const ExperimentalVariogram& variogram, const ModelCurves& model) {
    Chart chart;
    chart.deskColour = chart.shadowColour = colours::window;
    chart.mainTitle = TranslateText("Semivariogram View");
    chart.xTitle = TranslateText("Distance");

    const Directions& directions = variogram.directions;
    for (int index = 0; index < directions.count; ++index) chart.dataSets.push_back(experimentalSet(variogram, index));
    const QString label = TranslateText("Model");
    if (model.isAnisotropic) {
        for (int index = 0; index < directions.count; ++index) {
            chart.dataSets.push_back(modelSet(label + ' ' + degreesText(directions.DirectionAngles[index]),
                                              directionInk(index + 1).darker(130), model.series[index], model.step));
        }
    } else {
        chart.dataSets.push_back(modelSet(label, directionInk(0), model.series[0], model.step));
    }
    chart.axes = {{TranslateText("semivariance"), PlottingMethod::PointsPlusLine, semivarianceRange(chart)}};
    return chart;
}

PolarChart anisotropyChart(const VMD_Trans& model, const Directions& directions) {
    PolarChart chart;
    chart.deskColour = colours::card;
    if (!model.anisotropic) {
        chart.dataSets.push_back(ellipse(0, 1, directionInk(0)));
        return chart;
    }
    for (int index = 0; index < model.count; ++index) {
        const int direction = directions.indexOf(static_cast<int>(model.angle[index]));
        chart.dataSets.push_back(ellipse(model.angle[index], model.ratio[index], directionInk(direction + 1)));
    }
    return chart;
}

}  // namespace gridman
