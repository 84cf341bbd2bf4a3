#include "ui/interpolation/regions/region_area_wizard.h"

#include <QRegularExpressionValidator>

#include "ui/frame/controls/name_list.h"
#include "ui/frame/forms/column_run.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/session.h"
#include "ui/interpolation/regions/area_column.h"

namespace gridman {
namespace {

constexpr int helpTopic = 380;
constexpr const char* errorPrefix = "Error in Point Density: ";
constexpr int longestTypedName = 31;
constexpr int longestColumnName = 20;

RunOutcome PointDensityRegionPicked(const AreaColumn& column, const PointInput& points, const RegionFile& boundary) {
    return addAreaColumn(column, points, boundary);
}

}  // namespace

RegionAreaPage::RegionAreaPage(TPointDensity& wizard)
    : HullPage(wizard, "TabSheet2", "Region Area: Settings"), wizard_(wizard) {
    Edit1->setMaxLength(longestTypedName);
    Edit1->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9A-Za-z_]*"), Edit1));
    areaUnit_->setTextFormat(Qt::PlainText);
    setContent("Choose where the outer regions end, and name the column that the table gets for their areas.",
               {hullRow("&Width:"), group("New column", fields({{"&Area column name:", Edit1, areaUnit_}}))},
               buttonRow({backButton("Button3", [this] { wizard_.TabSheet1->open(); }), Button2, cancelButton()}));
}

void RegionAreaPage::setDefaults() {
    HullPage::setDefaults();
    areaUnit_->setText(TranslateText("Square ") + data().distanceUnit);
    if (!Edit1->isModified())
        Edit1->setText(freeColumnName(HostTable(wizard_.TabSheet1->tableName()), "PointDensity", longestColumnName));
}

std::optional<std::string> RegionAreaPage::columnName(const std::string& table) {
    QString typed = Edit1->text().trimmed();
    if (!typed.isEmpty() && typed.front().isDigit()) typed.prepend('_');
    const bool isOfUser = Edit1->isModified();
    Edit1->setText(cutToBytes(typed, longestColumnName));
    Edit1->setModified(isOfUser);

    const std::string name = platform::ui::toUtf8(Edit1->text());
    if (name.empty()) {
        form.refuse("Please enter a column name", Edit1);
    } else if (HostTable(table).hasColumn(name)) {
        form.refuse("Column Name already in table. Please pick a different name.", Edit1);
    } else {
        return name;
    }
    return {};
}

void RegionAreaPage::Button2Click() {
    const std::string table = wizard_.TabSheet1->tableName();
    const std::optional<std::string> name = columnName(table);
    if (!name) return;
    const AreaColumn column{table, *name, hull()};
    if (picksBoundary()) {
        return waitForBoundary(PickWaiter::PointDensity,
                               {.points = numberedPointsOf(table), .errorPrefix = errorPrefix},
                               std::bind_front(PointDensityRegionPicked, column));
    }
    // An earlier attempt may have renumbered the rows.
    PointInput points;
    if (!points.read(numberedPointsOf(table)) || addAreaColumn(column, points) != RunOutcome::Done) {
        form.setModalResult(ModalResult::None);
    }
}

TPointDensity::TPointDensity(const QStringList& tables)
    : WizardForm(helpTopic),
      TabSheet1(new RegionTablePage(*this, "TabSheet1", "Region Area: Select Table",
                                    "Each point gets the area that is nearer to it than to any other point.", "Button4",
                                    [this] { Button4Click(); })),
      TabSheet2(new RegionAreaPage(*this)) {
    TabSheet1->offerTables(tables);
}

void TPointDensity::FormShow() {
    PickPending.clear(PickWaiter::PointDensity);
    TabSheet1->open();
}

void TPointDensity::Button4Click() {
    if (!points.read(numberedPointsOf(TabSheet1->tableName()))) return;
    if (points.source().copy) {
        return refuse("A column cannot be added to this kind of table. Please use a copy of it that is a native table.",
                      TabSheet1->ListBox1);
    }
    TabSheet2->begin(points);
}

}  // namespace gridman

LU_EXPORT void callPointDensity() {
    using namespace gridman;
    runEntry(errorPrefix, [] {
        const QStringList tables = tableNames({.kinds = {TableKind::Base, TableKind::Linked},
                                               .needsObjects = true,
                                               .needsWriting = true,
                                               .offersSelection = false});
        if (tables.isEmpty()) return tellNoTables();
        TPointDensity(tables).showModal();
    });
}
