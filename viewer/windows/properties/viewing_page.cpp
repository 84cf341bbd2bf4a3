/*
 * Edits the camera in scene_.Properties through number fields, some of them paired with a slider.
 * A slider move changes its field and is applied at once; ApplyChanges() copies the fields into
 * the scene, and LoadValues() brings the scene's values back. Choosing a mode and centring change
 * the scene directly, so both apply pending edits first and end in OnSetActive(), which loads the
 * controls anew.
 */
#include "viewer/windows/properties/viewing_page.h"

#include <algorithm>
#include <cmath>

#include "viewer/scene/camera.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int viewingTopic = 30041;
constexpr double halfCircle = 180;

}  // namespace

CAugSliderCtrl::CAugSliderCtrl(int first, int last, double origin, double step, QWidget* parent)
    : QSlider(Qt::Horizontal, parent), origin_(origin), step_(step) {
    // A page is a hundredth of the range in whole positions: 9998 / 100 gives 99 for the distance,
    // 998 / 100 gives 9 for a coordinate.
    constexpr int pagesInRange = 100;
    setRange(first, last);
    setPageStep((last - first) / pagesInRange);
}

void CAugSliderCtrl::follow(double scaled) {
    // A value that came from a position must not fall back to the one before through rounding.
    const double position = (scaled - origin_) / step_;
    // The nudge points away from zero, so 2.9999999 becomes 3 and -2.9999999 becomes -3, while 2.5
    // still becomes 2.
    const double whole = std::trunc(position + std::copysign(1e-3, position));
    // The slot in slidingField() would otherwise write the truncated position back over the exact
    // value in the field.
    const QSignalBlocker silence(this);
    // Clamped before the cast, because a double beyond the range of int cannot be converted. A
    // step of 0 can make the position NaN, and fmax() then picks the minimum.
    setValue(static_cast<int>(std::fmin(std::fmax(whole, minimum()), maximum())));
}

void CAugSliderCtrl::focusOutEvent(QFocusEvent* event) {
    QSlider::focusOutEvent(event);
    setSliderDown(false);
}

CTsViewingPropertyPage::CTsViewingPropertyPage(EditedDocument& document) : CTsPropertyPageBase(document, viewingTopic) {
    const CTsGrid& master = *scene_.master();
    // On a grid 1000 wide a position is worth 0.8, so the slider runs from 0.8 to 7999.2. It must
    // exist before layOut() places it.
    Distance = slidingField("Distance", 0, 1, 9999, 0, 8 * (master.MaxX - master.MinX) / 10000);
    layOut();
    for (int mode = 0; mode < std::ssize(ViewModeChoice); ++mode) {
        onClick(ViewModeChoice[mode], [this, mode] { chooseMode(static_cast<ViewingKind>(mode)); });
    }
    onClick(CenterButton, [this] { OnCenter(); });
    CenterButton->setToolTip("Looks at the whole master grid from the south");
}

void CTsViewingPropertyPage::OnSetActive() {
    LoadValues();
    for (CTsNumEditCtrl* field : GetNumericFields()) field->load(field->value());
    UpdateControls();
}

auto CTsViewingPropertyPage::slidingField(const QByteArray& name, double minimum, int first, int last, double origin,
                                          double step) -> SlidingField {
    const SlidingField made{placeField(name.constData(), minimum, CTsNumEditCtrl::largest),
                            control<CAugSliderCtrl>((name + "Slider").data(), first, last, origin, step)};
    // Connected after construction, so the slider's move into its range is not taken for the
    // user's. The pair is captured by value because it ends with this call.
    connect(made.slider, &QSlider::valueChanged, this, [this, made] {
        made.field->modify(made.slider->scaledValue());
        apply();
    });
    return made;
}

// Called from member initialisers in the header, so it may rely on the base class but not on
// members declared later.
auto CTsViewingPropertyPage::pointFields(const QByteArray& name, double sides) -> PointFields {
    constexpr double modelHeights = 32;  // over which the sliders of z reach
    const auto coordinate = [&](char axis, double origin, double reach) {
        // Position 0 is the grid's lower edge, not its middle. With 16 sides and a grid 1000 wide
        // a step is 16, and 499 steps reach 7984 to either side of MinX.
        return slidingField(name + axis, -CTsNumEditCtrl::largest, -499, 499, origin, reach / 1000);
    };
    const CTsGrid& master = *scene_.master();
    const PointFields point{coordinate('X', master.MinX, sides * (master.MaxX - master.MinX)),
                            coordinate('Y', master.MinY, sides * (master.MaxY - master.MinY)),
                            coordinate('Z', master.MinZ, master.ModelToWorldLength(modelHeights))};
    point[2].field->setDecimals(document_.AppProperties.Precision);
    return point;
}

