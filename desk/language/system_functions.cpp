#include "desk/language/functions.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/text.h"
#include "tables/geo/systems.h"

namespace desk {
namespace {

Value systemInfo(Session& session, Arguments arguments) {
    enum Item { Version = 3, Charset = 5, MainWindow = 9 };
    constexpr int versionTimes100 = 1000;
    switch (arguments[0].integer()) {
        case Version: return versionTimes100;
        case Charset: return "WindowsLatin1";
        case MainWindow: return session.mainWindow;
        default: throw unknownItem("SystemInfo", arguments[0]);
    }
}

Value buttonPadInfo(Session& session, Arguments arguments) {
    enum Item { IsFloating = 1, Width = 2, X = 4, Y = 5 };
    if (!platform::equalsNoCase(arguments[0].text(), "LU")) {
        throw HostError("There is no button pad " + inQuotes(arguments[0].text()) + ".");
    }
    const PadPlace& pad = session.controls.pad();
    switch (arguments[1].integer()) {
        case IsFloating: return pad.isFloating;
        case Width: return pad.width;
        case X: return pad.x;
        case Y: return pad.y;
        default: throw unknownItem("ButtonPadInfo", arguments[1]);
    }
}

Value locateFile(Session&, Arguments arguments) {
    constexpr int projectionList = 6;
    if (arguments[0].integer() != projectionList) throw unknownItem("LocateFile$", arguments[0]);
    return geo::projectionListPath();
}

Value coordSysName(Session&, Arguments arguments) {
    const auto name = geo::LookupProjectionName(parseCoordSys(arguments[0].text()));
    if (!name) throw HostError("The projection list has no name for " + arguments[0].text() + ".");
    return platform::isUtf8(*name) ? *name : platform::CodePage::ansi().toUtf8(*name);
}

Value tempFileName(Session&, Arguments arguments) {
    const std::string path = platform::TempFile().path();
    const std::string folder = arguments[0].text();
    return folder.empty() ? path : platform::joinPath(folder, platform::fileNameOf(path));
}

/// Each "#" behind the pattern's point allows a decimal. No more are written than the number needs.
Value format(Session&, Arguments arguments) {
    const double number = arguments[0].number();
    const std::string pattern = arguments[1].text();
    const std::size_t point = pattern.find('.');
    const int mostDecimals = point == std::string::npos ? 0 : static_cast<int>(pattern.size() - point - 1);
    const auto rounded = platform::parseReal(platform::formatFixed(number, mostDecimals));
    int decimals = 0;
    while (decimals < mostDecimals && platform::parseReal(platform::formatFixed(number, decimals)) != rounded)
        ++decimals;
    return platform::formatNumber(number, platform::NumberStyle::Fixed, decimals);
}

Value deformatNumber(Session&, Arguments arguments) {
    if (arguments[0].is<double>()) return arguments[0];
    const auto number = platform::parseUserNumber(arguments[0].text());
    return number ? Value(*number) : arguments[0];
}

Value formatNumber(Session&, Arguments arguments) {
    return platform::localizeNumber(platform::formatExact(arguments[0].number()));
}

constexpr Function functions[] = {
    {"SystemInfo", 1, 1, systemInfo},
    {"ButtonPadInfo", 2, 2, buttonPadInfo},
    {"ApplicationDirectory$", 0, 0, [](Session&, Arguments) -> Value { return platform::applicationFolder(); }},
    {"LocateFile$", 1, 1, locateFile},
    {"CoordSysName$", 1, 1, coordSysName},
    {"TempFileName$", 1, 1, tempFileName},
    {"PathToDirectory$", 1, 1, [](Session&, Arguments path) -> Value { return platform::folderOf(path[0].text()); }},
    {"Str$", 1, 1, [](Session&, Arguments value) -> Value { return value[0].text(); }},
    {"Format$", 2, 2, format},
    {"DeformatNumber$", 1, 1, deformatNumber},
    {"FormatNumber$", 1, 1, formatNumber},
};

}  // namespace

std::span<const Function> systemFunctions() {
    return functions;
}

}  // namespace desk
