#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <array>

#include "viewer/windows/properties/property_page.h"

namespace viewer {

/// A slider that stands for the value of a field: `origin` at position 0, and `step` more for each position.
class CAugSliderCtrl : public QSlider {
public:
    CAugSliderCtrl(int first, int last, double origin, double step, QWidget* parent);

    double scaledValue() const { return origin_ + value() * step_; }
    /// Goes to the position of a value, without a signal.
    void follow(double scaled);

protected:
    void focusOutEvent(QFocusEvent* event) override;

private:
    double origin_;
    double step_;
};

/// Places the camera: by both its points, or by one of them and the direction of the other. The scene must have a grid.
class CTsViewingPropertyPage : public CTsPropertyPageBase {
public:
    explicit CTsViewingPropertyPage(EditedDocument& document);

    void OnSetActive() override;

private:
    using Spin = CTsNumEditCtrl::Spin;

    struct SlidingField {
        CTsNumEditCtrl* field;
        CAugSliderCtrl* slider;
    };
    using PointFields = std::array<SlidingField, 3>;

    SlidingField slidingField(const QByteArray& name, double minimum, int first, int last, double origin, double step);
    /// The fields of a point; the sliders of x and y reach over so many times the master grid's sides.
    PointFields pointFields(const QByteArray& name, double sides);
    void layOut();

    void UpdateControls();
    void ApplyChanges() override;
    void LoadValues() override;
    void chooseMode(ViewingKind mode);
    void OnCenter();

    /// The choice of mode, in the order of `ViewingKind`.
    std::array<QRadioButton*, 3> ViewModeChoice{control<QRadioButton>("FromAndTo", "From &and To"),
                                                control<QRadioButton>("FromYourLocation", "&From Your Location"),
                                                control<QRadioButton>("ToYourLocation", "&To Your Location")};
    CTsNumEditCtrl* CameraAngle = numberField("CameraAngle", narrowestFieldAngle, widestFieldAngle, Spin::Stops);
    QPushButton* CenterButton = control<QPushButton>("CenterButton", "&Center");
    CTsNumEditCtrl* Azimuth = numberField("Azimuth", 0, 360, Spin::GoesRound);
    CTsNumEditCtrl* Inclination = numberField("Inclination", -90, 90, Spin::Stops);
    QLabel* DistanceLabel = control<QLabel>("DistanceLabel", "&Distance:");
    SlidingField Distance{};
    PointFields From = pointFields("From", 16);
    PointFields To = pointFields("To", 8);
    QGroupBox* AngleGroup = nullptr;
    QGroupBox* FromGroup = nullptr;
    QGroupBox* ToGroup = nullptr;
};

}  // namespace viewer