void CTsViewingPropertyPage::layOut() {
    const auto line = [](const SlidingField& both) { return row({both.field, grow(both.slider)}); };
    const auto point = [&](const QString& title, const PointFields& axes) {
        return group(title, fields({{"x:", line(axes[0])}, {"y:", line(axes[1])}, {"z:", line(axes[2])}}));
    };
    const auto beside = [](const QString& caption, QWidget* field) { return fields({{caption, field}}); };
    FromGroup = point("Looking From:", From);
    ToGroup = point("Looking To:", To);
    Azimuth->setMinimumWidth(Distance.field->sizeHint().width());
    AngleGroup = group("Angle", fields({{"A&zimuth:", row({Azimuth, stretch(), beside("&Inclination:", Inclination)})},
                                        {DistanceLabel, line(Distance)}}));
    const auto [both, fromEye, toTarget] = ViewModeChoice;
    setContent(column({
        group("Set Viewing Mode", column({row({both, fromEye, toTarget}),
                                          row({beside("Ca&mera Angle:", CameraAngle), stretch(), CenterButton})})),
        FromGroup,
        ToGroup,
        AngleGroup,
    }));
}

void CTsViewingPropertyPage::UpdateControls() {
    const ViewingKind mode = scene_.Properties.ViewingMode;
    FromGroup->setEnabled(mode != ViewingKind::ToYourLocation);
    ToGroup->setEnabled(mode != ViewingKind::FromYourLocation);
    AngleGroup->setEnabled(mode != ViewingKind::FromAndTo);
    // These lie inside AngleGroup. Qt keeps a child that was disabled itself disabled when its
    // parent is enabled, so in FromYourLocation the angles can be edited but not the distance.
    for (QWidget* part : std::initializer_list<QWidget*>{DistanceLabel, Distance.field, Distance.slider}) {
        part->setEnabled(mode == ViewingKind::ToYourLocation);
    }
}

// Disabled controls are copied too, as they hold what was loaded from the scene. The mode is
// missing here because chooseMode() stores it.
void CTsViewingPropertyPage::ApplyChanges() {
    CTsProperties& view = scene_.Properties;
    view.ViewFieldAngle = CameraAngle->value();
    view.ViewAzimuth = Azimuth->value();
    view.ViewInclination = Inclination->value();
    view.ViewDistance = Distance.field->value();
    view.ViewFromPointX = From[0].field->value();
    view.ViewFromPointY = From[1].field->value();
    view.ViewFromPointZ = From[2].field->value();
    view.ViewToPointX = To[0].field->value();
    view.ViewToPointY = To[1].field->value();
    view.ViewToPointZ = To[2].field->value();
    followViewingMode(scene_);
}

void CTsViewingPropertyPage::LoadValues() {
    const auto show = [](const SlidingField& both, double value) {
        both.field->follow(value);
        both.slider->follow(value);
    };
    const auto showPoint = [&](const PointFields& axes, Vec3 point) {
        show(axes[0], point.x);
        show(axes[1], point.y);
        show(axes[2], point.z);
    };
    const CTsProperties& view = scene_.Properties;
    ViewModeChoice.at(static_cast<std::size_t>(view.ViewingMode))->setChecked(true);
    CameraAngle->follow(view.ViewFieldAngle);
    Azimuth->follow(view.ViewAzimuth);
    Inclination->follow(view.ViewInclination);
    show(Distance, view.ViewDistance);
    showPoint(From, view.eye());
    showPoint(To, view.target());
}

/// The picture stays as it is. Only "From Your Location" tells its angles from the eye, so they turn around with it.
void CTsViewingPropertyPage::chooseMode(ViewingKind mode) {
    ApplyPendingNow();
    CTsProperties& view = scene_.Properties;
    // True when the choice enters or leaves FromYourLocation; between the other two modes the
    // angles keep their meaning.
    if ((mode == ViewingKind::FromYourLocation) != (view.ViewingMode == ViewingKind::FromYourLocation)) {
        // Stays within 0 to 360: 200 becomes 20, 90 becomes 270, and 180 becomes 360.
        view.ViewAzimuth += view.ViewAzimuth > halfCircle ? -halfCircle : halfCircle;
        view.ViewInclination = -view.ViewInclination;
    }
    view.ViewingMode = mode;
    OnSetActive();
}

// Pending edits go in first, so that they cannot undo the reset later. Unlike a change of mode
// this moves the camera, hence the signal.
void CTsViewingPropertyPage::OnCenter() {
    ApplyPendingNow();
    ResetView(scene_);
    OnSetActive();
    emit applied();
}

}  // namespace viewer
