#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>

#include "viewer/windows/properties/property_page.h"

namespace viewer {

/// The settings of the grid or drape that is selected in the sheet's list.
class CTsGridPropertiesPropertyPage : public CTsPropertyPageBase {
public:
    explicit CTsGridPropertiesPropertyPage(EditedDocument& document);

    /// Shows a layer's settings. What was typed for the layer before is dropped.
    void showLayer(Layer layer);
    void OnSetActive() override { showLayer(layer_); }

private:
    /// The ends of the clip window along one axis, in world units.
    struct ClipFields {
        CTsNumEditCtrl* min;
        CTsNumEditCtrl* max;
        QPushButton* reset;

        bool isModified() const { return min->isModified() || max->isModified(); }
    };

    QSlider* slider(const char* name, int last);
    void layOut();
    void bindControls();
    CTsGrid* grid() const { return scene_.GetGrid(layer_.grid); }

    void UpdateControls();
    void ApplyChanges() override;
    void applyClipWindow(CTsGrid& grid) const;
    void limitClipFields(const CTsGrid& grid) const;
    void LoadValues() override;
    void OnPreviewResolution();

    QSlider* OpacitySlider = slider("OpacitySlider", 100);
    QCheckBox* UndersideCheck = control<QCheckBox>("UndersideCheck", "&Draw Underside");
    QSlider* PreviewSlider = slider("PreviewSlider", 1000);
    QCheckBox* ShowBaseCheck = control<QCheckBox>("ShowBaseCheck", "Show &Base");
    QLabel* ThicknessLabel = control<QLabel>("ThicknessLabel", "Thic&kness:");
    CTsNumEditCtrl* Thickness = numberField("Thickness", 0, CTsNumEditCtrl::largest);
    CTsNumEditCtrl* Exaggeration = numberField("Exaggeration", 0, 500, CTsNumEditCtrl::Spin::Stops);
    QRadioButton* NormalizedMode = control<QRadioButton>("NormalizedMode", "Normali&zed Mode");
    QRadioButton* TrueScaleMode = control<QRadioButton>("TrueScaleMode", "True S&cale Mode");
    ClipFields ClipX{placeField("XMin", 0, 0), placeField("XMax", 0, 0), control<QPushButton>("ResetX", "&Reset")};
    ClipFields ClipY{placeField("YMin", 0, 0), placeField("YMax", 0, 0), control<QPushButton>("ResetY", "Re&set")};
    QSlider* DrapeOpacitySlider = slider("DrapeOpacitySlider", 100);
    QCheckBox* HideNullCheck = control<QCheckBox>("HideNullCheck", "Hide &When Over Null Value");
    std::vector<QGroupBox*> gridGroups_;
    QGroupBox* drapeGroup_ = nullptr;

    Layer layer_;
};

}  // namespace viewer
