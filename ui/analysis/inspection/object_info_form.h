#pragma once

#include <QPushButton>
#include <QStringList>
#include <QTextEdit>

#include "gridfile/format/units.h"
#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// A window that shows a report on a clicked object, to be read and copied.
class ObjectInfoForm : public ToolForm {
public:
    QTextEdit* Memo1 = control<QTextEdit>("Memo1");  ///< the report

protected:
    /// Each of the `lines` is a caption, a tab and a value, indented by a tab in front; or, behind two tabs, a row of
    /// a table with a name and then numbers. Values and columns are set below each other.
    ObjectInfoForm(const QString& caption, const QStringList& lines);

    /// The report with `foot` below it, as large as shows the report whole, within reason.
    void layOut(QLayout* foot, QPushButton* close, QSize minimum);
};

/// How a report writes the numbers of a statistics record, which may be missing.
struct ReportNumbers {
    const char* missing;       ///< the word for a number that doesn't exist
    double zeroTolerance = 0;  ///< of the grid: less is what storage makes of 0

    /// With the decimals of `decimalsFor`, but `DecimalPlaces` for what stands for 0.
    QString operator()(double value) const;
    /// "x , y", in that unit
    QString place(double x, double y, gridfile::GridUnitCode unit) const;
};

/// A cell size of a grid whose coordinates have that unit; with more decimals where it would read as 0.
QString sizeText(double value, gridfile::GridUnitCode unit);

}  // namespace gridman
