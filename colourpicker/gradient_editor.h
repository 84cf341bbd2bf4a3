#pragma once

#include <QWidget>
#include <functional>

#include "colourpicker/gradient_bar.h"
#include "colourpicker/stop_list.h"
#include "platform/door.h"

namespace colourpicker LU_DOOR {

constexpr const char* tooManyStops = "Total number of Inflection Points can't be more than 64";

/// The gradient editor: the picture of a gradient and the list of its stops side by side, kept in step. In both, Insert
/// adds a stop behind the selected one, Delete or Backspace removes it, and the space bar chooses its colour.
class SColourControl : public QWidget {
    Gradient gradient_;  // before the controls that show it

public:
    static constexpr const char* className = "VevoruColourControl";

    explicit SColourControl(DataRange range, QWidget* parent = nullptr);
    ~SColourControl() override;

    const Gradient& gradient() const { return gradient_; }
    /// Replaces the stops by these, which `revert` will bring back.
    void setInflections(Stops stops, bool byPercentile = false);
    void revert();
    void flip();

    /// Called after every change of the stops.
    std::function<void()> onChanged;

    GradientBar* const Bar = new GradientBar(gradient_);
    StopList* const List = new StopList(gradient_);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void showSelection();
    void showChange();
    void add(double fraction);
    double middleOfNextGap() const;
    void chooseColour(int index);
};

}  // namespace colourpicker
