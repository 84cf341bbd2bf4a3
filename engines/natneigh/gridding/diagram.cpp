#include "engines/natneigh/gridding/diagram.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/parallel.h"

namespace natneigh {
namespace {

constexpr std::size_t trianglesPerShare = 8192;

/// A point that the mesh left out, and the one in its place that it took.
struct Twin {
    Index taken;
    Index left;

    auto operator<=>(const Twin&) const = default;
};

std::vector<Twin> twinsOf(const geometry::DelaunayMesh& mesh) {
    const auto points = mesh.points();
    std::vector<Twin> twins;
    Index hint = 0;
    for (Index point = 0; point < std::ssize(points); ++point) {
        const bool isTaken = mesh.triangleAt(point) != geometry::noIndex;
        hint = isTaken ? mesh.triangleAt(point) : mesh.locate(points[point], hint).triangle;
        if (isTaken) continue;
        for (const Index corner : mesh.triangles()[hint].corners) {
            if (points[corner] == points[point]) twins.push_back({corner, point});
        }
    }
    std::ranges::sort(twins);
    return twins;
}

}  // namespace

Diagram::Diagram(geometry::DelaunayMesh mesh, geometry::BulkVector<float> values,
                 std::optional<gridfile::Circle> circle)
    : mesh_(std::move(mesh)), values_(std::move(values)), circle_(circle), centres_(mesh_.triangles().size()) {
    platform::parallelFor(centres_.size(), trianglesPerShare, [&](platform::Share share) {
        for (std::size_t i = share.begin; i < share.end; ++i) {
            const auto [a, b, c] = mesh_.triangles()[i].corners;
            centres_[i] = circumcentre(place(a), place(b), place(c));
        }
    });
}

void averageEqualPoints(const geometry::DelaunayMesh& mesh, std::span<float> values,
                        const std::optional<gridfile::Circle>& circle) {
    const std::vector<Twin> twins = twinsOf(mesh);
    for (auto first = twins.begin(); first != twins.end();) {
        const Index taken = first->taken;
        const auto end = std::find_if(first, twins.end(), [&](Twin twin) { return twin.taken != taken; });
        double sum = values[taken];
        gridfile::MeanOnCircle direction(circle.value_or(gridfile::Circle()));
        if (circle) direction.add(values[taken]);
        for (auto twin = first; twin != end; ++twin) {
            sum += values[twin->left];
            if (circle) direction.add(values[twin->left]);
        }
        values[taken] = static_cast<float>(circle ? direction.value() : sum / static_cast<double>(end - first + 1));
        for (; first != end; ++first) values[first->left] = values[taken];
    }
}

}  // namespace natneigh
