#include "viewer/windows/properties/grid_extents_dialog.h"

#include <QKeyEvent>
#include <QPushButton>

#include "about/product_support.h"
#include "platform/locale_settings.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int extentsTopic = 15017;

}  // namespace

CTsGridExtentsDialog::CTsGridExtentsDialog(const CTsGrid& grid, int decimals) : Form("Grid Extents") {
    auto* table = new QGridLayout;
    table->setHorizontalSpacing(24);
    table->addWidget(hint("Min:"), 0, 1, Qt::AlignRight);
    table->addWidget(hint("Max:"), 0, 2, Qt::AlignRight);
    table->addWidget(hint("Units:"), 0, 3);
    const auto addAxis = [&](int line, const QByteArray& axis, double min, double max, int decimalsOfAxis,
                             std::string_view unit) {
        const auto number = [&](const char* end, double value) {
            const std::string text = platform::formatNumber(value, platform::NumberStyle::Fixed, decimalsOfAxis);
            auto* label = control<QLabel>((axis + end).data(), toQt(text));
            label->setTextInteractionFlags(Qt::TextSelectableByMouse);
            return label;
        };
        table->addWidget(hint(axis + ':'), line, 0);
        table->addWidget(number("Min", min), line, 1, Qt::AlignRight);
        table->addWidget(number("Max", max), line, 2, Qt::AlignRight);
        table->addWidget(control<QLabel>((axis + "Unit").data(), toQt(unit)), line, 3);
    };
    const std::string_view unit = FormatUnitAbbreviation(unitOfCoordSys(grid.CoordSys));
    const int ofPlaces = coordinateDecimals(grid.CoordSys, decimals);
    addAxis(1, "X", grid.MinX, grid.MaxX, ofPlaces, unit);
    addAxis(2, "Y", grid.MinY, grid.MaxY, ofPlaces, unit);
    addAxis(3, "Z", grid.MinZ, grid.MaxZ, decimals, {});

    auto* okButton = control<QPushButton>("OkButton", "OK");
    setContent(column({group(toQt(grid.GetFileTitle()).replace("&", "&&"), table), buttonRow({okButton})}), {320, 0});
    bindOk(okButton);
}

void CTsGridExtentsDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1) {
        about::ShowDialogHelp(extentsTopic);
    } else {
        Form::keyPressEvent(event);
    }
}

}  // namespace viewer
