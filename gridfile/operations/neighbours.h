// What the library tells the raster handler and the user interface, when they are in the process.
#pragma once

#include <cstdint>

#include "gridfile/format/grid_header.h"
#include "platform/module.h"
#include "platform/progress.h"

namespace gridfile {

/// Hands the grid's stops to the layer that shows it, and has the host redraw.
void showInflections(const GridHeader& grid);

/// Hands a class's new colour to the layer that shows the grid.
void showClassColour(const GridHeader& grid, std::uint16_t classNumber, Rgb colour);

/// Shows an error in a message box when the process has windows, else on standard error.
void showError(const char* text);

/// Shows the user interface's progress window for as long as it lives.
class ProgressWindow {
public:
    explicit ProgressWindow(const char* text);
    ~ProgressWindow();
    ProgressWindow(const ProgressWindow&) = delete;
    ProgressWindow& operator=(const ProgressWindow&) = delete;

    /// The callback that moves the window's bar; null without the user interface.
    platform::ProgressCallback callback() const;

private:
    platform::Module manager_;
};

/// A Progress that passes on percentages from 1 upward only. The callback may be null.
platform::Progress progressAboveZero(platform::ProgressCallback callback);

}  // namespace gridfile
