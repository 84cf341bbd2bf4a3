#include "viewer/windows/properties/grids_page.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/message_box.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int gridsTopic = 30040;

void showShare(QSlider& slider, double share) {
    const QSignalBlocker silence(slider);
    slider.setValue(static_cast<int>(std::lround(std::clamp(share, 0.0, 1.0) * slider.maximum())));
}

double shareOf(const QSlider& slider) {
    return static_cast<double>(slider.value()) / slider.maximum();
}

QLayout* between(const QString& low, QSlider* slider, const QString& high) {
    const auto end = [](const QString& text, Qt::Alignment side) {
        QLabel* label = hint(text);
        label->setWordWrap(false);
        label->setMinimumWidth(label->fontMetrics().horizontalAdvance("opaque "));
        label->setAlignment(side | Qt::AlignVCenter);
        return label;
    };
    QLabel* first = end(low, Qt::AlignRight);
    // A caption's letter leads to the first of a row, if that takes the focus.
    first->setFocusPolicy(Qt::ClickFocus);
    first->setFocusProxy(slider);
    return row({first, grow(slider), end(high, Qt::AlignLeft)});
}

bool mayDraw(std::uint64_t polygons) {
    return messageBox(
               {.text =
                    QString("This grid has %1 visible polygons. \nDo you want to continue with render?").arg(polygons),
                .kind = MessageKind::Confirmation,
                .buttons = {MessageButton::Ok, MessageButton::Cancel},
                .cancelButton = MessageButton::Cancel}) == ModalResult::Ok;
}

}  // namespace

CTsGridPropertiesPropertyPage::CTsGridPropertiesPropertyPage(EditedDocument& document)
    : CTsPropertyPageBase(document, gridsTopic) {
    layOut();
    bindControls();
}

void CTsGridPropertiesPropertyPage::showLayer(Layer layer) {
    layer_ = layer;
    LoadValues();
    for (CTsNumEditCtrl* field : GetNumericFields()) field->load(field->value());
}

QSlider* CTsGridPropertiesPropertyPage::slider(const char* name, int last) {
    auto* made = control<QSlider>(name, Qt::Horizontal);
    made->setRange(0, last);
    return made;
}

void CTsGridPropertiesPropertyPage::layOut() {
    auto* clipping = new QGridLayout;
    const auto addAxis = [clipping](int line, const char* name, const char* min, const char* max, ClipFields axis) {
        clipping->addWidget(new QLabel(name), line, 0);
        for (const auto& [column, field] : {std::pair{1, Field(min, axis.min)}, {3, Field(max, axis.max)}}) {
            clipping->addWidget(field.caption, line, column);
            clipping->addWidget(field.control.widget, line, column + 1);
            clipping->setColumnStretch(column + 1, 1);
        }
        clipping->addWidget(axis.reset, line, 5);
    };
    addAxis(0, "X:", "&Min:", "M&ax:", ClipX);
    addAxis(1, "Y:", "Mi&n:", "Ma&x:", ClipY);

    gridGroups_ = {
        group("Grid", fields({{"&Transparency:", between("clear", OpacitySlider, "opaque")},
                              {"&Preview Resolution:", between("coarse", PreviewSlider, "fine")},
                              {UndersideCheck}})),
        group("Base", fields({{ShowBaseCheck}, {ThicknessLabel, Thickness}})),
        group("Z Values", fields({{NormalizedMode}, {TrueScaleMode}, {"Exa&ggeration:", Exaggeration}})),
        group("Clipping", clipping),
    };
    drapeGroup_ =
        group("Drape", fields({{"Transparenc&y:", between("clear", DrapeOpacitySlider, "opaque")}, {HideNullCheck}}));
    setContent(
        column({gridGroups_[0], row({grow(gridGroups_[1]), grow(gridGroups_[2])}), gridGroups_[3], drapeGroup_}));
}

void CTsGridPropertiesPropertyPage::bindControls() {
    for (QCheckBox* check : {UndersideCheck, ShowBaseCheck, HideNullCheck}) onClick(check, [this] { apply(); });
    for (QRadioButton* mode : {NormalizedMode, TrueScaleMode}) onClick(mode, [this] { apply(); });
    for (QSlider* opacity : {OpacitySlider, DrapeOpacitySlider}) {
        connect(opacity, &QSlider::valueChanged, this, [this] { apply(); });
    }
    connect(PreviewSlider, &QSlider::valueChanged, this, [this] { OnPreviewResolution(); });
    connect(PreviewSlider, &QSlider::sliderReleased, this, [this] { OnPreviewResolution(); }, Qt::QueuedConnection);

    const auto reset = [this](ClipFields axis, double min, double max) {
        axis.min->modify(min);
        axis.max->modify(max);
        apply();
    };
    onClick(ClipX.reset, [this, reset] { reset(ClipX, grid()->MinX, grid()->MaxX); });
    onClick(ClipY.reset, [this, reset] { reset(ClipY, grid()->MinY, grid()->MaxY); });
}

