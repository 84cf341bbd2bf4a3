#pragma once

#include <QWidget>

namespace about {

constexpr const char* purpose = "Creates and analyses grids in Kestova Professional";

/// The product's picture: ridges drawn as height profiles, under its sign and name.
class Banner : public QWidget {
public:
    using QWidget::QWidget;

    /// Where the name begins; texts that are laid over the picture line up with it.
    static constexpr int textLeft = 108;

    /// Shows another name in the picture, for a program of the product that has one of its own.
    void setName(const QString& name) { name_ = name; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString name_ = "Lumatra";
};

}  // namespace about
