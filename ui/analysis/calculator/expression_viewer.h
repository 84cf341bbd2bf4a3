#pragma once

#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <functional>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Grid Math Expression Viewer": the expressions of a file, beside the calculator.
class TMathExpressionViewer : public ToolForm {
public:
    enum class Use { AsWhole, AtCursor };

    explicit TMathExpressionViewer(std::function<void(const QString& expression, Use use)> onChosen);

    /// Replaces the entries and selects the first.
    void setExpressions(const QStringList& expressions);

    void InsertButtonClick();

    QListWidget* ExpressionList = control<QListWidget>("ExpressionList");
    QRadioButton* WholeButton = control<QRadioButton>("WholeButton", "&Use as a complete expression");
    QRadioButton* CursorButton = control<QRadioButton>("CursorButton", "I&nsert at the cursor");
    QPushButton* InsertButton = control<QPushButton>("InsertButton", "&Insert");
    QPushButton* CloseButton = control<QPushButton>("CloseButton", "&Close");

private:
    void layOut();

    std::function<void(const QString&, Use)> onChosen_;
};

}  // namespace gridman
