#include "ui/analysis/reclass/range_form.h"

#include <cmath>

#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/analysis/contour/intervals_form.h"
#include "ui/analysis/reclass/range_profile.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using gridfile::GridType;
using platform::ui::toQt;

constexpr int helpTopic = 3992;
constexpr int firstClassCount = 10;

platform::ui::FileDialog profileDialog(const QString& title, const std::string& name = {}) {
    return {.title = TranslateText(title),
            .filter = TranslateText("Reclass Profiles (*.pfr)|*.pfr"),
            .defaultExtension = "pfr",
            .folder = LastOutputDirectory,
            .name = name};
}

/// The end of the last class for the engine. A class excludes its upper bound, so one that ends at the grid's maximum
/// is lengthened by a step of the grid's coding to keep the summit.
double closingBound(double bound, const gridfile::GridSurfaceInfo& surface) {
    constexpr double nearShare = 1e-6;
    constexpr int steps = 65534;
    const double span = surface.zmax - surface.zmin;
    const bool isMaximum = std::abs(bound - surface.zmax) <= nearShare * span;
    return isMaximum && span > 0 ? surface.zmax + span / steps : bound;
}

RunOutcome runReclass(const GridHeader& grid, const ClassRanges& ranges, const std::string& table) {
    std::vector<std::string> names(ranges.count());
    std::vector<contour::ReclassRange> records;
    for (int row = 0; row < ranges.count(); ++row) {
        const RangeClass& made = ranges.at(row);
        names[row] = platform::ui::toAnsi(made.name.isEmpty() ? numberedClassName(row + 1) : made.name);
        records.push_back({ranges.bounds().lower(row), made.value, names[row].c_str(), ranges.colour(row), 0});
    }
    records.push_back({closingBound(ranges.bounds().upper(ranges.count() - 1), *grid.surface), -1, nullptr, 0, 0});
    return runEngine<decltype(contour::luReclass)>(
        "luContour.dll", "luReclass", "Creating new grid", [&](auto* luReclass) {
            return luReclass(&grid, table.c_str(), static_cast<int>(ranges.output),
                             static_cast<unsigned>(records.size()), records.data(), luUpdateProgress);
        });
}

}  // namespace

Treclass2::Treclass2(GridHeader* gateGrid) : Treclass2(gateGrid, {}) {}

Treclass2::Treclass2(std::string profilePath) : Treclass2(nullptr, std::move(profilePath)) {}

Treclass2::Treclass2(GridHeader* gateGrid, std::string profilePath)
    : ToolForm("Numeric Grid Reclassification Tool", helpTopic),
      source_(ComboBox1, Panel4, GridKinds::Continuous, gateGrid),
      profilePath_(std::move(profilePath)) {
    layOut();
    source_.requireFor({Button5});
    vaSpread1->onEdited = [this](const QString& refusal) { showAdvice(refusal); };
    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ComboBox1Change(); });
    bind(NTIBitBtn1, [this] { setOutput(GridType::Continuous); });
    bind(NTIBitBtn2, [this] { setOutput(GridType::Classified); });
    bind(Button1, [this] { Button1Click(); });
    bind(Button2, [this] { Button2Click(); });
    bind(Button7, [this] { Button7Click(); });
    bind(Button3, [this] { Button3Click(); });
    bind(Button4, [this] { Button4Click(); });
    bindBrowse(Button8, Edit7);
    if (!isProfileMode()) bindOk(Button5, [this] { Button5Click(); });
    bindCancel(Button6);
}

void Treclass2::layOut() {
    constexpr int threeRowsHigh = 110;
    constexpr QSize forTenRows(568, 543);
    vaSpread1->setMinimumSize(540, threeRowsHigh);
    // The advice takes two lines, a refusal in its place one: the rows must not move under the mouse that ends an edit.
    AdviceLabel->setMinimumHeight(2 * AdviceLabel->fontMetrics().lineSpacing());
    AdviceLabel->setAlignment(Qt::AlignTop);
    QWidget* source = panel(fields({{"&Grid:", row({grow(source_.field()), NTIBitBtn1, NTIBitBtn2})}}));
    QWidget* output = panel(fields({{"&File name:", Edit7, Button8}}));
    setContent(column({
                   source,
                   grow(captioned("&Ranges:", vaSpread1)),
                   row({Button1, Button2, stretch(), Button7}),
                   AdviceLabel,
                   output,
                   buttonRow({Button5, Button6}, {Button3, Button4}),
               }),
               isProfileMode() ? QSize() : forTenRows);
    for (QWidget* ofGrid : std::initializer_list<QWidget*>{source, output, Button5})
        ofGrid->setVisible(!isProfileMode());
}

