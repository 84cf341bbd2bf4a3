#include "ui/grids/legends/class_statistics.h"

#include <QContextMenuEvent>
#include <QHeaderView>
#include <algorithm>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/number_text.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"
#include "ui/grids/legends/class_label.h"
#include "ui/grids/legends/swatch.h"

namespace gridman {
namespace {

enum Column { Name, Count, Percent, Area };

}  // namespace

ClassStatisticsList::ClassStatisticsList(QWidget* parent) : ReportList(parent) {
    cell = [this](int record, int column, int role) -> QVariant {
        const Class& counted = classes_.at(record);
        if (role == Qt::DisplayRole || (role == Qt::ToolTipRole && column == Name)) return textOf(counted, column);
        if (role == Qt::EditRole) return fileTextOf(counted, column);
        if (role == Qt::DecorationRole && column == Name && counted.colour.isValid()) return counted.colour;
        if (role == Qt::TextAlignmentRole && column != Name) return static_cast<int>(Qt::AlignRight | Qt::AlignVCenter);
        return {};
    };
    isBefore = [this](int first, int second, int column) {
        if (column != Name) return classes_[first].cells < classes_[second].cells;
        return classes_[first].name.toUpper() < classes_[second].name.toUpper();
    };
    nameColumns({});
    setItemDelegate(new SwatchDelegate(this));
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(Name, QHeaderView::Stretch);
    PopupClutterInfo
        ->addAction(TranslateText("Export"), this, [this] { platform::ui::runReported([this] { Export1Click(); }); })
        ->setObjectName("Export1");
}

void ClassStatisticsList::nameColumns(const QString& unit) {
    const QString area = TranslateText("Area");
    setColumns({TranslateText("Class Name"), TranslateText("Count"), TranslateText("Percent"),
                unit.isEmpty() ? area : area + " (sq " + unit + ')'});
}

void ClassStatisticsList::clear() {
    setRecordCount(0);
    classes_.clear();
}

void ClassStatisticsList::FillClassStatistics(const gridfile::GridHeader& grid) {
    clear();
    gridPath_ = grid.gridPath;
    cellSize_ = grid.cellSize;
    cellCount_ = static_cast<double>(grid.lattice().cellCount());
    nameColumns(platform::ui::fromAnsi(grid.unitsName));

    std::vector<std::int32_t> counts(grid.classes->highest + 1);
    const LuErrorCode status = [&] {
        const platform::ui::WaitCursor waiting;
        return EngineBindings.luGetGRCHistogram(&grid, counts.data());
    }();
    if (!succeeded(status)) return;

    classes_.push_back({TranslateText("Null Cells"), {}, static_cast<std::uint32_t>(counts[0])});
    for (int number = 1; number <= grid.classes->highest; ++number) {
        if (const gridfile::ClassDictItem* item = grid.classes->find(number)) {
            classes_.push_back(
                {classLabel(*item), toQColor(item->colour()), static_cast<std::uint32_t>(counts[number])});
        }
    }
    setRecordCount(static_cast<int>(classes_.size()));
    fitNumberColumns();
    setCurrentIndex(model()->index(0, 0));
}

QString ClassStatisticsList::textOf(const Class& counted, int column) const {
    switch (column) {
        case Name: return counted.name;
        case Count: return QString::number(counted.cells);
        case Percent: return platform::ui::groupedText(percentOf(counted), 2);
        default: return numberText(areaOf(counted));
    }
}

/// With the user's decimal sign, but without thousands signs, which would make a text of the number for whoever reads
/// the file.
QString ClassStatisticsList::fileTextOf(const Class& counted, int column) const {
    switch (column) {
        case Percent: return platform::ui::fixedText(percentOf(counted), 2);
        case Area: return platform::ui::fixedText(areaOf(counted), decimalsFor(areaOf(counted)));
        default: return textOf(counted, column).replace('\t', ' ');
    }
}

void ClassStatisticsList::fitNumberColumns() {
    constexpr int margins = 14;
    const Class& largest = *std::ranges::max_element(classes_, {}, &Class::cells);
    for (const int column : {Count, Percent, Area}) {
        const int text = fontMetrics().horizontalAdvance(textOf(largest, column));
        const int heading = fontMetrics().horizontalAdvance(model()->headerData(column, Qt::Horizontal).toString());
        setColumnWidth(column, std::max(text, heading + margins) + margins);
    }
}

void ClassStatisticsList::contextMenuEvent(QContextMenuEvent* event) {
    PopupClutterInfo->popup(event->globalPos());
}

void ClassStatisticsList::Export1Click() {
    std::optional<std::string> path = platform::ui::chooseFileToSave({
        .title = TranslateText("Save As..."),
        .filter = TranslateText("Text Files (*.txt)|*.txt"),
        .defaultExtension = "txt",
        .folder = LastOutputDirectory,
        .name = platform::replaceExtension(gridPath_, "") + "_info.txt",
    });
    if (!path || CheckOutputFileName(*path, {}) != OutputCheck::Usable) return;
    platform::NewFile file(*path);
    const auto writeRow = [&](const std::function<QVariant(int)>& cellOf) {
        QStringList cells;
        for (const int column : {Name, Count, Percent, Area}) cells << cellOf(column).toString();
        file.writeLine(platform::ui::toAnsi(cells.join('\t')));
    };
    writeRow([this](int column) { return model()->headerData(column, Qt::Horizontal); });
    for (int row = 0; row < rowCount(); ++row) {
        writeRow([&](int column) { return model()->index(row, column).data(Qt::EditRole); });
    }
    file.commit();
}

}  // namespace gridman
