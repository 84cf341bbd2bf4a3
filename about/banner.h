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

protected:
    void paintEvent(QPaintEvent* event) override;
};

}  // namespace about
