#pragma once

#include <QPushButton>
#include <QSpinBox>
#include <cstdint>

#include "platform/door.h"
#include "platform/ui/form.h"

namespace colourpicker LU_DOOR {

struct ReliefShading {
    bool isOn = false;
    double azimuth = 0;  ///< of the light, in degrees
    double inclination = 0;
    std::uint8_t brightness = 0;
    std::uint8_t contrast = 0;
};

/// Whole degrees. An angle with decimals, after either sign, is rounded.
class AngleField : public QSpinBox {
public:
    using QSpinBox::QSpinBox;

protected:
    QValidator::State validate(QString& text, int& cursor) const override;
    int valueFromText(const QString& text) const override;
};

/// "Relief Shading Properties": where the light stands, and how strongly the shade shows.
class CHsPropsDlg : public platform::ui::Form {
public:
    explicit CHsPropsDlg(const ReliefShading& shading);

    /// The shading as edited. The fields hold whole degrees, but an angle that was left alone keeps its fraction.
    ReliefShading shading() const;

    AngleField* Azimuth = control<AngleField>("Azimuth");
    AngleField* Inclination = control<AngleField>("Inclination");
    QSpinBox* Contrast = control<QSpinBox>("Contrast");
    QSpinBox* Brightness = control<QSpinBox>("Brightness");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    const ReliefShading given_;
};

}  // namespace colourpicker
