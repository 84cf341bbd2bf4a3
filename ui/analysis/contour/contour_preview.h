#pragma once

#include <QImage>
#include <QWidget>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "ui/analysis/contour/level_list.h"

namespace gridman LU_DOOR {

/// A small map of a grid in the styles of a list of levels. It is coloured pixel by pixel from a sample of the grid,
/// so its cost depends on neither the grid's size nor the number of levels.
class ContourPreview : public QWidget {
public:
    ContourPreview(const LevelList* levels, QWidget* parent);

    /// Reads the sample. Null, or a grid that cannot be read, leaves the preview empty.
    void setGrid(const gridfile::GridHeader* grid);
    /// Draws the preview anew, after the list has changed.
    void showLevels();

    /// The preview as a picture with the grid's proportions, no larger than `largest`.
    QImage picture(QSize largest, double pixelRatio = 1) const;

    QSize sizeHint() const override { return {280, 280}; }
    QSize minimumSizeHint() const override { return {160, 160}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    float valueAt(double column, double row) const;
    std::vector<int> levelsReached(QSize size) const;

    const LevelList& levels_;
    QSize gridSize_;
    QSize sampleSize_;
    std::vector<float> samples_;  ///< rows from the north; NaN for null
    QImage picture_;
};

}  // namespace gridman
