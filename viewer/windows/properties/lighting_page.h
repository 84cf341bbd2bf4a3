/*
 * Offers the controls for lighting, drawing modes, picture size and backdrop. The members' own
 * initializers make them with the page as parent, after the base class has taken the document that
 * `numberField` reads. The base keeps the number fields in order of creation and checks them in
 * that order, so moving a declaration also changes which refused field is reported first.
 */
#pragma once

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>

#include "viewer/windows/properties/property_page.h"

namespace viewer {

/// Light, material, drawing modes, the size of the picture, the scene's two colours and its backdrop.
class CTsSurfaceAndLightingPropertyPage : public CTsPropertyPageBase {
public:
    explicit CTsSurfaceAndLightingPropertyPage(EditedDocument& document);

    void OnSetActive() override;

private:
    using Spin = CTsNumEditCtrl::Spin;

    CTsNumEditCtrl* percentField(const char* name) { return numberField(name, 0, 100, Spin::Stops); }
    void layOut();

    void ApplyChanges() override;
    void LoadValues() override;
    void chooseSceneColour(RgbaColour& colour, const QString& title);
    void OnBackdropImage();

    CTsNumEditCtrl* Specular = percentField("Specular");
    CTsNumEditCtrl* Diffuse = percentField("Diffuse");
    CTsNumEditCtrl* Ambient = percentField("Ambient");
    // A step up from 359 stays at 359 here, since `Spin::Stops` does not go round to 0.
    CTsNumEditCtrl* LightAzimuth = numberField("LightAzimuth", 0, 359, Spin::Stops);
    CTsNumEditCtrl* LightInclination = numberField("LightInclination", -90, 90, Spin::Stops);
    // Qt makes radio buttons under one parent exclude each other unless they are put in groups,
    // and these four start with the same parent.
    QRadioButton* Solid = control<QRadioButton>("Solid", "&Solid");
    QRadioButton* Wireframe = control<QRadioButton>("Wireframe", "Wi&reframe");
    QRadioButton* Smooth = control<QRadioButton>("Smooth", "Sm&ooth");
    QRadioButton* Flat = control<QRadioButton>("Flat", "&Flat");
    CTsNumEditCtrl* BitmapHeight = numberField("BitmapHeight", 1, longestBitmapSide);
    CTsNumEditCtrl* BitmapWidth = numberField("BitmapWidth", 1, longestBitmapSide);
    CTsNumEditCtrl* Shininess = percentField("Shininess");
    CTsNumEditCtrl* Specularity = percentField("Specularity");
    QPushButton* NullColour = control<QPushButton>("NullColour", "Null &Value Colour...");
    QPushButton* BackdropColour = control<QPushButton>("BackdropColour", "Bac&kdrop Colour...");
    QPushButton* BackdropImage = control<QPushButton>("BackdropImage", "&Backdrop Image...");
    QCheckBox* ViewBackdropCheck = control<QCheckBox>("ViewBackdropCheck", "Vie&w Backdrop");
};

}  // namespace viewer
