#include "ui/frame/forms/area_projection.h"

#include <cmath>

#include "platform/numbers.h"
#include "ui/frame/forms/projection_form.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

constexpr std::int64_t wgs84 = 104;

/// The number behind the projection's.
std::int64_t datumOf(std::string_view clause) {
    const std::size_t comma = clause.find(',');
    return comma == std::string_view::npos ? wgs84 : platform::leadingInteger(clause.substr(comma + 1));
}

/// Whether the chooser opens at the UTM zone of the table's middle, as it does unless the table reaches far beyond it.
bool proposeUtmZone(TProjection& chooser, const HostTable& table) {
    constexpr double widest = 24;  // degrees; lengths at both ends are up to 2 percent too long
    useDegrees();
    const QRectF extent = table.extent();
    // Objects on both sides of the date line seem to reach round the earth the other way. Only their height tells then
    // whether they lie close together.
    const bool crossesDateLine = extent.width() > 180;
    if ((crossesDateLine ? extent.height() : extent.width()) > widest) return false;
    const double longitude = extent.center().x() + (crossesDateLine ? 180 : 0);
    const double meridian = std::remainder(6 * std::floor(longitude / 6) + 3, 360);
    const auto proposeOn = [&](std::int64_t datum) {
        return chooser.propose("8," + std::to_string(datum) + ",7," + platform::formatGeneral(meridian) +
                               ",0,0.9996,500000," + (extent.center().y() < 0 ? "10000000" : "0"));
    };
    return proposeOn(datumOf(table.text(TableInfo::CoordSys))) || proposeOn(wgs84);
}

}  // namespace

std::optional<std::string> chooseAreaProjection(const HostTable& table, const QString& reason, const QString& advice) {
    TProjection chooser;
    const QString proposal =
        proposeUtmZone(chooser, table) ? TranslateText("The UTM zone in which they lie is proposed.") : "";
    do {
        notice(reason, TranslateText(advice) + ' ' + proposal);
        if (chooser.showModal() != ModalResult::Ok) return {};
    } while (IsLongLatCoordSys(chooser.CoordSysClause));
    return chooser.CoordSysClause;
}

}  // namespace gridman
