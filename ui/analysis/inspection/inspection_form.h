#pragma once

#include <QCheckBox>
#include <QListWidget>
#include <QPushButton>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman LU_DOOR {

/// What the three inspection forms share: the table to update, the grids, and the checks before the run.
class InspectionForm : public ToolForm {
public:
    /// Lists the tables that can be updated. False, after telling the user, when there is none.
    bool listTables();
    /// Shows the form for the Grid Manager's active grids, or in gate mode for `gateGrid` alone.
    void showFor(GridHeader* gateGrid = nullptr);

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< the table to update
    ValueLabel* GridNames = control<ValueLabel>("GridNames");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    using Grids = std::span<GridHeader* const>;

    /// `inspected` are the table's objects that get values. `errorPrefix` is shown in front of whatever `inspect`
    /// throws.
    InspectionForm(const QString& caption, int helpTopic, ObjectKind inspected, const char* errorPrefix);

    /// The list of tables, and below it the tool's own `settings`.
    void layOut(std::vector<platform::ui::LayoutItem> settings);
    void FormShow() override;
    virtual void Button1Click();  ///< OK

    virtual bool takes(const GridHeader& grid) const { return grid.isContinuous(); }
    virtual void inspect(const std::string& table, Grids grids) = 0;

private:
    std::vector<GridHeader*> grids() const;

    ObjectKind inspected_;
    const char* errorPrefix_;
    GridHeader* gateGrid_ = nullptr;
};

/// An inspection form with a box for each statistic that it can write.
class StatisticInspectionForm : public InspectionForm {
protected:
    struct Statistic {
        const char* caption;
        std::uint16_t code;
        const char* suffix;  ///< of the column's name
        bool isDefault;
    };

    /// The ticked statistics, in the order in which they were offered.
    struct Ticked {
        std::vector<std::uint16_t> codes;
        std::vector<QString> suffixes;  ///< translated
    };

    using InspectionForm::InspectionForm;

    /// A card with the boxes in two columns, each named after its suffix. The statistics must outlive the form.
    QGroupBox* offer(const QString& title, std::span<const Statistic> statistics);
    Ticked ticked() const;
    void Button1Click() override;  ///< OK

private:
    std::span<const Statistic> statistics_;
    std::vector<QCheckBox*> boxes_;
};

/// The Grid Manager's command for one of the forms.
template <class Inspection>
void showInspection() {
    Inspection form;
    if (form.listTables()) form.showFor();
}

/// The whole of its "GateMode" entry. Without a table to update the grid is not even opened.
template <class Inspection>
void runInspectionEntry(const char* path, const char* creationErrorPrefix) noexcept {
    runEntry({}, [&] {
        std::optional<Inspection> form;
        if (!runGuarded(creationErrorPrefix, [&] { form.emplace(); }) || !form->listTables()) return;
        if (const GateGrid grid = openGateGrid(path)) form->showFor(grid.get());
    });
}

}  // namespace gridman
