#pragma once

#include <QLineEdit>
#include <QRadioButton>
#include <optional>

#include "platform/door.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Add": the name of a new class or group, and the colour of a class.
class TgrcReclassEdit : public ToolForm {
public:
    /// For a new one, of either kind.
    TgrcReclassEdit();
    /// For changing a class, or a group, which has no colour.
    TgrcReclassEdit(const QString& oldName, const std::optional<QColor>& oldColour);

    QString name() const { return NameEdit->text().trimmed(); }
    /// The class's colour; nothing for a group.
    std::optional<QColor> colour() const;

    void ColourButtonClick();
    void OkButtonClick();

    QLineEdit* NameEdit = control<QLineEdit>("NameEdit");
    QRadioButton* ClassButton = control<QRadioButton>("ClassButton", "Add &class");
    QRadioButton* GroupButton = control<QRadioButton>("GroupButton", "Add &group");
    TNTIBitBtn* ColourButton = control<TNTIBitBtn>("ColourButton", QString());
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    void showColour();

    QWidget* kindChoice_ = nullptr;
    QColor colour_ = Qt::white;
};

}  // namespace gridman
