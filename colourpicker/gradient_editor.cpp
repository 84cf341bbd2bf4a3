/*
 * Joins the bar and the stop list over one shared gradient. Both hold a reference to it and report
 * through callbacks: a new selection leads to showSelection, which refreshes the two, and a change
 * of the stops to showChange, which does the same and then tells the owner through onChanged. The
 * control's own changes, by key or by call, end in showChange as well.
 */
#include "colourpicker/gradient_editor.h"

#include <QKeyEvent>

#include "platform/registry.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/layout.h"

namespace colourpicker {
namespace {

using namespace platform::ui;

/// The colour chooser's own boxes begin as greys from black to white.
void provideCustomColours() {
    auto key =
        platform::RegKey::create(platform::RegRoot::User, std::string(platform::lumatraKey) + R"(\Colour Picker)");
    // Only a new key is filled, so that colours stored there since are not overwritten.
    if (!key.created()) return;
    constexpr ColourRef greyStep = 0x111111;
    platform::Bytes greys;
    for (ColourRef box = 0; box < std::tuple_size_v<CustomColours>; ++box) {
        // The product has three equal bytes, hence a grey: box 2 gets 0x222222.
        platform::append<ColourRef>(greys, box * greyStep);
    }
    key.setBinary("Custom Colours", greys);
}

}  // namespace

SColourControl::SColourControl(DataRange range, QWidget* parent) : QWidget(parent), gradient_(std::move(range)) {
    provideCustomColours();
    Bar->setObjectName("GradientBar");
    List->setObjectName("StopList");
    setLayout(row({grow(captioned("&Data Histogram:", Bar)), captioned("&Colour scheme list:", List)}));
    layout()->setContentsMargins({});

    Bar->onSelected = List->onSelected = [this] { showSelection(); };
    Bar->onMoved = List->onEdited = [this] { showChange(); };
    Bar->onChooseColour = List->onChooseColour = [this](int index) { chooseColour(index); };
    Bar->onAdd = [this](double fraction) { add(fraction); };
}

/// The two go before the gradient does.
SColourControl::~SColourControl() {
    // The bar is deleted first, and showSelection would still use it if the list reported anything
    // on its way out.
    List->onSelected = List->onEdited = [] {};
    delete Bar;
    delete List;
}

void SColourControl::setInflections(Stops stops, bool byPercentile) {
    gradient_.set(std::move(stops), byPercentile);
    showChange();
}

void SColourControl::revert() {
    gradient_.revert();
    showChange();
}

void SColourControl::flip() {
    gradient_.flip();
    showChange();
}

void SColourControl::showSelection() {
    Bar->update();
    List->showStops();
}

void SColourControl::showChange() {
    showSelection();
    if (onChanged) onChanged();
}

void SColourControl::add(double fraction) {
    if (gradient_.count() >= gridfile::maxInflections) {
        messageBox({.text = tooManyStops, .kind = MessageKind::Warning});
        return;
    }
    gradient_.add(fraction);
    showChange();
}

/// Behind the selected stop; before it when it is at the upper end.
double SColourControl::middleOfNextGap() const {
    if (!gradient_.selected()) return 0.5;
    // Where there is no visible neighbour, the end of the range stands in. A stop at 0.4 with the
    // next at 0.8 gives 0.6, and with none behind it 0.7; a stop at 1 with the one before at 0.5
    // gives 0.75.
    const auto fractionOr = [this](int index, double end) {
        return gradient_.isVisible(index) ? gradient_.range().fractionOf(gradient_.at(index).value) : end;
    };
    const int index = *gradient_.selected();
    const double here = fractionOr(index, 0);
    return (here + (here < 1 ? fractionOr(index + 1, 1) : fractionOr(index - 1, 0))) / 2;
}

void SColourControl::chooseColour(int index) {
    runReported([this, index] {
        // The qualified name is needed, as the plain one would find this member function. A cancel
        // leaves the stop alone and onChanged uncalled.
        const auto chosen = platform::ui::chooseColour(toQColor(gridfile::packColour(gradient_.at(index).colour)));
        if (!chosen) return;
        gradient_.setColour(index, gridfile::unpackColour(toColourRef(*chosen)));
        showChange();
    });
}

void SColourControl::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const std::optional<int> selected = gradient_.selected();
    // Insert works without a selection; the other keys need one and otherwise go on to the parent.
    if (key == Qt::Key_Insert) {
        add(middleOfNextGap());
    } else if (selected && key == Qt::Key_Space) {
        chooseColour(*selected);
    } else if (selected && (key == Qt::Key_Delete || key == Qt::Key_Backspace)) {
        gradient_.removeSelected();
        showChange();
    } else {
        QWidget::keyPressEvent(event);
    }
}

}  // namespace colourpicker
