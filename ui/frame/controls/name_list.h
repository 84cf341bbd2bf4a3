#pragma once

#include <QListWidget>
#include <string_view>

/// Lists from which the user chooses one table or column.
namespace gridman {

/// Filters for `columnNames`: that for numbers lets decimal, integer, small integer and float columns pass.
constexpr std::string_view numericColumns = "2348";
constexpr std::string_view wholeNumberColumns = "34";
constexpr std::string_view largeNumberColumns = "3";
constexpr std::string_view smallNumberColumns = "4";  ///< up to 32767
constexpr std::string_view textColumns = "1";

/// The text of the chosen entry; empty when there is none. That is the current one, since a click selects an entry only
/// after `currentRowChanged`.
inline QString chosenIn(const QListWidget& list) {
    return list.currentItem() ? list.currentItem()->text() : QString();
}

/// Chooses the entry of that name, else the first.
inline void choose(QListWidget& list, const QString& name) {
    const QList<QListWidgetItem*> found = list.findItems(name, Qt::MatchExactly);
    list.setCurrentRow(found.isEmpty() ? 0 : list.row(found.front()));
}

/// Replaces the entries and chooses the one of that name, else the first, without a signal.
inline void setItems(QListWidget& list, const QStringList& items, const QString& chosen = {}) {
    const QSignalBlocker quiet(list);
    list.clear();
    list.addItems(items);
    choose(list, chosen);
}

}  // namespace gridman
