#include "ui/analysis/objects/region_to_grid_form.h"

#include <algorithm>
#include <cmath>

#include "platform/named_column.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "spatial/region_grid_cells.h"
#include "ui/analysis/objects/source_table.h"
#include "ui/frame/forms/field_limits.h"
#include "ui/frame/forms/input_table.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toAnsi;
using platform::ui::toQt;
using platform::ui::toUtf8;

constexpr int helpTopic = 28000;
constexpr int defaultCellsPerSide = 200;
constexpr std::string_view textType = "1";
constexpr std::string_view textsAndNumbers = "12348";

/// The extent of a table's objects in one direction. Where they have none, it is widened as the engine does it.
double sideFrom(double start, double length) {
    if (length > 0) return length;
    return 2 * (start != 0 ? std::abs(start) / 10 : 1);
}

}  // namespace

TRegiontoGrid::TRegiontoGrid(const QStringList& tables) : ToolForm("Region to Grid", helpTopic) {
    layOut();
    refuseUpTo(DoubleEdit1, 0, "Cell Size must be greater than 0");
    ComboBox1->addItems(tables);
    ComboBox1->setCurrentText(proposedTable(tables, ObjectKind::Regions));
    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ComboBox1Click(); });
    on(ComboBox2, &QComboBox::currentIndexChanged, [this] { ComboBox2Change(); });
    on(Edit1, &QLineEdit::textChanged, [this] { Edit1Change(); });
    on(Edit1, &QLineEdit::textEdited, [this] { isNamedByUser_ = true; });
    bind(Button3, [this] { Button3Click(); });
    bindOk(Button1, [this] { Button1Click(); });
    bindCancel(Button2);
    ComboBox1Click();
}

void TRegiontoGrid::layOut() {
    for (QLineEdit* text : {Edit3, Edit4}) text->setMaxLength(mostBytesOfGridText);
    QGroupBox* regions = group("Regions", fields({{"Source &table:  ", ComboBox1}, {"&Column:  ", ComboBox2}}));
    QLayout* size = row({grow(Panel10), new QLabel("File size:"), grow(Panel11)});
    QGroupBox* grid = group("Grid", fields({
                                        {"Cell &size:", row({DoubleEdit1, Label4, stretch()})},
                                        {"Dimensions:", size},
                                        {"&Data description:", Edit3},
                                        {"&Unit type:", ComboBox3},
                                        {"Custom type &entry: ", Edit4},
                                        {"File &name:  ", Edit1, Button3},
                                    }));
    setContent(column({regions, grid, stretch(), buttonRow({Button1, Button2})}), {520, 0});
}

HostTable TRegiontoGrid::table() const {
    return HostTable(toUtf8(ComboBox1->currentText()));
}

bool TRegiontoGrid::isTextColumn() const {
    const int column = table().columnNumber(toUtf8(ComboBox2->currentText()));
    return table().columnText(column, ColumnInfo::Type) == textType;
}

void TRegiontoGrid::ComboBox1Click() {
    LoadTableExtent();
    LoadColumns();
}

void TRegiontoGrid::LoadTableExtent() {
    const HostTable source = table();
    useCoordSysOf(source);
    const QRectF extent = source.extent();
    const double width = sideFrom(extent.left(), extent.width());
    const double height = sideFrom(extent.top(), extent.height());
    Label4->setText(toQt(coordinateUnitOf(source)));
    cellSize_.spanExtent(width, height);
    const double usual = static_cast<double>(static_cast<float>(std::max(width, height))) / defaultCellsPerSide;
    const double shorterSide = std::min(width, height);
    cellSize_.propose(usual < shorterSide ? usual : shorterSide / 2);
}

void TRegiontoGrid::LoadColumns() {
    FillColumnComboBox(ComboBox1, ComboBox2, textsAndNumbers);
    enableField(ComboBox2, ComboBox2->count() > 0);
    ComboBox2Change();
}

void TRegiontoGrid::ComboBox2Change() {
    const bool hasColumn = ComboBox2->count() > 0;
    if (Edit1->text().trimmed().isEmpty()) isNamedByUser_ = false;
    if (hasColumn && !isNamedByUser_) {
        const QString folder = toQt(platform::folderOf(table().text(TableInfo::Path)));
        const QString name = nameOfResult(ComboBox2->currentText(), ComboBox1->currentText());
        Edit1->setText(freeOutputName(folder + name + ".tab"));
    }
    const bool hasUnit = hasColumn && !isTextColumn();
    enableField(ComboBox3, hasUnit);
    enableField(Edit4, hasUnit && unit_.code() == GridUnitCode::UserDefined);
    cellSize_.bytesPerCell = hasUnit ? bytesPerCell() : 2;
    cellSize_.showEstimate();
    Edit1Change();
}

int TRegiontoGrid::bytesPerCell() const {
    auto* cellBytes =
        platform::findModule("vkSpatial.dll").proc<decltype(spatial::luRegionGridCellBytes)>("luRegionGridCellBytes");
    const int column = platform::columnNamed(toUtf8(ComboBox2->currentText()));
    return cellBytes ? cellBytes(table().text(TableInfo::Path).c_str(), column) : 2;
}

void TRegiontoGrid::Edit1Change() {
    Button1->setEnabled(ComboBox2->count() > 0 && !Edit1->text().trimmed().isEmpty());
}

void TRegiontoGrid::Button3Click() {
    completeName(Edit1);
    const QString before = Edit1->text();
    ChooseOutputTableName(Edit1);
    if (Edit1->text() != before) isNamedByUser_ = true;
}

void TRegiontoGrid::Button1Click() {
    const std::optional<InputTable> input = prepareWholeTable(table().token());
    if (!input) return setModalResult(ModalResult::None);
    const std::optional<std::string> output = outputName(Edit1);
    if (!output) return;

    const std::string description = toAnsi(cutToBytes(Edit3->text(), mostBytesOfGridText));
    const std::string unitName = toAnsi(unit_.name());
    const gridfile::GridType type = isTextColumn() ? gridfile::GridType::Classified : gridfile::GridType::Continuous;
    const spatial::RegionToGridParams parameters{
        .tablePath = input->path.c_str(),
        .column = input->columnNamed(table(), toUtf8(ComboBox2->currentText())),
        .outputPath = output->c_str(),
        .cellSize = DoubleEdit1->Value(),
        .description = description.c_str(),
        .gridType = static_cast<std::int32_t>(type),
        .unitCode = static_cast<std::int32_t>(unit_.code()),
        .unitName = unitName.c_str(),
        .progress = luUpdateProgress,
    };
    finishRun(runEngine("Creating Grid from Regions", [&] { return EngineBindings.luRegionToGridVarA(parameters); }),
              *output);
}

}  // namespace gridman

LU_EXPORT void callRegiontoGrid() {
    using namespace gridman;
    runEntry("Error in Region to Grid: ", [] {
        const QStringList tables = sourceTables({TableKind::Base}, "Open a table of regions first.");
        if (!tables.isEmpty()) TRegiontoGrid(tables).showModal();
    });
}
