#pragma once

#include <QListWidget>
#include <QSplitter>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/graph/graph.h"

namespace gridman LU_DOOR {

/// The base of the windows that show the ground along a line: a graph on white, as it would be printed, with its
/// legend beside it. The window keeps its place and size from one showing to the next.
class ProfileWindow : public ToolForm {
public:
    TVkGraph* VkGraph1 = control<TVkGraph>("VkGraph1");                      ///< the profiles
    QListWidget* ListBox1 = control<QListWidget>("ListBox1");                ///< the legend
    QSplitter* Splitter1 = control<QSplitter>("Splitter1", Qt::Horizontal);  ///< holds both

protected:
    ProfileWindow(const QString& caption, int helpTopic, const QString& graphTitle,
                  const platform::ui::PlaceNames& placeNames);

    /// Draws the data that the graph has been given.
    void plot(GraphMode mode);
    /// Gives the second pane of a splitter its size, and the first all the rest.
    static void sizeSecondPane(QSplitter* splitter, int size);

    void FormHide() override { savePlace(placeNames_); }

private:
    platform::ui::PlaceNames placeNames_;
};

}  // namespace gridman
