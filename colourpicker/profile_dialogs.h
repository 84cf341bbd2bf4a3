#pragma once

#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include "platform/door.h"
#include "platform/ui/form.h"

namespace colourpicker LU_DOOR {

/// A question whether a profile is to hold the stops' values or their percentiles.
class ProfileKindForm : public platform::ui::Form {
public:
    bool byPercentile() const { return PercentileButton->isChecked(); }

    QRadioButton* ValueButton = control<QRadioButton>("ValueButton", "&Value");
    QRadioButton* PercentileButton = control<QRadioButton>("PercentileButton", "&Percentile");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

protected:
    using Form::Form;

    /// The choice under `question`, below what else the form asks.
    void layOut(const QString& question, QLayout* above = nullptr);
};

/// "Colour Profile Type": the kind of a profile file.
class CSaveProfileDlg : public ProfileKindForm {
public:
    CSaveProfileDlg();
};

/// "Add Profile": the name and kind of a profile in the user's settings. It asks before it accepts one of `takenNames`.
class CAddProfileDlg : public ProfileKindForm {
public:
    CAddProfileDlg(const QString& proposedName, QStringList takenNames);

    QString name() const { return NameEdit->text().trimmed(); }

    QLineEdit* NameEdit = control<QLineEdit>("NameEdit");

private:
    void askBeforeOverwriting();

    const QStringList takenNames_;
};

}  // namespace colourpicker
