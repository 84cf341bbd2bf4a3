#include "ui/analysis/terrain/profile_window.h"

#include <algorithm>

namespace gridman {

using platform::ui::Chart;

ProfileWindow::ProfileWindow(const QString& caption, int helpTopic, const QString& graphTitle,
                             const platform::ui::PlaceNames& placeNames)
    : ToolForm(caption, helpTopic), placeNames_(placeNames) {
    VkGraph1->change([&](Chart& chart) {
        chart.mainTitle = TranslateText(graphTitle);
        chart.fontSize = platform::ui::FontSize::Medium;
    });
    VkGraph1->AttachLegend(ListBox1);
    ListBox1->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    ListBox1->setIconSize({14, 14});
    ListBox1->setTextElideMode(Qt::ElideMiddle);
    Splitter1->addWidget(VkGraph1);
    Splitter1->addWidget(ListBox1);
    Splitter1->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    resize(600, 400);
    restorePlace(placeNames);
}

void ProfileWindow::plot(GraphMode mode) {
    VkGraph1->SetGraphMode(mode);
    VkGraph1->change([](Chart& chart) {
        for (platform::ui::DataSet& set : chart.dataSets) set.lineType = platform::ui::LineType::MediumSolid;
    });
}

void ProfileWindow::sizeSecondPane(QSplitter* splitter, int size) {
    splitter->setChildrenCollapsible(false);
    splitter->setStretchFactor(0, 1);
    splitter->setStretchFactor(1, 0);
    const int whole = splitter->orientation() == Qt::Horizontal ? splitter->width() : splitter->height();
    splitter->setSizes({std::max(whole - size - splitter->handleWidth(), 1), size});
}

}  // namespace gridman
