#include "platform/ui/layout.h"

#include <algorithm>

#include "platform/ui/look.h"

namespace platform::ui {
namespace {

constexpr int rowSpacing = 8;
constexpr int columnSpacing = 10;
constexpr int lineSpacing = 6;

enum FieldColumn { CaptionColumn, ControlColumn, BehindColumn, FieldColumnCount };

/// Marks the grids whose captions `column` lines up.
class FieldGrid : public QGridLayout {
public:
    int captionWidth = 0;
};

void append(QBoxLayout& box, const LayoutItem& item) {
    if (item.widget) {
        box.addWidget(item.widget, item.share);
    } else if (item.layout) {
        box.addLayout(item.layout, item.share);
    } else {
        box.addStretch(item.share);
    }
}

QBoxLayout* boxOf(QBoxLayout::Direction direction, int spacing, const std::vector<LayoutItem>& items) {
    auto* box = new QBoxLayout(direction);
    box->setSpacing(spacing);
    for (const LayoutItem& item : items) append(*box, item);
    return box;
}

void put(QGridLayout& grid, const LayoutItem& item, int line, int first, int columns) {
    if (item.widget) grid.addWidget(item.widget, line, first, 1, columns);
    if (item.layout) grid.addLayout(item.layout, line, first, 1, columns);
    if (item.share > 0) grid.setRowStretch(line, item.share);
}

QWidget* firstWidget(const LayoutItem& item) {
    if (item.widget || !item.layout) return item.widget;
    for (int index = 0; index < item.layout->count(); ++index) {
        QLayoutItem* inner = item.layout->itemAt(index);
        if (QWidget* found = inner->widget() ? inner->widget() : firstWidget(inner->layout())) return found;
    }
    return nullptr;
}

/// The field grids that begin at the left edge of `layout`, each with its distance from that edge.
void collectGrids(QLayout* layout, int indent, std::vector<std::pair<FieldGrid*, int>>& grids) {
    constexpr int groupIndent = 13;
    if (auto* grid = dynamic_cast<FieldGrid*>(layout)) {
        if (grid->captionWidth > 0) grids.emplace_back(grid, indent);
        return;
    }
    const auto* box = qobject_cast<QBoxLayout*>(layout);
    if (!box || box->direction() != QBoxLayout::TopToBottom) return;
    for (int index = 0; index < box->count(); ++index) {
        QLayoutItem* item = box->itemAt(index);
        if (const auto* card = qobject_cast<QGroupBox*>(item->widget())) {
            collectGrids(card->layout(), indent + groupIndent, grids);
        } else {
            collectGrids(item->layout(), indent, grids);
        }
    }
}

void alignCaptions(QBoxLayout& box) {
    std::vector<std::pair<FieldGrid*, int>> grids;
    collectGrids(&box, 0, grids);
    int edge = 0;
    for (const auto& [grid, indent] : grids) edge = std::max(edge, indent + grid->captionWidth);
    for (const auto& [grid, indent] : grids) grid->setColumnMinimumWidth(CaptionColumn, edge - indent);
}

bool usesMoreHeight(const QLayout& layout) {
    return layout.expandingDirections().testFlag(Qt::Vertical);
}

/// `content` at the top of a widget that may be taller than it needs.
QLayout* asLayout(LayoutItem content) {
    QBoxLayout* box = column({grow(content)});
    if (content.layout && !usesMoreHeight(*content.layout) && content.share == 0) {
        box->setStretch(0, 0);
        box->setAlignment(Qt::AlignTop);
    }
    return box;
}

void setTextColour(QLabel& label, const QColor& colour) {
    QPalette palette = label.palette();
    palette.setColor(QPalette::Active, QPalette::WindowText, colour);
    palette.setColor(QPalette::Inactive, QPalette::WindowText, colour);
    label.setPalette(palette);
}

QWidget* rule() {
    auto* line = new QWidget;
    line->setFixedHeight(1);
    line->setAutoFillBackground(true);
    line->setPalette(QPalette(colours::line, colours::line));
    return line;
}

}  // namespace

LayoutItem grow(LayoutItem item, int share) {
    item.share = share;
    return item;
}

LayoutItem stretch() {
    return grow({});
}

QBoxLayout* column(const std::vector<LayoutItem>& items) {
    QBoxLayout* box = boxOf(QBoxLayout::TopToBottom, columnSpacing, items);
    alignCaptions(*box);
    return box;
}

QBoxLayout* row(const std::vector<LayoutItem>& items) {
    return boxOf(QBoxLayout::LeftToRight, rowSpacing, items);
}

Field::Field(const QString& caption, LayoutItem control, LayoutItem behind)
    : Field(new QLabel(caption), control, behind) {}

Field::Field(QLabel* caption, LayoutItem control, LayoutItem behind)
    : caption(caption), control(control), behind(behind) {
    caption->setBuddy(firstWidget(control));
}

QGridLayout* fields(std::initializer_list<Field> lines) {
    auto* grid = new FieldGrid;
    grid->setHorizontalSpacing(rowSpacing);
    grid->setVerticalSpacing(lineSpacing);
    grid->setColumnStretch(ControlColumn, 1);
    int line = 0;
    for (const Field& field : lines) {
        if (field.caption) {
            const bool hasBehind = field.behind.widget || field.behind.layout;
            grid->addWidget(field.caption, line, CaptionColumn);
            grid->captionWidth = std::max(grid->captionWidth, field.caption->sizeHint().width());
            put(*grid, field.control, line, ControlColumn, hasBehind ? 1 : 2);
            put(*grid, field.behind, line, BehindColumn, 1);
        } else {
            put(*grid, field.control, line, CaptionColumn, FieldColumnCount);
        }
        ++line;
    }
    return grid;
}

QBoxLayout* captioned(const QString& caption, LayoutItem control) {
    auto* label = new QLabel(caption);
    label->setBuddy(firstWidget(control));
    return boxOf(QBoxLayout::TopToBottom, 4, {label, control});
}

QGroupBox* group(const QString& title, LayoutItem content) {
    auto* card = new QGroupBox(title);
    card->setLayout(asLayout(content));
    card->layout()->setContentsMargins(10, 8, 10, 8);
    QFont titleFont = card->font();
    titleFont.setBold(true);
    const int titleWidth = QFontMetrics(titleFont).horizontalAdvance(title);
    static_cast<QBoxLayout*>(card->layout())->addStrut(titleWidth - 20);
    return card;
}

QWidget* tabPage(LayoutItem content) {
    auto* page = new QWidget;
    page->setLayout(asLayout(content));
    return page;
}

QWidget* panel(LayoutItem content) {
    QWidget* page = tabPage(content);
    page->layout()->setContentsMargins({});
    return page;
}

QBoxLayout* buttonRow(const std::vector<LayoutItem>& closing, const std::vector<LayoutItem>& others) {
    QBoxLayout* buttons = row(others);
    buttons->addStretch(1);
    for (const LayoutItem& item : closing) append(*buttons, item);
    QBoxLayout* foot = column({rule(), buttons});
    foot->setContentsMargins(0, 4, 0, 0);
    return foot;
}

QBoxLayout* heading(const QString& title, const QString& explanation) {
    auto* label = new QLabel(title);
    QFont font = label->font();
    font.setPointSizeF(font.pointSizeF() * 1.35);
    font.setBold(true);
    label->setFont(font);
    setTextColour(*label, colours::accent);
    QBoxLayout* head = boxOf(QBoxLayout::TopToBottom, 3, {label});
    if (!explanation.isEmpty()) head->addWidget(hint(explanation));
    head->setContentsMargins(0, 0, 0, 4);
    return head;
}

QLabel* hint(const QString& text) {
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    setTextColour(*label, colours::quietText);
    return label;
}

}  // namespace platform::ui
