#pragma once

#include <QLineEdit>

#include "platform/door.h"

namespace platform {
namespace ui LU_DOOR {

/// A value that a form shows and the user can select and copy but not change. A text that doesn't fit is shortened in
/// the middle, and the tip then has all of it.
class ValueLabel : public QLineEdit {
public:
    explicit ValueLabel(QWidget* parent = nullptr);

    /// A rounded number, with its full value as the tip.
    void setRounded(const QString& shown, const QString& exact);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QRect textArea() const;
    bool isShortened() const;

    QString rounded_;
    QString exact_;
};

}  // namespace ui
}  // namespace platform
