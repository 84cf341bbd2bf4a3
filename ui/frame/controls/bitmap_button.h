#pragma once

#include <QPixmap>
#include <QPushButton>
#include <functional>

#include "platform/door.h"

class QMenu;

namespace gridman LU_DOOR {

/// A button with a picture or a face colour of its own, which the program can hold down: one of a group of modes.
/// A click never changes `Down`.
class TNTIBitBtn : public QPushButton {
public:
    enum class GlyphLayout { Left, Right, Top, Bottom };

    explicit TNTIBitBtn(const QString& caption = {}, QWidget* parent = nullptr);

    bool Down() const { return isChecked(); }
    /// Holds the button down or lets it go. Hides Qt's function of this name, which only shows a press.
    void setDown(bool down) { setChecked(down); }

    QColor Color() const { return palette().color(QPalette::Active, QPalette::Button); }
    void setColor(const QColor& face);

    /// Sets the picture: a strip of up to four squares (normal, disabled, pressed, down). Any other shape is one.
    void setBitmap(const QPixmap& strip);
    int NumBitmaps() const { return numBitmaps_; }
    void setGlyphLayout(GlyphLayout layout);
    /// Sets the gap between the picture and its edge of the button; -1 or 0 centres picture and caption.
    void setMargin(int margin);

    /// With `HotTrack` the caption has this colour while the mouse is over the button.
    QColor HighlightColor = Qt::blue;
    bool HotTrack = false;

    /// A borrowed menu that drops at a press of the mouse or the menu key, in place of a click.
    QMenu* DropDownMenu = nullptr;
    /// Asked before the menu drops; false keeps it from that.
    std::function<bool()> OnDropping;
    std::function<void(QPoint menuPosition)> OnDropDown;
    std::function<void()> OnMouseEnter;
    std::function<void()> OnMouseExit;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void nextCheckState() override {}
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    bool isStacked() const { return layout_ == GlyphLayout::Top || layout_ == GlyphLayout::Bottom; }
    QSize glyphSize() const;
    QSize captionSize() const;
    QSize contentSize() const;
    QPixmap glyph() const;
    QColor captionColour() const;
    void dropMenu();

    QPixmap strip_;
    int numBitmaps_ = 1;
    GlyphLayout layout_ = GlyphLayout::Right;
    int margin_ = 0;
};

}  // namespace gridman
