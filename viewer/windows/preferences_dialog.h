#pragma once

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>

#include "platform/ui/form.h"
#include "viewer/files/viewer_settings.h"

namespace viewer {

/// A whole number within limits, checked when the user leaves it.
class IntegerField : public QLineEdit, public platform::ui::CheckedField {
public:
    IntegerField(int lowest, int highest, int value, QWidget* parent);

    /// The last number that was accepted.
    int value() const { return value_; }
    bool commit() override;

protected:
    void focusOutEvent(QFocusEvent* event) override;

private:
    bool refuse(const QString& reason);

    int lowest_;
    int highest_;
    int value_;
};

/// The dialog for the viewer's preferences, which change only when it is confirmed.
class CAppPropertiesDlg : public platform::ui::Form {
public:
    explicit CAppPropertiesDlg(CAppProperties& preferences);

    IntegerField* RefreshDelay;
    IntegerField* Precision;
    QCheckBox* UpdateWhileRendering = control<QCheckBox>("UpdateWhileRendering", "&Update While Rendering");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

protected:
    void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace viewer
