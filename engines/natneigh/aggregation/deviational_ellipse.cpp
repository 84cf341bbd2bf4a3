/*
 * Fits an ellipse to the places of a group: the centroid gives the centre, the second moments give
 * the rotation, and the spread along each turned axis gives its half-lengths. The outline is then
 * traced from these three.
 */
#include "engines/natneigh/aggregation/deviational_ellipse.h"

#include <numbers>

namespace natneigh {
namespace {

using std::numbers::pi;

constexpr int outlinePoints = 360;

struct Axes {
    explicit Axes(double rotation) : x{std::cos(rotation), -std::sin(rotation)}, y{-x.y, x.x} {}

    Point2 x;
    Point2 y;
};

double rotationOf(const Cloud& cloud, Group group, Point2 centre) {
    double difference = 0;
    double product = 0;
    for (const Index member : group) {
        const auto [dx, dy] = cloud[member].place - centre;
        difference += dy * dy - dx * dx;
        product += dx * dy;
    }
    const double angle = std::atan2(2 * product, difference) / 2;
    // Adding a right angle swaps the roles of the axes but keeps the ellipse: a group along the
    // north-west diagonal gives -45 degrees, stored as 45.
    return angle < 0 ? angle + pi / 2 : angle;
}

double deviationAlong(Point2 axis, const Cloud& cloud, Group group, Point2 centre) {
    double squares = 0;
    for (const Index member : group) {
        const double distance = dot(cloud[member].place - centre, axis);
        squares += distance * distance;
    }
    // Two is subtracted from an unsigned size, so a group needs at least three members.
    return std::sqrt(squares / static_cast<double>(group.size() - 2));
}

}  // namespace

// The rotation needs the centre, so the centre must stay declared before it.
DeviationalEllipse::DeviationalEllipse(const Cloud& cloud, Group group)
    : centre(centroidOf(cloud, group)), rotation(rotationOf(cloud, group, centre)) {
    const Axes axes(rotation);
    deviations = {deviationAlong(axes.x, cloud, group, centre), deviationAlong(axes.y, cloud, group, centre)};
}

geometry::Ring DeviationalEllipse::outline() const {
    const Axes axes(rotation);
    geometry::Ring ring;
    for (int i = 0; i < outlinePoints; ++i) {
        const double angle = 2 * pi * i / outlinePoints;
        ring.push_back(centre + (deviations.x * std::cos(angle) * axes.x + deviations.y * std::sin(angle) * axes.y));
    }
    return ring;
}

}  // namespace natneigh
