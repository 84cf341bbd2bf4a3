#pragma once

#include <QColor>
#include <QString>
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"

/// The common dialogs. Each belongs to the active window and answers with nothing when the user cancels.
namespace platform {
namespace ui LU_DOOR {

struct FileDialog {
    QString title = {};
    QString filter = {};                ///< pairs of text and patterns: "Grids (*.grd)|*.grd;*.grc|All Files (*.*)|*.*"
    std::string defaultExtension = {};  ///< without the dot; added to a name that has none
    std::string folder = {};            ///< where the dialog starts
    std::string name = {};              ///< proposed; a pattern such as "*.lcp" proposes nothing
    bool askBeforeOverwriting = false;
};

/// Asks for an existing file.
std::optional<std::string> chooseFileToOpen(const FileDialog& dialog);
std::vector<std::string> chooseFilesToOpen(const FileDialog& dialog);
std::optional<std::string> chooseFileToSave(const FileDialog& dialog);
std::optional<std::string> chooseFolder(const QString& title, const std::string& start);

/// A `FileDialog::filter` in Qt's form.
QStringList nameFilters(const QString& filter);

/// A colour as files and settings hold it: 0x00BBGGRR.
using ColourRef = std::uint32_t;
inline QColor toQColor(ColourRef colour) {
    return {static_cast<int>(colour & 0xFF), static_cast<int>(colour >> 8 & 0xFF),
            static_cast<int>(colour >> 16 & 0xFF)};
}
inline ColourRef toColourRef(const QColor& colour) {
    return static_cast<ColourRef>(colour.red() | colour.green() << 8 | colour.blue() << 16);
}

using CustomColours = std::array<ColourRef, 16>;

/// Asks for a colour. `custom` goes into the dialog's boxes of custom colours and comes back as the user left them.
std::optional<QColor> chooseColour(const QColor& initial, CustomColours& custom, const QString& title = {});

/// The same with the custom colours that the user's settings hold under `settingsKey`, by default those that all
/// tools share. They are saved when the user confirms.
std::optional<QColor> chooseColour(const QColor& initial, const QString& title = {},
                                   const std::string& settingsKey = {});

}  // namespace ui
}  // namespace platform
