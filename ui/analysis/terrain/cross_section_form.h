#pragma once

#include "platform/door.h"
#include "ui/analysis/terrain/profile_window.h"
#include "ui/analysis/terrain/section_line.h"
#include "ui/frame/controls/string_grid.h"

namespace gridman LU_DOOR {

/// Draws the profiles of grids along one line, above a table of the distances of their samples.
class TCrossSection : public ProfileWindow {
public:
    TCrossSection();

    /// Samples the grids along a line of the host (see `SectionLine`) and shows the result in the one such window.
    /// When no grid has a value there, an earlier result goes and none comes.
    static void BuildSections(const std::string& object, std::span<GridHeader* const> grids);

    void fill(CrossSection section);
    void FillDataTable();

    TAdvStringGrid* AdvStringGrid1 = control<TAdvStringGrid>("AdvStringGrid1");  ///< a column for each sample
    QSplitter* Splitter2 = control<QSplitter>("Splitter2", Qt::Vertical);        ///< above the table

protected:
    void FormShow() override;
    void FormHide() override;

private:
    void layOut();
    void addRow(const QString& title, const QString& unit, const QStringList& cells);
    int fittingLegendWidth() const;
    int fittingTableHeight() const;
};

/// The Grid Manager's command: the cross section along the one line or polyline that is selected in the host.
void CrossSectionFromSelection();

}  // namespace gridman
