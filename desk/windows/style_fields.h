// The controls of which the style dialogs are made.
#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>
#include <QSpinBox>
#include <functional>

#include "desk/data/shape.h"

namespace desk {

/// Shows a colour, and lets the user choose another.
class ColourButton : public QPushButton {
    Q_OBJECT

public:
    ColourButton(const QString& name, std::uint32_t colour);
    std::uint32_t colour() const { return colour_; }

Q_SIGNALS:
    void colourChanged();

private:
    void setColour(std::uint32_t colour);

    std::uint32_t colour_ = 0;
};

/// A sample of a style on white, painted by its owner.
class StyleSample : public QWidget {
public:
    explicit StyleSample(std::function<void(QPainter&, const QRectF&)> paint);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    std::function<void(QPainter&, const QRectF&)> paint_;
};

/// The controls that edit a pen. They belong to the window that takes their `layout`.
class PenFields {
public:
    explicit PenFields(const Pen& pen);
    QLayout* layout() const;
    Pen pen() const;

private:
    Pen initial_;
    QComboBox* pattern_;
    ColourButton* colour_;
    QSpinBox* width_ = new QSpinBox;
};

/// The controls that edit a brush, owned in the same way.
class BrushFields {
public:
    explicit BrushFields(const Brush& brush);
    QLayout* layout() const;
    Brush brush() const;

private:
    void enableWhatCounts();

    QComboBox* pattern_;
    ColourButton* foreground_;
    QCheckBox* hasBackground_ = new QCheckBox("Fill the &gaps of the pattern");
    ColourButton* background_;
};

}  // namespace desk
