/*
 * Edits the relief shading in whole numbers without losing the fractions it came with. The
 * constructor rounds the given values into spin boxes, and shading() reads them back, keeping a
 * given angle while its field still shows it rounded.
 */
#include "colourpicker/shading_dialog.h"

#include <algorithm>

#include "platform/ui/layout.h"
#include "platform/ui/number_text.h"

namespace colourpicker {
namespace {

using namespace platform::ui;

constexpr int helpTopic = 5508;

void offer(QSpinBox* field, double value, int most) {
    // Before setValue, which would otherwise cut the value to the spin box's default limit of 99.
    field->setRange(0, most);
    field->setMinimumWidth(80);
    field->setValue(value > 0 ? qRound(std::min<double>(value, most)) : 0);
}

double angleOf(const QSpinBox* field, double given) {
    // 44.6 is shown as 45 and comes back as 44.6, being only 0.4 away; 46 comes back as 46.
    return std::abs(field->value() - given) <= 0.5 ? given : field->value();
}

}  // namespace

QValidator::State AngleField::validate(QString& text, int& cursor) const {
    if (!platform::ui::parseUserNumber(text)) return QSpinBox::validate(text, cursor);
    // A number is judged by its rounded form, in a copy: "45.3" passes as "45" while the text
    // stays as typed.
    QString whole = QString::number(valueFromText(text));
    int end = static_cast<int>(whole.size());
    return QSpinBox::validate(whole, end);
}

int AngleField::valueFromText(const QString& text) const {
    // Clamped first, so that the rounded number fits an int.
    return qRound(std::clamp(platform::ui::parseUserNumber(text).value_or(0), -1e6, 1e6));
}

CHsPropsDlg::CHsPropsDlg(const ReliefShading& shading) : Form("Relief Shading Properties", helpTopic), given_(shading) {
    offer(Azimuth, shading.azimuth, 359);
    offer(Inclination, shading.inclination, 90);
    offer(Contrast, shading.contrast, 255);
    offer(Brightness, shading.brightness, 255);
    Azimuth->setWrapping(true);
    setContent(column({
        fields({{"&Azimuth:", Azimuth, new QLabel("0 to 359 degrees")},
                {"&Inclination:", Inclination, new QLabel("0 to 90 degrees")},
                {"&Contrast:", Contrast, new QLabel("0 to 255")},
                {"&Brightness:", Brightness, new QLabel("0 to 255, neutral at 127")}}),
        buttonRow({OkButton, CancelButton}),
    }));
    bindOk(OkButton);
    bindCancel(CancelButton);
}

ReliefShading CHsPropsDlg::shading() const {
    return {given_.isOn, angleOf(Azimuth, given_.azimuth), angleOf(Inclination, given_.inclination),
            static_cast<std::uint8_t>(Brightness->value()), static_cast<std::uint8_t>(Contrast->value())};
}

}  // namespace colourpicker
