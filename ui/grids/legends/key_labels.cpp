#include "ui/grids/legends/key_labels.h"

#include <QtMath>
#include <algorithm>
#include <cmath>

#include "platform/host_link.h"
#include "ui/frame/host/host_dispatch.h"

namespace gridman {
namespace {

// In heights of a line of text.
constexpr double clearance = 0.45;
constexpr double roomForLeaders = 1.2;

std::vector<double> placesOf(const LabelColumn& column) {
    std::vector<double> places;
    for (const LabelColumn::Label& label : column.labels) places.push_back(label.along);
    return places;
}

bool hasText(const LabelColumn& column) {
    return std::ranges::any_of(column.labels, [](const LabelColumn::Label& label) { return !label.text.isEmpty(); });
}

void thinOut(std::vector<LabelColumn::Label>& labels, double pitch) {
    double last = -INFINITY;
    for (LabelColumn::Label& label : labels) {
        if (label.along - last < 0.99 * pitch) {
            label.text.clear();
        } else {
            last = label.along;
        }
    }
}

}  // namespace

/// Pooling of adjacent violators (Ayer and others, 1955): less their pitches, the places only have to ascend.
std::vector<double> spreadApart(const std::vector<double>& places, double pitch, double length) {
    struct Pool {
        double sum;
        int count;

        double mean() const { return sum / count; }
    };
    std::vector<Pool> pools;
    double pitches = -pitch;
    for (const double place : places) {
        pitches += pitch;
        Pool pool{place - pitches, 1};
        for (; !pools.empty() && pools.back().mean() > pool.mean(); pools.pop_back()) {
            pool = {pool.sum + pools.back().sum, pool.count + pools.back().count};
        }
        pools.push_back(pool);
    }
    std::vector<double> spread;
    for (const Pool& pool : pools) {
        const double shift = std::max(std::min(pool.mean(), length - pitches), 0.0);
        for (int member = 0; member < pool.count; ++member) {
            spread.push_back(shift + static_cast<double>(spread.size()) * pitch);
        }
    }
    return spread;
}

LegendText KeyLabels::textOf(const LabelColumn& column, const QString& text) const {
    return {text, column.style.font, column.style.rotation + (key_.isVertical ? 0 : 90)};
}

double KeyLabels::lineHeightOf(const LabelColumn& column) {
    return sheet_.measure({"0", column.style.font}).height();
}

/// Slanting texts clear each other a line apart, long before their boxes do.
double KeyLabels::pitchOf(const LabelColumn& column) {
    if (!hasText(column)) return 0;
    const auto longest =
        std::ranges::max_element(column.labels, {}, [](const auto& label) { return label.text.size(); });
    const QRectF box = sheet_.measure(textOf(column, longest->text));
    const double line = lineHeightOf(column);
    const double endToEnd = (key_.isVertical ? box.height() : box.width()) + line;
    return std::min(endToEnd, line / std::abs(std::cos(qDegreesToRadians(column.style.rotation))));
}

void KeyLabels::fitInto(const LabelColumn& column, double pitch) {
    const double needed = pitchOf(column);
    if (needed > pitch) sheet_.setScale(sheet_.scale() * pitch / needed);
}

void KeyLabels::draw(std::vector<LabelColumn> columns) {
    std::erase_if(columns, [](const LabelColumn& column) { return !hasText(column); });
    std::ranges::stable_sort(columns, {}, &LabelColumn::distance);
    double commonPitch = 0;
    for (LabelColumn& column : columns) {
        const double pitch = pitchOf(column);
        if (column.spreads) {
            commonPitch = std::max(commonPitch, pitch);
        } else {
            thinOut(column.labels, pitch);
        }
    }

    std::array<bool, 2> hasColumn{};
    for (const LabelColumn& column : columns) {
        const std::vector<double> own = placesOf(column);
        const std::vector<double> places = column.spreads ? spreadApart(own, commonPitch, key_.length) : own;
        const auto isNear = [commonPitch](double a, double b) { return std::abs(a - b) <= commonPitch / 10; };
        const bool isAdrift =
            column.spreads && (column.style.tickLength == 0 || !std::ranges::equal(own, places, isNear));
        const bool isNextToKey = !std::exchange(hasColumn[column.style.side], true);
        drawColumn(column, places, isNextToKey && isAdrift);
    }
}

void KeyLabels::drawColumn(const LabelColumn& column, const std::vector<double>& places, bool withLeaders) {
    const LabelSide side = column.style.side;
    const auto across = [this](QPointF point) { return key_.isVertical ? point.x() : point.y(); };
    const auto along = [this](QPointF point) { return key_.isVertical ? point.y() : point.x(); };
    const auto depthOf = [&](const QRectF& box) { return across({box.width(), box.height()}); };
    std::vector<QRectF> boxes;
    double depth = 0;
    for (const LabelColumn::Label& label : column.labels) {
        depth = std::max(depth, depthOf(boxes.emplace_back(sheet_.measure(textOf(column, label.text)))));
    }

    // On the low side the texts run towards the key.
    const double line = lineHeightOf(column);
    const double wanted = side == HighSide ? column.distance : column.distance - depth;
    const double inner = std::max(wanted, taken_[side] + line * (withLeaders ? roomForLeaders : clearance));
    for (std::size_t index = 0; index < boxes.size(); ++index) {
        const LabelColumn::Label& label = column.labels[index];
        if (label.text.isEmpty()) continue;
        // The end of a slanting text that is nearer to the key stands at its place; any other text is centred on it.
        const QPointF middle = boxes[index].center();
        const double outwards = side == HighSide ? across(middle) : -across(middle);
        const double slant = std::abs(outwards) < line / 4 ? 0 : std::copysign(1.0, outwards) * along(middle);
        const QPointF wantedMiddle = key_.beside(side, places[index] + slant, inner + depthOf(boxes[index]) / 2);
        sheet_.CreateLegendText(textOf(column, label.text), wantedMiddle - middle);
        if (!withLeaders) continue;
        sheet_.drawLine(key_.beside(side, label.along, taken_[side]),
                        key_.beside(side, places[index], inner - line / 3), platform::hostStyle(column.style.tickPen));
    }
    taken_[side] = inner + depth + line * clearance;
}

}  // namespace gridman
