#include "viewer/windows/properties/lighting_page.h"

#include <QPainter>
#include <algorithm>
#include <cmath>

#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/look.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int lightingTopic = 30042;

double percentOf(RgbaColour colour) {
    return std::round((static_cast<double>(colour.red) + colour.green + colour.blue) / 3 * 100);
}

RgbaColour greyOf(const CTsNumEditCtrl& percent) {
    const auto strength = static_cast<float>(percent.value() / 100);
    return {strength, strength, strength, 1};
}

QColor shownColour(RgbaColour colour) {
    return QColor::fromRgbF(colour.red, colour.green, colour.blue);
}

void showSwatch(QPushButton& button, RgbaColour colour) {
    const QRect square(0, 0, button.iconSize().height(), button.iconSize().height());
    QPixmap swatch(button.iconSize() * button.devicePixelRatioF());
    swatch.setDevicePixelRatio(button.devicePixelRatioF());
    swatch.fill(Qt::transparent);
    QPainter painter(&swatch);
    painter.fillRect(square, colours::border);
    painter.fillRect(square.adjusted(1, 1, -1, -1), shownColour(colour));
    painter.end();
    button.setIcon(swatch);
}

/// One side of the picture follows the other while that is typed.
void tie(CTsNumEditCtrl* typed, CTsNumEditCtrl* other, double factor) {
    QObject::connect(typed, &CTsNumEditCtrl::typed, other, [=] {
        if (!typed->isModified()) return;
        other->modify(std::clamp(std::round(typed->value() * factor), other->GetMin(), other->GetMax()));
    });
}

}  // namespace

CTsSurfaceAndLightingPropertyPage::CTsSurfaceAndLightingPropertyPage(EditedDocument& document)
    : CTsPropertyPageBase(document, lightingTopic) {
    for (CTsNumEditCtrl* field : GetNumericFields()) field->setDecimals(0);
    for (QPushButton* button : {NullColour, BackdropColour}) {
        button->setIconSize({19, 14});  // a square, and a gap before the caption
        showSwatch(*button, {});
    }
    layOut();
    tie(BitmapHeight, BitmapWidth, scene_.Properties.BitmapAspect);
    tie(BitmapWidth, BitmapHeight, 1 / scene_.Properties.BitmapAspect);
    for (QRadioButton* mode : {Solid, Wireframe, Smooth, Flat}) onClick(mode, [this] { apply(); });
    onClick(ViewBackdropCheck, [this] { apply(); });
    onClick(NullColour, [this] { chooseSceneColour(scene_.Properties.NoDataColor, "Null-Value Colour"); });
    onClick(BackdropColour, [this] { chooseSceneColour(scene_.Properties.BackgroundColor, "Backdrop Colour"); });
    onClick(BackdropImage, [this] { OnBackdropImage(); });
}

void CTsSurfaceAndLightingPropertyPage::OnSetActive() {
    LoadValues();
}

void CTsSurfaceAndLightingPropertyPage::layOut() {
    const auto unit = [](const QString& name) { return new QLabel(name); };
    const QChar degrees(0xB0);
    QGroupBox* lighting = group("Lighting", fields({{"S&pecular:", Specular, unit("%")},
                                                    {"&Diffuse:", Diffuse, unit("%")},
                                                    {"&Ambient:", Ambient, unit("%")},
                                                    {"A&zimuth:", LightAzimuth, unit(degrees)},
                                                    {"&Inclination:", LightInclination, unit(degrees)}}));
    QGroupBox* size = group(
        "Bitmap Size", fields({{"Hei&ght:", BitmapHeight, unit("pixels")}, {"Wid&th:", BitmapWidth, unit("pixels")}}));
    QLayout* modes = row({group("Modeling", column({Solid, Wireframe})), group("Shading", column({Smooth, Flat}))});
    auto* scene = new QGridLayout;
    scene->addLayout(fields({{"Shi&niness:", Shininess, unit("%")}, {"Spe&cularity:", Specularity, unit("%")}}), 0, 0,
                     2, 1);
    scene->addWidget(NullColour, 0, 1);
    scene->addWidget(BackdropColour, 1, 1);
    scene->addWidget(BackdropImage, 2, 1);
    scene->addWidget(ViewBackdropCheck, 3, 1);
    scene->setHorizontalSpacing(32);
    scene->setColumnStretch(1, 1);
    setContent(column({row({grow(lighting), grow(column({modes, size}))}), group("Scene", scene)}));
}

void CTsSurfaceAndLightingPropertyPage::ApplyChanges() {
    CTsProperties& scene = scene_.Properties;
    scene.BitmapHeight = static_cast<int>(BitmapHeight->value());
    scene.BitmapWidth = static_cast<int>(BitmapWidth->value());
    scene.LightAzimuth = LightAzimuth->value();
    scene.LightInclination = LightInclination->value();
    scene.LightAmbient = greyOf(*Ambient);
    scene.LightSpecular = greyOf(*Specular);
    scene.LightDiffuse = greyOf(*Diffuse);
    scene.MaterialSpecular = greyOf(*Specularity);
    if (Shininess->isModified()) scene.MaterialShininess = Shininess->value() / 100;
    scene.ShadeMode = Flat->isChecked() ? ShadeKind::Flat : ShadeKind::Smooth;
    scene.ModelMode = Wireframe->isChecked() ? ModelKind::Wireframe : ModelKind::Solid;
    scene.BackdropImage = ViewBackdropCheck->isChecked();
}

void CTsSurfaceAndLightingPropertyPage::LoadValues() {
    const CTsProperties& scene = scene_.Properties;
    BitmapHeight->follow(scene.BitmapHeight);
    BitmapWidth->follow(scene.BitmapWidth);
    LightAzimuth->follow(scene.LightAzimuth);
    LightInclination->follow(scene.LightInclination);
    Ambient->follow(percentOf(scene.LightAmbient));
    Specular->follow(percentOf(scene.LightSpecular));
    Diffuse->follow(percentOf(scene.LightDiffuse));
    Specularity->follow(percentOf(scene.MaterialSpecular));
    Shininess->follow(std::round(scene.MaterialShininess * 100));
    (scene.ShadeMode == ShadeKind::Flat ? Flat : Smooth)->setChecked(true);
    (scene.ModelMode == ModelKind::Solid ? Solid : Wireframe)->setChecked(true);
    showSwatch(*NullColour, scene.NoDataColor);
    showSwatch(*BackdropColour, scene.BackgroundColor);

    const bool hasBackdrop = !scene_.BackdropPixels.empty();
    ViewBackdropCheck->setChecked(scene.BackdropImage);
    ViewBackdropCheck->setEnabled(hasBackdrop);
    ViewBackdropCheck->setToolTip(hasBackdrop ? toQt(scene.BackdropImageFileName) : "Load a backdrop image first");
}

void CTsSurfaceAndLightingPropertyPage::chooseSceneColour(RgbaColour& colour, const QString& title) {
    if (!OnKillActive()) return;
    const std::optional<QColor> chosen = chooseColour(shownColour(colour), title);
    if (!chosen) return;
    const auto component = [](int byte) { return static_cast<float>(byte) / 255; };
    colour = {component(chosen->red()), component(chosen->green()), component(chosen->blue()), colour.alpha};
    apply();
}

void CTsSurfaceAndLightingPropertyPage::OnBackdropImage() {
    if (!OnKillActive() || !document_.ChooseBackdrop()) return;
    LoadValues();
    emit applied();
}

}  // namespace viewer
