#pragma once

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>

#include "platform/door.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// Makes a grid of the steepness of a surface, a grid of the direction that it faces, or both, and maps them.
class TSlopeandAspect : public ToolForm {
public:
    explicit TSlopeandAspect(GridHeader* gateGrid = nullptr);

    void ProposeOutputNames();
    void OkButtonClick();

    QComboBox* GridList = control<QComboBox>("GridList");
    ValueLabel* GridNamePanel = control<ValueLabel>("GridNamePanel");

    QCheckBox* SlopeBox = control<QCheckBox>("SlopeBox", "Create &slope grid");
    QLineEdit* SlopeDescription = control<QLineEdit>("SlopeDescription");
    QLineEdit* SlopeFile = control<QLineEdit>("SlopeFile");
    QPushButton* SlopeBrowse = control<QPushButton>("SlopeBrowse", "&Browse...");
    QCheckBox* PercentBox = control<QCheckBox>("PercentBox", "&Calculate as % grade");

    QCheckBox* AspectBox = control<QCheckBox>("AspectBox", "Create &aspect grid");
    QLineEdit* AspectDescription = control<QLineEdit>("AspectDescription");
    QLineEdit* AspectFile = control<QLineEdit>("AspectFile");
    QPushButton* AspectBrowse = control<QPushButton>("AspectBrowse", "B&rowse...");
    QRadioButton* TrueNorth = control<QRadioButton>("TrueNorth", "Calculate aspect relative to &true north");
    QRadioButton* GridNorth = control<QRadioButton>("GridNorth", "Calculate aspect relative to &Y-axis");

    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    void layOut();

    GridChoice source_;
};

}  // namespace gridman
