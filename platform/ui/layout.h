#pragma once

#include <QBoxLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QString>
#include <initializer_list>
#include <vector>

#include "platform/door.h"

/// The few words in which all forms are laid out, so that they look alike:
///
///     setContent(column({
///         group("Input", fields({{"&Table:", ComboBox1}, {"&Cell size:", DoubleEdit1, UnitLabel}, {CheckBox1}})),
///         grow(group("&Classes", ListBox1)),
///         fields({{"File &name:", Edit1, BrowseButton}}),
///         buttonRow({OkButton, CancelButton}),
///     }));
namespace platform {
namespace ui LU_DOOR {

/// A widget, a layout or empty space in a row or column.
struct LayoutItem {
    LayoutItem() = default;
    LayoutItem(QWidget* content) : widget(content) {}
    LayoutItem(QLayout* content) : layout(content) {}

    QWidget* widget = nullptr;
    QLayout* layout = nullptr;
    int share = 0;  ///< of the room that is left over
};

/// Lets `item` take the room that is added when the window grows.
LayoutItem grow(LayoutItem item, int share = 1);
/// Empty space that takes the room left over.
LayoutItem stretch();

/// Items one below the other. The captions of all `fields` among them, also in groups, get one width.
QBoxLayout* column(const std::vector<LayoutItem>& items);
/// Items side by side.
QBoxLayout* row(const std::vector<LayoutItem>& items);

/// One line of `fields`: a caption, its control and perhaps a unit or button behind; or one item across the line.
struct Field {
    Field(const QString& caption, LayoutItem control, LayoutItem behind = {});
    Field(const char* caption, LayoutItem control, LayoutItem behind = {}) : Field(QString(caption), control, behind) {}
    /// For a caption that the form changes or disables.
    Field(QLabel* caption, LayoutItem control, LayoutItem behind = {});
    Field(LayoutItem across) : control(across) {}
    Field(QWidget* across) : control(across) {}
    Field(QLayout* across) : control(across) {}

    QLabel* caption = nullptr;
    LayoutItem control;
    LayoutItem behind;
};

/// Captions on the left, controls in one line beside them. A caption's "&" letter leads to its control.
QGridLayout* fields(std::initializer_list<Field> lines);

/// A caption above its control, as lists, trees and charts have it.
QBoxLayout* captioned(const QString& caption, LayoutItem control);

/// A titled card around `content`.
QGroupBox* group(const QString& title, LayoutItem content);

/// `content` as one widget without margins: a page of a `QStackedWidget`, or something to hide or disable as a whole.
QWidget* panel(LayoutItem content);
/// `content` as a page of a `QTabWidget`.
QWidget* tabPage(LayoutItem content);

/// The foot of a form: a line, then the `closing` buttons on the right and `others` on the left.
QBoxLayout* buttonRow(const std::vector<LayoutItem>& closing, const std::vector<LayoutItem>& others = {});

/// The head of a wizard's page: what the step is, and in a sentence what to do.
QBoxLayout* heading(const QString& title, const QString& explanation = {});

/// A quiet, wrapping line of explanation.
QLabel* hint(const QString& text);

}  // namespace ui
}  // namespace platform
