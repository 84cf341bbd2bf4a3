// What the few dialogs share that engines show themselves. They cannot use the tools' library, and reach its list of
// grids and its progress window through the spatial library.
#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <string>
#include <string_view>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/host_link.h"
#include "platform/ui/form.h"
#include "spatial/vkSpatial.h"

namespace enginedialogs LU_DOOR {

class EngineForm : public platform::ui::Form {
public:
    using Form::Form;

protected:
    /// Shows the notice, keeps the form open and puts the focus where the fault can be mended.
    void refuse(const QString& text, QWidget* field = nullptr, const QString& caption = {}, const QString& detail = {});
    /// Asks the question when a new grid would replace files, and names them. After No the form stays open.
    bool mayOverwrite(const std::string& table, const QString& question, QLineEdit* field);

private:
    void stayAt(QWidget* field);
};

/// Fills the list with the open grids of a type, sorted, and selects the Grid Manager's current one, else the first.
/// They show with their folders when the user's setting "GM2" asks for it, under `settingsKey` or among the
/// preferences.
void listOpenGrids(QComboBox& list, gridfile::GridType type, std::string_view settingsKey = {});
/// Null in an empty list.
const gridfile::GridHeader* chosenGrid(const QComboBox& list);

/// Lets the user choose a table's name, beginning with `proposed`, and puts it into the field.
void browseForTable(QLineEdit& field, const std::string& proposed);

/// The table that the field names. One typed without a folder belongs beside the tool's input.
std::string namedTable(const QLineEdit& field, const std::string& inputGrid);

/// Puts the name of a new grid's table into the field, with a number if an open table or grid has it.
void proposeTable(QLineEdit& field, const platform::HostLink& host, const std::string& name);

/// The files of the host's open tables and of all open grids, which no tool may write to.
std::vector<std::string> openFiles(const platform::HostLink& host);

/// The result of `work`, which runs under the tools' progress window and is given its callback; that is null when the
/// tools are not running.
template <class Work>
auto withProgressWindow(const char* text, const Work& work) {
    struct Closer {
        ~Closer() { spatial::luDestroyProgress(); }
    };
    spatial::luInitProgress(text, 0);
    const Closer closer;
    return work(spatial::luGetProgressCallback());
}

}  // namespace enginedialogs
