#pragma once

#include "platform/door.h"
#include "ui/analysis/terrain/line_of_sight.h"
#include "ui/analysis/terrain/profile_window.h"

namespace gridman LU_DOOR {

/// Says whether two points see each other, and draws the ground and the line of sight between them.
class TpointToPointSolution : public ProfileWindow {
public:
    TpointToPointSolution();

    void fill(const SightAnswer& answer, const GridHeader& grid);

    QLabel* VerdictLine = control<QLabel>("VerdictLine");
    QLabel* FromLine = control<QLabel>("FromLine");
    QLabel* ToLine = control<QLabel>("ToLine");

protected:
    void FormShow() override;
    void FormClose() override;
};

/// Shows the answer in the one such window, in place of an earlier one.
void showSightSolution(const SightAnswer& answer, const GridHeader& grid);

}  // namespace gridman
