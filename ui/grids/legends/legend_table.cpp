#include "ui/grids/legends/legend_table.h"

#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toQt;

constexpr int longestTableName = 31;

bool IsTableOpen(const std::string& alias) {
    for (int number = hostTableCount(); number > 0; --number) {
        if (platform::equalsNoCase(HostTable(number).text(TableInfo::Name), alias)) return true;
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

std::optional<LegendTable> claimLegendTable(const std::string& path) {
    LegendTable table{path, tableAliasFor(path)};
    if (!IsTableOpen(table.alias)) return table;
    if (!ask(toQt(path) + ": " + TranslateText("This Already exists, Replace existing file"))) return {};
    HostDispatch.run("Close Table " + platform::hostText(table.alias) + " Interactive");
    return table;
}

}  // namespace gridman
