#include "ui/interpolation/modelling/model_picture.h"

#include <QPainter>
#include <algorithm>
#include <array>
#include <cmath>

#include "platform/ui/look.h"

namespace gridman {
namespace {

namespace colours = platform::ui::colours;

// The sketch has its own units.
constexpr QRectF sheet(0, 0, 320, 180);
constexpr int cellSide = 4;
constexpr int shadeCount = 8;
constexpr QColor chosenColour(0xe0, 0x7b, 0x1a);

struct Site {
    QPointF place;
    double size;
};

/// The first is the single site.
constexpr std::array<Site, 5> sites{{{{149, 85}, 9}, {{53, 45}, 4}, {{73, 145}, 3}, {{253, 41}, 5}, {{245, 137}, 4}}};

/// From 0 to 1: how near a place is to all sites, or the share of its custom.
double strengthAt(QPointF place, Model model) {
    constexpr double leastMeanDistance = 85;
    constexpr double mostMeanDistance = 200;
    double distances = 0;
    double pulls = 0;
    double wantedPull = 0;
    for (const Site& site : sites) {
        const double distance = QLineF(place, site.place).length();
        const double pull = site.size / (distance * distance);
        distances += distance;
        pulls += pull;
        if (model == Model::MultipleSites || &site == sites.data()) wantedPull = std::max(wantedPull, pull);
    }
    if (model != Model::LocationProfile) return wantedPull / pulls;
    return (mostMeanDistance - distances / sites.size()) / (mostMeanDistance - leastMeanDistance);
}

}  // namespace

ModelPicture::ModelPicture(QWidget* parent) : QWidget(parent) {
    setMinimumSize(sheet.size().toSize());
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void ModelPicture::setModel(Model model) {
    model_ = model;
    cells_ = QImage(sheet.size().toSize() / cellSide, QImage::Format_ARGB32);
    for (int y = 0; y < cells_.height(); ++y) {
        for (int x = 0; x < cells_.width(); ++x) {
            const double strength = strengthAt(QPointF(x + 0.5, y + 0.5) * cellSide, model);
            QColor shade = colours::accent;
            shade.setAlpha(25 * std::clamp(static_cast<int>(strength * shadeCount), 0, shadeCount - 1));
            cells_.setPixelColor(x, y, shade);
        }
    }
    update();
}

void ModelPicture::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const double scale = std::min(width() / sheet.width(), height() / sheet.height());
    painter.translate(QRectF(rect()).center());
    painter.scale(scale, scale);
    painter.translate(-sheet.center());
    painter.fillRect(sheet, Qt::white);
    painter.drawImage(sheet, cells_);

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::white, 1));
    for (const Site& site : sites) {
        painter.setBrush(model_ == Model::SingleSite && &site == sites.data() ? chosenColour : colours::text);
        const double radius = 2 * std::sqrt(site.size);
        painter.drawEllipse(site.place, radius, radius);
    }
}

}  // namespace gridman
