// Where the controls of the variogram display stand, what they accept and whom they call.
#include <QKeyEvent>

#include "platform/ui/scroll_page.h"
#include "ui/frame/forms/field_limits.h"
#include "ui/interpolation/variogram/variogram_form.h"

namespace gridman {
namespace {

QLabel* columnTitle(const QString& text, const QString& tip) {
    auto* title = new QLabel(text);
    title->setToolTip(tip);
    return title;
}

QLayout* structureTable(const std::vector<StructureRow>& structures) {
    auto* table = new QGridLayout;
    table->setVerticalSpacing(3);
    auto addLine = [table, line = 0](const QWidgetList& cells) mutable {
        for (int place = 0; place < cells.size(); ++place) table->addWidget(cells[place], line, place);
        ++line;
    };
    addLine({
        columnTitle("Variogram model:", "The model is the sum of the nugget and of these structures"),
        columnTitle("Range/ Power:", "The range along the angle; for a power model the exponent"),
        columnTitle("Sill / Slope:", "What the structure adds to the nugget; for a power model the slope"),
        columnTitle("Angle:", "The direction along which the range holds"),
        columnTitle("Anisotropy:", "The range across the angle, divided by the range along it"),
    });
    for (const StructureRow& one : structures) addLine({one.Model, one.Range, one.Sill, one.Angle, one.Anisotropy});
    for (int place = 0; const int share : {3, 3, 3, 2, 2}) table->setColumnStretch(place++, share);
    return table;
}

}  // namespace

void TVariogramDisplay::layOut() {
    PESGraph1->setMinimumSize(440, 260);
    Button5->hide();
    setContent(column({
        grow(new platform::ui::ScrollPage(column({grow(row({grow(PESGraph1), directionsCard()})), modelCard()}))),
        buttonRow({Button2, Button4, Button5}, {new QLabel("Drag in the graph to zoom, right-click for its menu.")}),
    }));
    resize(1040, 660);
}

QGroupBox* TVariogramDisplay::directionsCard() {
    QBoxLayout* settings = column({
        fields({{"&Lag distance:", DoubleEdit46}, {"&Directions:", DoubleEdit3}}),
        row({captioned("Acti&ve:", DoubleEdit7), captioned("&Angle:", DoubleEdit11),
             captioned("&Tolerance:", DoubleEdit15)}),
        grow(PaintBox1),
        row({grow(GraphState), Button1}),
    });
    settings->setSpacing(6);
    QGroupBox* card = group("Lags and directions", settings);
    card->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    return card;
}

QGroupBox* TVariogramDisplay::modelCard() {
    PEPGraph1->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Ignored);
    PEPGraph1->setMinimumWidth(100);
    QBoxLayout* whole = column({captioned("&Nugget:", DoubleEdit25), CheckBox1, stretch(), Button3});
    QBoxLayout* content = row({whole, grow(structureTable(Structures)), PEPGraph1});
    content->setSpacing(16);
    QGroupBox* card = group("Model", content);
    card->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    return card;
}

void TVariogramDisplay::connectDirections() {
    for (TDoubleEdit* edit : {DoubleEdit3, DoubleEdit7, DoubleEdit11, DoubleEdit15}) edit->setIntegerMode(true);
    DoubleEdit3->setRange(1, semivar::maxDirections, [] { notice("Value must be between 1 and 6 inclusive."); });
    DoubleEdit7->setRange(1, 1, [this] {
        plainNotice(TranslateText("Active index must be between 1 and ") + QString::number(directions_.count) +
                    TranslateText(" inclusive."));
    });
    DoubleEdit11->setRange(0, 360, [] { notice("Angle must be between 0 and 360 inclusive."); });
    DoubleEdit15->setRange(1, 90, [] { notice("Tolerance must be bewteen 1 and 90 inclusive."); });
    DoubleEdit46->OnVerifyValue = [this](double, double distance) { return acceptsLagDistance(distance); };

    DoubleEdit3->OnValueChanged = [this] { DoubleEdit3ValueChanged(); };
    DoubleEdit7->OnValueChanged = [this] { DoubleEdit7ValueChanged(); };
    DoubleEdit11->OnValueChanged = [this] { DoubleEdit11ValueChanged(); };
    DoubleEdit15->OnValueChanged = [this] { DoubleEdit15ValueChanged(); };
    DoubleEdit46->OnValueChanged = [this] { DoubleEdit46ValueChanged(); };
    bind(Button1, [this] { Button1Click(); });
}

void TVariogramDisplay::connectModel() {
    const auto update = [this] { UpdateModelCurve(); };
    refuseBelow(DoubleEdit25, 0, "Nugget cannot be less than 0");
    DoubleEdit25->OnValueChanged = update;
    for (StructureRow& structure : Structures) {
        on(structure.Model, &QComboBox::currentIndexChanged, [this, &structure] { ModelListChange(structure); });
        on(structure.Angle, &QComboBox::currentIndexChanged, update);
        for (TDoubleEdit* edit : {structure.Range, structure.Sill, structure.Anisotropy}) edit->OnValueChanged = update;
    }
    on(CheckBox1, &QCheckBox::toggled, [this] { CheckBox1Click(); });
    bind(Button3, [this] { Button3Click(); });
}

void TVariogramDisplay::connectGraphMenu() {
    const auto addItem = [this](const char* caption, Handler handler) {
        QAction* item = PopupMenu1->addAction(TranslateText(caption));
        on(item, &QAction::triggered, std::move(handler));
        return item;
    };
    addItem("Maximize", [this] { PESGraph1->showMaximisedView(); });
    monochromeItem_ = addItem("MonoChrome Display", [this] { MonoChromeDisplayClick(); });
    addItem("Undo Zoom", [this] { PESGraph1->undoZoom(); });
    PESGraph1->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(PESGraph1, &QWidget::customContextMenuRequested, this,
            [this](const QPoint& place) { PopupMenu1->popup(PESGraph1->mapToGlobal(place)); });
}

void TVariogramDisplay::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    auto* edit = dynamic_cast<TDoubleEdit*>(focusWidget());
    if (event->keyCombination() == (Qt::SHIFT | Qt::Key_F10)) {
        PopupMenu1->popup(PESGraph1->mapToGlobal(PESGraph1->rect().center()));
    } else if (isEnter && edit) {
        // Whoever tries out a number wants to see its effect, not to leave.
        handle([this, edit] {
            const bool setsLags = edit->parent() == Button1->parent();
            if (edit->CommitText() && setsLags) Button1Click();
            edit->selectAll();
        });
    } else {
        ToolForm::keyPressEvent(event);
    }
}

}  // namespace gridman