void CTsGridPropertiesPropertyPage::UpdateControls() {
    const bool isGrid = grid() && layer_.isGrid();
    for (QGroupBox* card : gridGroups_) card->setEnabled(isGrid);
    ThicknessLabel->setEnabled(isGrid && grid()->ShowBase);
    Thickness->setEnabled(isGrid && grid()->ShowBase);
    drapeGroup_->setEnabled(grid() && grid()->GetDrape(layer_.drape));
    drapeGroup_->setToolTip(drapeGroup_->isEnabled() ? "" : "Select a drape in the grid list first");
}

void CTsGridPropertiesPropertyPage::ApplyChanges() {
    CTsGrid* edited = grid();
    if (!edited) return;
    if (edited->GetDrape(layer_.drape)) {
        edited->Drapes[layer_.drape].HideNullPixels = HideNullCheck->isChecked();
        edited->Drapes[layer_.drape].Alpha = shareOf(*DrapeOpacitySlider);
        return;
    }
    edited->ExaggerationMode = TrueScaleMode->isChecked() ? HeightScale::True : HeightScale::Normalised;
    applyClipWindow(*edited);
    if (Exaggeration->isModified()) edited->HeightExaggeration = Exaggeration->value();
    if (Thickness->isModified()) edited->SkirtHeight = edited->WorldToModelLength(Thickness->value());
    edited->ShowBase = ShowBaseCheck->isChecked();
    edited->DrawUnderside = UndersideCheck->isChecked();
    edited->Alpha = shareOf(*OpacitySlider);
}

/// The clip window counts its rows from the north, `WorldToCell` from the south.
void CTsGridPropertiesPropertyPage::applyClipWindow(CTsGrid& grid) const {
    const Vec3 low = grid.WorldToCell(ClipX.min->value(), ClipY.min->value());
    const Vec3 high = grid.WorldToCell(ClipX.max->value(), ClipY.max->value());
    const auto bound = [](double cells, int count) { return static_cast<int>(std::clamp<double>(cells, 0, count)); };
    if (ClipX.isModified()) grid.clipToColumns(bound(low.x, grid.Columns), bound(high.x, grid.Columns));
    if (ClipY.isModified()) grid.clipToRows(grid.Rows - bound(high.y, grid.Rows), grid.Rows - bound(low.y, grid.Rows));
}

/// Each end of the clip window may go up to one cell from the other.
void CTsGridPropertiesPropertyPage::limitClipFields(const CTsGrid& grid) const {
    const int south = grid.Rows - grid.MaxClipExtentY;
    const int north = grid.Rows - grid.MinClipExtentY;
    const Vec3 least = grid.CellToWorld(grid.MinClipExtentX + 1, south + 1);
    const Vec3 most = grid.CellToWorld(grid.MaxClipExtentX - 1, north - 1);
    ClipX.min->setRange(grid.MinX, most.x);
    ClipX.max->setRange(least.x, grid.MaxX);
    ClipY.min->setRange(grid.MinY, most.y);
    ClipY.max->setRange(least.y, grid.MaxY);
}

void CTsGridPropertiesPropertyPage::LoadValues() {
    UpdateControls();
    const CTsGrid* shown = grid();
    if (!shown) return;
    const Vec3 low = shown->CellToWorld(shown->MinClipExtentX, shown->Rows - shown->MaxClipExtentY);
    const Vec3 high = shown->CellToWorld(shown->MaxClipExtentX, shown->Rows - shown->MinClipExtentY);
    ClipX.min->follow(low.x);
    ClipX.max->follow(high.x);
    ClipY.min->follow(low.y);
    ClipY.max->follow(high.y);
    limitClipFields(*shown);
    (shown->ExaggerationMode == HeightScale::True ? TrueScaleMode : NormalizedMode)->setChecked(true);
    Exaggeration->follow(shown->HeightExaggeration);
    Thickness->follow(shown->ModelToWorldLength(shown->SkirtHeight));
    ShowBaseCheck->setChecked(shown->ShowBase);
    UndersideCheck->setChecked(shown->DrawUnderside);
    showShare(*PreviewSlider, static_cast<double>(shown->PreviewColumns) / shown->Columns);
    showShare(*OpacitySlider, shown->Alpha);

    const CTsDrape* drape = shown->GetDrape(layer_.drape);
    showShare(*DrapeOpacitySlider, drape ? drape->Alpha : 1);
    HideNullCheck->setChecked(!drape || drape->HideNullPixels);
}

/// A resolution that would be slow waits until the slider is let go, and for the user's consent.
void CTsGridPropertiesPropertyPage::OnPreviewResolution() {
    constexpr std::uint64_t mostPolygons = 1000000;
    CTsGrid* edited = grid();
    if (!edited) return;
    const auto share = [this](int count) { return std::max(count * PreviewSlider->value() / 1000, 1); };
    const std::pair wanted{share(edited->Columns), share(edited->Rows)};
    const std::pair before{edited->PreviewColumns, edited->PreviewRows};
    if (wanted == before) return;

    auto counts = std::tie(edited->PreviewColumns, edited->PreviewRows);
    counts = wanted;
    const std::uint64_t polygons = edited->CountPolygons(false);
    counts = before;
    if (polygons > mostPolygons) {
        if (PreviewSlider->isSliderDown()) return;
        if (!mayDraw(polygons)) return LoadValues();
    }
    counts = wanted;
    emit applied();
}

}  // namespace viewer
