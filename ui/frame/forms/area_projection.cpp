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

/// The UTM zone of the table's middle, as the projection list writes it.
std::string utmZoneOf(const HostTable& table, std::int64_t datum) {
    useDegrees();
    const QRectF extent = table.extent();
    // Objects on both sides of the date line seem to reach round the earth the other way.
    const double longitude = extent.center().x() + (extent.width() > 180 ? 180 : 0);
    const double meridian = std::remainder(6 * std::floor(longitude / 6) + 3, 360);
    return "8," + std::to_string(datum) + ",7," + platform::formatGeneral(meridian) + ",0,0.9996,500000," +
           (extent.center().y() < 0 ? "10000000" : "0");
}

}  // namespace

std::optional<std::string> chooseAreaProjection(const HostTable& table, const QString& reason, const QString& advice) {
    TProjection chooser;
    const std::int64_t datum = datumOf(table.text(TableInfo::CoordSys));
    const bool isProposed = chooser.propose(utmZoneOf(table, datum)) || chooser.propose(utmZoneOf(table, wgs84));
    const QString proposal = isProposed ? TranslateText("The UTM zone in which they lie is proposed.") : "";
    do {
        notice(reason, TranslateText(advice) + ' ' + proposal);
        if (chooser.showModal() != ModalResult::Ok) return {};
    } while (IsLongLatCoordSys(chooser.CoordSysClause));
    return chooser.CoordSysClause;
}

}  // namespace gridman
