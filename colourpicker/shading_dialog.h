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

/// "Relief Shading Properties": where the light stands, and how strongly the shade shows.
class CHsPropsDlg : public platform::ui::Form {
public:
    explicit CHsPropsDlg(const ReliefShading& shading);

    /// The shading as edited. The fields hold whole degrees, but an angle that was left alone keeps its fraction.
    ReliefShading shading() const;

    QSpinBox* Azimuth = control<QSpinBox>("Azimuth");
    QSpinBox* Inclination = control<QSpinBox>("Inclination");
    QSpinBox* Contrast = control<QSpinBox>("Contrast");
    QSpinBox* Brightness = control<QSpinBox>("Brightness");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    const ReliefShading given_;
};

}  // namespace colourpicker
