#include "ui/frame/controls/report_list.h"

#include <QApplication>
#include <QClipboard>
#include <QHeaderView>
#include <QKeyEvent>
#include <algorithm>
#include <numeric>

namespace gridman {

class ReportList::Model : public QAbstractTableModel {
public:
    explicit Model(ReportList& list) : QAbstractTableModel(&list), list_(list) {}

    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : list_.rowCount(); }
    int columnCount(const QModelIndex&) const override { return static_cast<int>(list_.headings_.size()); }

    QVariant data(const QModelIndex& index, int role) const override {
        return list_.cell(list_.order_.at(index.row()), index.column(), role);
    }

    QVariant headerData(int column, Qt::Orientation, int role) const override {
        if (role == Qt::TextAlignmentRole && list_.rowCount() > 0) return list_.cell(0, column, role);
        return role == Qt::DisplayRole ? list_.headings_.value(column) : QVariant();
    }

    using QAbstractTableModel::beginResetModel;
    using QAbstractTableModel::endResetModel;

    /// Runs what changes the order of the rows; selection and focus stay with their records.
    void reorder(const std::function<void()>& change) {
        Q_EMIT layoutAboutToBeChanged();
        const std::vector<int> before = list_.order_;
        change();
        std::vector<int> rowOf(before.size());
        for (int row = 0; row < list_.rowCount(); ++row) rowOf[list_.order_[row]] = row;
        const QModelIndexList kept = persistentIndexList();
        QModelIndexList moved;
        for (const QModelIndex& old : kept) moved << index(rowOf[before[old.row()]], old.column());
        changePersistentIndexList(kept, moved);
        Q_EMIT layoutChanged();
    }

private:
    ReportList& list_;
};

ReportList::ReportList(QWidget* parent) : QTreeView(parent), model_(new Model(*this)) {
    setModel(model_);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(ExtendedSelection);
    setTextElideMode(Qt::ElideMiddle);
    header()->setSectionsClickable(true);
    header()->setSectionsMovable(false);
    connect(header(), &QHeaderView::sectionClicked, this, &ReportList::ColumnClick);
}

void ReportList::setColumns(const QStringList& headings) {
    model_->beginResetModel();
    headings_ = headings;
    model_->endResetModel();
}

void ReportList::setRecordCount(int count) {
    if (count == rowCount()) {
        model_->reorder([this] { sortRows(); });
        return viewport()->update();
    }
    model_->beginResetModel();
    order_.resize(count);
    sortRows();
    model_->endResetModel();
}

QString ReportList::rowText(int row) const {
    QStringList texts;
    for (int column = 0; column < headings_.size(); ++column) {
        texts << cell(order_.at(row), column, Qt::DisplayRole).toString().replace('\t', ' ');
    }
    return texts.join('\t');
}

void ReportList::ColumnClick(int column) {
    const SortDirection before = std::exchange(SortColumn, column) == column ? SortOrder : SortDirection::None;
    if (before == SortDirection::Descending && canEndSorting) return forgetSorting();
    SortOrder = before == SortDirection::Ascending ? SortDirection::Descending : SortDirection::Ascending;
    showSortMark();
    model_->reorder([this] { sortRows(); });
}

void ReportList::forgetSorting() {
    SortOrder = SortDirection::None;
    showSortMark();
}

void ReportList::showSortMark() {
    header()->setSortIndicatorShown(SortOrder != SortDirection::None);
    header()->setSortIndicator(SortColumn,
                               SortOrder == SortDirection::Descending ? Qt::DescendingOrder : Qt::AscendingOrder);
}

void ReportList::sortRows() {
    std::iota(order_.begin(), order_.end(), 0);
    if (SortOrder == SortDirection::None) return;
    std::ranges::stable_sort(order_, [this](int first, int second) {
        if (SortOrder == SortDirection::Descending) std::swap(first, second);
        return isBefore(first, second, SortColumn);
    });
}

void ReportList::keyPressEvent(QKeyEvent* event) {
    if (!event->matches(QKeySequence::Copy)) return QTreeView::keyPressEvent(event);
    std::vector<bool> isSelected(order_.size());
    for (const QItemSelectionRange& range : selectionModel()->selection()) {
        std::fill_n(isSelected.begin() + range.top(), range.height(), true);
    }
    QString lines;
    for (int row = 0; row < rowCount(); ++row) {
        if (isSelected[row]) lines += rowText(row) + '\n';
    }
    if (!lines.isEmpty()) QApplication::clipboard()->setText(lines);
}

}  // namespace gridman
