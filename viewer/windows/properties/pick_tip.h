#pragma once

#include <QPoint>
#include <QString>
#include <string>

class QWidget;

namespace viewer {

/// The tooltip that tells what was picked in a picture. It goes when the mouse moves on.
class PickTip {
public:
    /// Has `picture` track the mouse.
    explicit PickTip(QWidget& picture);

    void show(QPoint place, const std::string& report);
    void mouseMovedTo(QPoint place);

    const QString& PickText() const { return text_; }

private:
    QWidget& picture_;
    QPoint place_;
    QString text_;
};

}  // namespace viewer