void Treclass2::FormShow() {
    if (isProfileMode()) {
        setWindowTitle(TranslateText("Numeric Grid Reclassification Tool: ") +
                       toQt(platform::fileNameOf(profilePath_)));
        if (loadProfile(profilePath_)) return;
        notice("Error Loading Profile");
        return setModalResult(ModalResult::Cancel);
    }
    if (grid()) {
        const double zmin = grid()->surface->zmin;
        const double zmax = grid()->surface->zmax;
        ranges_.generate(LevelSpacing::byCount(zmin, zmin < zmax ? zmax : zmin + 1, firstClassCount), colours());
    }
    ComboBox1Change();
    showRanges();
    source_.isGateMode() ? vaSpread1->setFocus() : ComboBox1->setFocus();
}

void Treclass2::ComboBox1Change() {
    Edit7->setText(source_.proposedName("_reclass.tab"));
    showAdvice({});
}

ColourStops Treclass2::colours() const {
    if (!grid()) return profileColours_;
    const std::span<const gridfile::ColourInflection> stops = grid()->surface->stops();
    return {{stops.begin(), stops.end()}};
}

void Treclass2::setOutput(GridType output) {
    ranges_.output = output;
    showRanges();
}

void Treclass2::showRanges() {
    NTIBitBtn1->setDown(!ranges_.isClassified());
    NTIBitBtn2->setDown(ranges_.isClassified());
    Button2->setEnabled(ranges_.count() > 1);
    vaSpread1->showRanges();
    showAdvice({});
}

void Treclass2::showAdvice(const QString& refusal) {
    QString advice = TranslateText("Double-click a colour to change it.");
    if (grid()) {
        const double zmin = grid()->surface->zmin;
        const double zmax = grid()->surface->zmax;
        advice = TranslateText("The grid's values run from %1 to %2; those outside all ranges become null.")
                     .arg(limitText(zmin, zmax), limitText(zmax, zmin)) +
                 ' ' + advice;
    }
    AdviceLabel->setText(refusal.isEmpty() ? advice : refusal);
    QFont font = AdviceLabel->font();
    font.setBold(!refusal.isEmpty());
    AdviceLabel->setFont(font);
}

void Treclass2::Button1Click() {
    if (ranges_.count() >= mostLevels) return notice(tooManyLevels);
    ranges_.insert(vaSpread1->activeRow() - 1, colours());
    showRanges();
}

void Treclass2::Button2Click() {
    ranges_.remove(vaSpread1->activeRow() - 1);
    showRanges();
}

void Treclass2::Button7Click() {
    const LevelList& bounds = ranges_.bounds();
    TIntervals intervals({.minimum = bounds.lower(0),
                          .maximum = bounds.upper(bounds.count() - 1),
                          .interval = bounds.upper(0) - bounds.lower(0),
                          .count = bounds.count(),
                          .tooMany = isProfileMode() ? tooManyLevels : "Cannot have more than 2048 levels"},
                         grid() ? grid()->surface : nullptr);
    if (intervals.showModal() != ModalResult::Ok) return;
    ranges_.generate(intervals.spacing(), colours());
    showRanges();
}

void Treclass2::Button3Click() {
    const std::optional<std::string> path = platform::ui::chooseFileToOpen(profileDialog("Open Reclass Profile"));
    if (!path) return;
    rememberDirectoryOf(*path);
    if (!loadProfile(*path)) notice("Error loading profile");
}

bool Treclass2::loadProfile(const std::string& path) {
    std::optional<ClassRanges> loaded;
    if (!platform::ui::runReported([&] { loaded = NumericReclassProfileFile::read(path); })) return false;
    if (!loaded) {
        notice("Invalid Profile");
        return false;
    }
    ranges_ = std::move(*loaded);
    profileColours_ = ranges_.colourStops();
    showRanges();
    return true;
}

void Treclass2::Button4Click() {
    const std::string namesake = grid() ? grid()->gridPath : profilePath_;
    platform::ui::FileDialog dialog =
        profileDialog("Save Profile As", platform::replaceExtension(platform::fileNameOf(namesake), ".pfr"));
    if (isProfileMode()) dialog.folder = platform::folderOf(profilePath_);
    std::optional<std::string> path = platform::ui::chooseFileToSave(dialog);
    if (path && CheckOutputFileName(*path, "pfr") == OutputCheck::Usable)
        NumericReclassProfileFile::write(*path, ranges_);
}

void Treclass2::Button5Click() {
    const std::optional<std::string> table = outputName(Edit7);
    if (table && grid()) finishRun(runReclass(*grid(), ranges_, *table), *table);
}

}  // namespace gridman

LU_EXPORT void callReclassGateMode(const char* path) {
    using namespace gridman;
    runGateEntry(path, [](GridHeader& grid) {
        if (!grid.isContinuous()) return notice("Please select a numeric grid (.grd) in the Grid Manager.");
        std::optional<Treclass2> form;
        runGuarded("Error in Resize create", [&] { form.emplace(&grid); });
        if (form) form->showModal();
    });
}

/// Edits the profile of ranges that `path` names.
LU_EXPORT void callReclassDialogMode1(const char* path) {
    using namespace gridman;
    runEntry({}, [&] {
        if (!path || !platform::fileExists(platform::resolvePath(path))) return notice("No Profile Selected");
        Treclass2(platform::absolutePath(platform::resolvePath(path))).showModal();
    });
}
