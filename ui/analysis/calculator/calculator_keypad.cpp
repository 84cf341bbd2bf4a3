/*
 * Builds two blocks of keys that write into the expression field at its caret. The buttons all
 * come from key, which keeps them from taking the focus, and those that insert text end in
 * insertAtCaret. Inv switches isInverse_, which the angle keys read when pressed, so their
 * captions and what they insert change together.
 */
#include "ui/analysis/calculator/calculator_keypad.h"

#include <QLineEdit>
#include <QPushButton>

#include "platform/ui/layout.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

struct AngleKey {
    const char* name;
    const char* tip;
    const char* inverseName;
    const char* inverseTip;
};

// The order is that of the indexes given to angleKey. invertAngleKeys walks this table and
// angleKeys_ by one index, so both need the same length.
constexpr auto angleFunctions = std::to_array<AngleKey>({
    {"Sin", "Sin(X): the sine of X radians", "ArcSin", "ArcSin(X): the arcsine of X"},
    {"Cos", "Cos(X): the cosine of X radians", "ArcCos", "ArcCos(X): the arccosine of X"},
    {"Tan", "Tan(X): the tangent of X", "ArcTan", "ArcTan(X): the arctangent of X"},
});

constexpr int keySpacing = 4;
constexpr int keyHeight = 30;
constexpr int wordKeyWidth = 64;
constexpr int signKeyWidth = 38;

// Fills row by row: with 4 columns, the key at index 6 goes to row 1, column 2.
QGridLayout* keyBlock(const std::vector<QPushButton*>& keys, int columns, int keyWidth) {
    auto* block = new QGridLayout;
    block->setSpacing(keySpacing);
    for (int index = 0; index < std::ssize(keys); ++index) {
        keys[index]->setFixedSize(keyWidth, keyHeight);
        block->addWidget(keys[index], index / columns, index % columns);
    }
    return block;
}

}  // namespace

void insertAtCaret(QLineEdit& edit, const QString& text, int stepsBack) {
    // QLineEdit::insert would otherwise replace the selected text.
    edit.deselect();
    edit.insert(text);
    // The insertion leaves the caret behind the new text; for "Sin()" and one step back it ends
    // between the brackets.
    edit.setCursorPosition(edit.cursorPosition() - stepsBack);
    edit.setFocus();
}

CalculatorKeypad::CalculatorKeypad(QLineEdit* expression, QWidget* parent) : QWidget(parent), expression_(*expression) {
    QBoxLayout* blocks = platform::ui::row({functionKeys(), numberKeys()});
    blocks->setSpacing(3 * keySpacing);
    blocks->setContentsMargins({});
    setLayout(blocks);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

QGridLayout* CalculatorKeypad::functionKeys() {
    QPushButton* inverse =
        key("Inv", "Changes between the angle functions and their inverses", [this] { invertAngleKeys(); });
    // The pressed look and isInverse_ both start as off and change with each click, so they agree.
    inverse->setCheckable(true);
    return keyBlock(
        {
            angleKey(0),
            angleKey(1),
            angleKey(2),
            inverse,
            functionKey("Sqr", "Sqr(X): the square of X"),
            functionKey("Sqrt", "Sqrt(X): the square root of X"),
            functionKey("Pow", "Power(X,Y): X to the power of Y", "Power"),
            functionKey("Abs", "Abs(X): X without its sign"),
            functionKey("Ln", "Ln(X): the natural logarithm of X"),
            functionKey("Log10", "Log10(X): the logarithm of X to the base 10"),
            functionKey("Deg", "RadToDeg(X): X radians in degrees", "RadToDeg"),
            functionKey("Rad", "DegToRad(X): X degrees in radians", "DegToRad"),
            functionKey("Neg", "Neg(X): X with the opposite sign"),
            key("( )", "Opens a bracket behind an operator, closes one behind a digit", [this] { insertBracket(); }),
            key("Grid", "Inserts the alias of the selected variable", [this] { onGrid(); }),
            key("Clear", "Empties the expression", [this] { expression_.clear(); }),
        },
        4, wordKeyWidth);
}

QGridLayout* CalculatorKeypad::numberKeys() {
    std::vector<QPushButton*> keys;
    // Read in rows of four, so the first row is 7, 8, 9 and the division sign.
    for (const QChar sign : QStringView(u"789/456*123-0.,+")) {
        keys.push_back(key(sign, {}, [this, sign] { insertAtCaret(expression_, sign); }));
    }
    return keyBlock(keys, 4, signKeyWidth);
}

QPushButton* CalculatorKeypad::key(const QString& caption, const QString& tip, std::function<void()> action) {
    auto* button = new QPushButton(caption, this);
    button->setToolTip(tip);
    // Without this a click would take the focus from the field.
    button->setFocusPolicy(Qt::NoFocus);
    connect(button, &QPushButton::clicked, this, std::move(action));
    return button;
}

QPushButton* CalculatorKeypad::functionKey(const QString& caption, const QString& tip, const QString& name) {
    return key(caption, tip, [this, name = name.isEmpty() ? caption : name] { insertCall(name); });
}

QPushButton* CalculatorKeypad::angleKey(std::size_t index) {
    // The lambda below keeps a reference to this entry, which stays valid because the table is
    // static. It picks the name at the click and not here, since isInverse_ can change later.
    const AngleKey& function = angleFunctions.at(index);
    angleKeys_.at(index) = key(function.name, function.tip,
                               [this, &function] { insertCall(isInverse_ ? function.inverseName : function.name); });
    return angleKeys_[index];
}

void CalculatorKeypad::invertAngleKeys() {
    isInverse_ = !isInverse_;
    for (std::size_t index = 0; index < angleKeys_.size(); ++index) {
        const AngleKey& function = angleFunctions[index];
        angleKeys_[index]->setText(isInverse_ ? function.inverseName : function.name);
        angleKeys_[index]->setToolTip(TranslateText(isInverse_ ? function.inverseTip : function.tip));
    }
}

void CalculatorKeypad::insertCall(const QString& function) {
    insertAtCaret(expression_, function + "()", 1);
}

void CalculatorKeypad::insertBracket() {
    // Only the text left of the caret decides, without blanks at its end: "2 * " gets an opening
    // bracket, "(3 + 4" a closing one. Behind a letter or a closing bracket nothing is inserted.
    const QString before = expression_.text().left(expression_.cursorPosition()).trimmed();
    if (before.isEmpty() || QStringView(u"(*+-/=").contains(before.back())) {
        insertAtCaret(expression_, "(");
    } else if (before.back().isDigit()) {
        insertAtCaret(expression_, ")");
    }
}

}  // namespace gridman
