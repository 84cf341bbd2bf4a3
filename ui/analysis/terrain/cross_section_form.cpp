/*
 * Samples grids along a line and shows the profiles as a graph, with a table of distances, in a
 * modeless window. The entries differ in where the line and the grids come from, and meet in
 * BuildSections, which samples first and opens the window only if there is a profile to show.
 * `fill` hands the data to the graph before the table and the plot are made, because FillDataTable
 * reads it from there. Pane sizes and visibility are written to the registry on hiding and read
 * back on showing.
 */
#include "ui/analysis/terrain/cross_section_form.h"

#include <QAbstractButton>
#include <QHeaderView>
#include <QScrollBar>
#include <algorithm>

#include "platform/registry.h"
#include "platform/ui/number_text.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/window_slot.h"

namespace gridman {
namespace {

using platform::RegKey;
using platform::ui::fixedText;

constexpr int helpTopic = 3619;
constexpr const char* errorPrefix = "Error in Cross Section: ";

WindowSlot<TCrossSection> crossSection(WindowRole::GridTool);

std::vector<GridHeader*> gridsToSection() {
    return preferences().gridInfoShowsAllGrids ? openGrids().all() : openGrids().active();
}

constexpr const char* wayWithoutObject =
    "Or choose Cross Section in the toolbar and draw the line on the map, which needs no object.";

/// The expression for the selected line; nothing after a message.
std::optional<std::string> selectedLine() {
    if (selectedRowCount() != 1) {
        notice("Please select a line or polyline object", TranslateText(wayWithoutObject));
        return {};
    }
    // An empty table name and an object of another kind both fall through to the message below.
    if (const std::string table = selectedTable(); !table.empty()) {
        const HostObject object = HostObject::ofFirstRow(table);
        const std::string kind = object.kind();
        if (kind == "Polyline" || kind == "Line") return object.expression();
    }
    notice("Please select a Polyline object", TranslateText(wayWithoutObject));
    return {};
}

}  // namespace

TCrossSection::TCrossSection()
    : ProfileWindow("Cross Section", helpTopic, "Cross Section", {"CST", "CSL", "CSW", "CSH"}) {
    AdvStringGrid1->setEditTriggers(QAbstractItemView::NoEditTriggers);
    AdvStringGrid1->setSelectionBehavior(QAbstractItemView::SelectRows);
    VkGraph1->AttachGraphData(AdvStringGrid1);
    layOut();
}

void TCrossSection::layOut() {
    // The titles of rows and columns are headers, so that they stay while the table scrolls.
    constexpr int titleWidth = 200;
    AdvStringGrid1->verticalHeader()->show();
    AdvStringGrid1->verticalHeader()->setMinimumWidth(titleWidth);
    AdvStringGrid1->verticalHeader()->setHighlightSections(false);
    // Qt offers no accessor for the corner button of a table view, so it is looked up by type. It
    // shows no text of its own, hence the label in a layout.
    if (auto* corner = AdvStringGrid1->findChild<QAbstractButton*>()) {
        corner->setLayout(row({new QLabel("Sample No.")}));
        corner->layout()->setContentsMargins(4, 0, 0, 0);
    }
    Splitter2->addWidget(Splitter1);
    Splitter2->addWidget(AdvStringGrid1);
    setContent(column({grow(Splitter2)}), {375, 275});
}

void TCrossSection::BuildSections(const std::string& object, std::span<GridHeader* const> grids) {
    CrossSection section = SectionLine(object).sample(grids);
    // An empty result also releases the window slot, so that an earlier section is not left
    // standing for the new line.
    if (section.data.profiles.empty()) return crossSection.release();
    TCrossSection& window = crossSection.open();
    window.fill(std::move(section));
    window.showModeless();
}

void TCrossSection::fill(CrossSection section) {
    VkGraph1->crossSection = std::move(section.data);
    VkGraph1->names = std::move(section.names);
    FillDataTable();
    plot(GraphMode::CrossSection);
}

void TCrossSection::FillDataTable() {
    constexpr int trueDistanceDecimals = 2;
    const CrossSectionGraphData& data = VkGraph1->crossSection;
    AdvStringGrid1->setRowCount(0);
    // The first profile sets the number of columns. `at(0)` throws without profiles, a case that
    // BuildSections has already turned away.
    AdvStringGrid1->setColumnCount(static_cast<int>(data.profiles.at(0).samples.size()));

    QStringList cells;
    for (int sample = 0; sample < AdvStringGrid1->columnCount(); ++sample) {
        // Samples lie at equal steps from the start of the line: a spacing of 25 gives 0, 25, 50
        // and so on.
        cells << fixedText(sample * data.sampleSpacing, DecimalPlaces);
    }
    addRow(TranslateText("Horizontal Distance"), data.xLabel, cells);
    for (int index = 0; index < std::ssize(data.profiles); ++index) {
        const CrossSectionProfile& profile = data.profiles[index];
        // A distance along the surface combines heights with horizontal lengths, so both units
        // must be distances. Other profiles get no row here, and since names are looked up by
        // profile index, the remaining rows keep their right names.
        if (!gridfile::isDistanceUnit(profile.zUnit) || !gridfile::isDistanceUnit(profile.coordinateUnit)) continue;
        // In the unit of the first row, so that the two can be compared.
        const double factor = gridfile::metresPerUnit(profile.coordinateUnit).value() /
                              gridfile::metresPerUnit(preferences().crossSectionUnit).value();
        // A factor below 1 shrinks the numbers, so more decimals may be needed. From metres to
        // kilometres the factor is 0.001, and 2500 becomes 2.5, shown with DecimalPlaces but at
        // least 2 decimals. From kilometres to metres it is 1000, and 2.5 becomes "2500.00".
        const int decimals = factor < 1 ? std::max(DecimalPlaces, trueDistanceDecimals) : trueDistanceDecimals;
        cells.clear();
        for (const CrossSectionSample& sample : profile.samples) {
            cells << fixedText(sample.surfaceDistance * factor, decimals);
        }
        addRow(TranslateText("True Distance") + '(' + VkGraph1->names.value(index) + ')', data.xLabel, cells);
    }
}

// Appends one row. `cells` must not be empty, because its last entry sets the width. Cells beyond
// the column count are dropped, and a shorter list leaves the rest of the row blank.
void TCrossSection::addRow(const QString& title, const QString& unit, const QStringList& cells) {
    constexpr int cellMargin = 14;
    const int added = AdvStringGrid1->rowCount();
    AdvStringGrid1->insertRow(added);
    AdvStringGrid1->setVerticalHeaderItem(added, new QTableWidgetItem(title));
    AdvStringGrid1->verticalHeaderItem(added)->setToolTip(unit);
    for (int sample = 0; sample < std::min<int>(cells.size(), AdvStringGrid1->columnCount()); ++sample) {
        auto* cell = new QTableWidgetItem(cells[sample]);
        cell->setTextAlignment(Qt::AlignRight | Qt::AlignVCenter);
        AdvStringGrid1->setItem(added, sample, cell);
    }
    // Distances grow along the line, so the last is the widest.
    QHeaderView* header = AdvStringGrid1->horizontalHeader();
    const int needed = AdvStringGrid1->fontMetrics().horizontalAdvance(cells.last()) + cellMargin;
    // The first row sets the width afresh, so refilling the table can narrow its columns; later
    // rows can only widen them. Needs of 60, 75 and 50 in turn end at 75.
    header->setDefaultSectionSize(added == 0 ? needed : std::max(needed, header->defaultSectionSize()));
}

/// For the names whole, within reason.
int TCrossSection::fittingLegendWidth() const {
    constexpr int narrowest = 97;
    constexpr int widest = 220;
    constexpr int margin = 8;
    // A hint of 150 gives 158, while 60 is raised to 97 and 300 is cut to 220.
    return std::clamp(ListBox1->sizeHintForColumn(0) + margin, narrowest, widest);
}

/// For two rows.
int TCrossSection::fittingTableHeight() const {
    // The frame is counted twice, for top and bottom, and the scroll bar is included so that it
    // does not cover the second row.
    return AdvStringGrid1->horizontalHeader()->sizeHint().height() +
           2 * (AdvStringGrid1->verticalHeader()->defaultSectionSize() + AdvStringGrid1->frameWidth()) +
           AdvStringGrid1->horizontalScrollBar()->sizeHint().height();
}

void TCrossSection::FormShow() {
    const std::optional<RegKey> key = RegKey::open(platform::RegRoot::User, platform::lumatraKey);
    const auto stored = [&key](const char* name, int otherwise) {
        // A missing key, a missing value and a negative number all lead to the caller's default. A
        // stored 0 is kept, as the two visibility switches need it.
        const int number = key ? key->number(name).value_or(-1) : -1;
        return number < 0 ? otherwise : number;
    };
    // Carries out the pending layout first, so that the splitters have their sizes before these
    // are divided.
    layout()->activate();
    sizeSecondPane(Splitter2, stored("CSDH", fittingTableHeight()));
    sizeSecondPane(Splitter1, stored("CSLW", fittingLegendWidth()));
    VkGraph1->ShowGraphData(stored("CSSD", 1) != 0);
    VkGraph1->ShowLegend(stored("CSSL", 1) != 0);
}

void TCrossSection::FormHide() {
    // Releases the slot only if it still holds this window, so that hiding an older one does not
    // drop its successor.
    if (crossSection.get() == this) crossSection.release();
    ProfileWindow::FormHide();
    RegKey key = RegKey::create(platform::RegRoot::User, platform::lumatraKey);
    // `isHidden` tells whether the pane itself was hidden. `isVisible` would not do, since it is
    // also false for a pane whose window is hidden.
    key.setNumber("CSSL", !ListBox1->isHidden());
    key.setNumber("CSSD", !AdvStringGrid1->isHidden());
    // What is hidden keeps the size that it was last seen with.
    if (!ListBox1->isHidden()) key.setNumber("CSLW", ListBox1->width());
    if (!AdvStringGrid1->isHidden()) key.setNumber("CSDH", AdvStringGrid1->height());
    key.close();
}

void CrossSectionFromSelection() {
    runGuarded(errorPrefix, [] {
        // Without a usable line the user gets the message and a section that is already open
        // stays, unlike in callCrossSectionGateMode.
        if (const auto line = selectedLine()) TCrossSection::BuildSections(*line, gridsToSection());
    });
}

LU_EXPORT void callCrossSection() {
    // The line is passed on as an expression, so no object has to be selected and selectedLine is
    // not asked.
    runEntry(errorPrefix, [] { TCrossSection::BuildSections("commandInfo(1) ", gridsToSection()); });
}

LU_EXPORT void callCrossSectionGateMode(const char* path) {
    runEntry(errorPrefix, [path] {
        const GateGrid grid = openGateGrid(path);
        // The selection is examined only if the grid has opened, so a failed grid brings no
        // message about the line as well. Either failure releases the slot below.
        const std::optional<std::string> line = grid ? selectedLine() : std::nullopt;
        line ? TCrossSection::BuildSections(*line, std::vector{grid.get()}) : crossSection.release();
    });
}

}  // namespace gridman
