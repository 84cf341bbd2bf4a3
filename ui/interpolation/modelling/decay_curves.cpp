#include "ui/interpolation/modelling/decay_curves.h"

#include <optional>
#include <stdexcept>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr double steepestRise = 99;

std::optional<DecayCurve> curveIn(std::string_view line, CurveKind kind) {
    const auto pieces = platform::split(line, ',');
    if (pieces.size() != 4) return {};
    const std::optional<double> position = platform::parseReal(pieces[1]);
    const std::optional<double> value = platform::parseReal(pieces[2]);
    const std::optional<double> slope = platform::parseReal(pieces[3]);
    if (!position || !value || !slope) return {};

    const auto isShare = [](double number) { return number >= 0 && number <= 1; };
    const bool slopeFits = kind == CurveKind::Search ? *slope <= 0 : *slope >= 0 && *slope <= steepestRise;
    if (!isShare(*position) || !isShare(*value) || !slopeFits) return {};
    return DecayCurve{platform::ui::fromAnsi(platform::trimmed(pieces[0])), {*position, *value, *slope}};
}

}  // namespace

std::vector<DecayCurve> readDecayCurves(const std::string& path, CurveKind kind) {
    std::vector<DecayCurve> curves;
    platform::TextFile file(path);
    std::string line;
    for (int number = 1; file.readLine(line); ++number) {
        if (platform::trimmed(line).empty()) continue;
        std::optional<DecayCurve> curve = curveIn(line, kind);
        if (!curve) throw std::runtime_error("Line " + std::to_string(number) + " of " + path + " is no valid curve.");
        curves.push_back(std::move(*curve));
    }
    return curves;
}

std::vector<DecayCurve> availableCurves(CurveKind kind) {
    const bool isSearch = kind == CurveKind::Search;
    const std::string name = isSearch ? "luWeight.cfg" : "luxclude.cfg";
    for (const std::string& folder : {dataDirectory(), ApplicationDirectory}) {
        const std::string path = platform::resolvePath(folder + name);
        if (!platform::fileExists(path)) continue;
        std::vector<DecayCurve> curves;
        runGuarded("Error reading decay curves: ", [&] { curves = readDecayCurves(path, kind); });
        if (!curves.empty()) return curves;
    }
    using interp::ProfileCurve;
    return {{TranslateText("Default Curve"), isSearch ? ProfileCurve{0.7, 0.4, -3} : ProfileCurve{0.05, 0.1, 10}}};
}

interp::ProfileCurve levelCurve(CurveKind kind) {
    using interp::ProfileCurve;
    return kind == CurveKind::Search ? ProfileCurve{0.99999, 0.01, -200000} : ProfileCurve{0.01, 0.01, steepestRise};
}

}  // namespace gridman
