#include "platform/ui/chart/chart_curves.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace platform::ui {
namespace {

double monotoneSlope(double before, double after) {
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

QPointF tangentAt(const QPolygonF& points, qsizetype index) {
    if (index == 0) return points[1] - points[0];
    const QPointF before = points[index] - points[index - 1];
    if (index + 1 == points.size()) return before;
    const QPointF after = points[index + 1] - points[index];
    return {monotoneSlope(before.x(), after.x()), monotoneSlope(before.y(), after.y())};
}

/// How far `point` is on the inner side of each of the box's edges.
std::array<double, 4> depthsIn(const QRectF& box, const QPointF& point) {
    return {point.x() - box.left(), box.right() - point.x(), point.y() - box.top(), box.bottom() - point.y()};
}

double dot(const std::vector<double>& a, const std::vector<double>& b, std::size_t count) {
    double sum = 0;
    for (std::size_t i = 0; i < count; ++i) sum += a[i] * b[i];
    return sum;
}

/// The least-squares polynomial through the first `known` places and their `values`, evaluated at all `places`.
/// Projecting on polynomials made orthogonal over the data needs no equations, and too few places only end it early.
std::vector<double> fittedValues(const std::vector<double>& places, const std::vector<double>& values, int degree) {
    constexpr double vanishing = 1e-18;
    const std::size_t known = values.size();
    std::vector<double> fitted(places.size());
    std::vector<std::vector<double>> basis;
    for (int power = 0; power <= degree; ++power) {
        std::vector<double> next(places.size());
        std::ranges::transform(places, next.begin(), [power](double place) { return std::pow(place, power); });
        for (const std::vector<double>& earlier : basis) {
            const double overlap = dot(next, earlier, known) / dot(earlier, earlier, known);
            for (std::size_t i = 0; i < next.size(); ++i) next[i] -= overlap * earlier[i];
        }
        const double norm = dot(next, next, known);
        if (norm < vanishing) break;
        const double weight = dot(next, values, known) / norm;
        for (std::size_t i = 0; i < next.size(); ++i) fitted[i] += weight * next[i];
        basis.push_back(std::move(next));
    }
    return fitted;
}

}  // namespace

QPolygonF splineThrough(const QPolygonF& points) {
    if (points.size() < 2) return points;
    QPolygonF line{points.front()};
    for (qsizetype index = 1; index < points.size(); ++index) {
        const QPointF from = points[index - 1];
        const QPointF chord = points[index] - from;
        const QPointF leaving = tangentAt(points, index - 1);
        const QPointF arriving = tangentAt(points, index);
        for (int piece = 1; piece <= splinePieces; ++piece) {
            const double t = static_cast<double>(piece) / splinePieces;
            line << from + t * t * (3 - 2 * t) * chord + t * (1 - t) * ((1 - t) * leaving - t * arriving);
        }
    }
    return line;
}

QPolygonF bestFit(const QPolygonF& points, int degree, double left, double right) {
    constexpr int pieces = 100;
    const QRectF bounds = points.boundingRect();
    left = std::max(left, bounds.left());
    right = std::min(right, bounds.right());
    if (left >= right) return {};

    const auto normalised = [&](double x) { return (x - bounds.center().x()) / bounds.width(); };
    std::vector<double> places;
    std::vector<double> values;
    for (const QPointF& point : points) {
        places.push_back(normalised(point.x()));
        values.push_back(point.y());
    }
    QPolygonF line;
    for (int piece = 0; piece <= pieces; ++piece) {
        line << QPointF(std::lerp(left, right, static_cast<double>(piece) / pieces), 0);
        places.push_back(normalised(line.back().x()));
    }
    const std::vector<double> fitted = fittedValues(places, values, degree);
    for (int piece = 0; piece <= pieces; ++piece) line[piece].setY(fitted[values.size() + piece]);
    return line;
}

std::vector<QPolygonF> clippedLine(const QPolygonF& line, const QRectF& box) {
    std::vector<QPolygonF> stretches;
    bool continues = false;
    for (qsizetype index = 1; index < line.size(); ++index) {
        const QPointF from = line[index - 1];
        const QPointF chord = line[index] - from;
        const auto fromDepths = depthsIn(box, from);
        const auto toDepths = depthsIn(box, line[index]);
        double enters = 0;
        double leaves = 1;
        for (std::size_t edge = 0; edge < fromDepths.size(); ++edge) {
            const double a = fromDepths[edge];
            const double b = toDepths[edge];
            if (a < 0) enters = b < 0 ? 2 : std::max(enters, a / (a - b));
            if (a >= 0 && b < 0) leaves = std::min(leaves, a / (a - b));
        }
        if (enters <= leaves) {
            if (!continues) stretches.push_back({from + enters * chord});
            stretches.back() << from + leaves * chord;
        }
        continues = enters <= leaves && leaves == 1;
    }
    return stretches;
}

QPolygonF clippedShape(QPolygonF shape, const QRectF& box) {
    for (std::size_t edge = 0; edge < 4; ++edge) {
        QPolygonF inside;
        for (qsizetype index = 0; index < shape.size(); ++index) {
            const QPointF from = shape[index];
            const QPointF to = shape[(index + 1) % shape.size()];
            const double a = depthsIn(box, from)[edge];
            const double b = depthsIn(box, to)[edge];
            if (a >= 0) inside << from;
            if ((a >= 0) != (b >= 0)) inside << from + a / (a - b) * (to - from);
        }
        shape = std::move(inside);
    }
    return shape;
}

}  // namespace platform::ui
