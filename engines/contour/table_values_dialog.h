#pragma once

#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <string>
#include <vector>

#include "platform/host_link.h"
#include "platform/ui/form.h"

namespace contour {

/// "Table Values for Classes": the choice of one of the host's tables, its column of class names and that of values.
class CGRCFromTab : public platform::ui::Form {
public:
    /// The names of the host's tables that have a column of texts and one of numbers.
    static std::vector<std::string> suitableTables(const platform::HostLink& host);

    /// There must be at least one table.
    CGRCFromTab(const platform::HostLink& host, const std::vector<std::string>& tables);

    /// The file of the chosen table; empty when the host knows none.
    std::string tablePath() const;
    /// Counted from 1.
    int classColumn() const { return ClassColumn->currentData().toInt(); }
    int valueColumn() const { return ValueColumn->currentData().toInt(); }

private:
    std::string chosenTable() const;
    void listColumns();

    QListWidget* Table = control<QListWidget>("Table");
    QComboBox* ClassColumn = control<QComboBox>("ClassColumn");
    QComboBox* ValueColumn = control<QComboBox>("ValueColumn");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

    platform::HostLink host_;
};

}  // namespace contour
