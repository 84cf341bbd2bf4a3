#include "ui/grids/legends/legend_table.h"

#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toQt;

constexpr int longestTableName = 31;

bool IsTableOpen(const std::string& alias, const std::optional<std::string>& except) {
    for (int number = hostTableCount(); number > 0; --number) {
        const std::string name = HostTable(number).text(TableInfo::Name);
        if (platform::equalsNoCase(name, alias) && name != except) return true;
    }
    return false;
}

}  // namespace

QString UnderscoreSpaces(const QString& path) {
    const qsizetype name = path.lastIndexOf('/') + 1;
    return path.left(name) + path.mid(name, longestTableName).replace(' ', '_') + path.mid(name + longestTableName);
}

std::string tableAliasFor(const std::string& path) {
    QString alias = toQt(platform::splitPath(path).stem);
    if (!alias.isEmpty() && platform::isDigit(alias.front().toLatin1())) alias.prepend('_');
    alias = cutToBytes(alias, longestTableName);
    const bool keepsWideLetters = IvBinaryDictionary1.isFarEastern();
    for (QChar& character : alias) {
        const bool isAscii = character.unicode() < 0x80;
        if (isAscii ? !character.isLetterOrNumber() : !keepsWideLetters) character = '_';
    }
    return platform::ui::toUtf8(alias);
}

std::string freeAliasFor(const std::string& path, const std::optional<std::string>& except) {
    const std::string stem = tableAliasFor(path);
    std::string alias = stem;
    for (int number = 2; IsTableOpen(alias, except); ++number) {
        const std::string suffix = "_" + std::to_string(number);
        alias =
            platform::ui::toUtf8(cutToBytes(toQt(stem), longestTableName - static_cast<int>(suffix.size()))) + suffix;
    }
    return alias;
}

std::optional<std::string> findOpenLegend(const std::string& path) {
    const std::optional<int> number = findHostTable(path, TableKind::Base);
    if (!number) return {};
    const std::string name = HostTable(*number).text(TableInfo::Name);
    return isLegend(HostTable(name)) ? std::optional(name) : std::nullopt;
}

std::optional<LegendTable> claimLegendTable(const std::string& path) {
    const std::optional<std::string> older = findOpenLegend(path);
    if (older && !ask(toQt(path) + ": " + TranslateText("This Already exists, Replace existing file"))) return {};
    return LegendTable{path, freeAliasFor(path, older), older};
}

}  // namespace gridman
