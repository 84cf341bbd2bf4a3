/*
 * Compiles what the user types over open grids and named numbers, and gives a number or a new
 * grid. An edit or a change of the variables runs showPreview, which compiles with variables of
 * its own and leaves Parser alone. OK fills Parser afresh and compiles there; calculate then shows
 * a number if no grid is used, or makeGrid builds steps, asks for a name and runs the engine.
 * Faults carry places in the text, which formula keeps equal to places in ExpressionEdit.
 */
#include "ui/analysis/calculator/calculator_form.h"

#include <QAction>
#include <algorithm>

#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/look.h"
#include "platform/ui/number_text.h"
#include "platform/ui/placement.h"
#include "ui/analysis/calculator/calculator_save_form.h"
#include "ui/analysis/calculator/expression_file.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr int helpTopic = 2313;
/// What a grid's cell holds; the engine puts the grid's values in its place.
constexpr double gridPlaceholder = -999;
constexpr QColor faultColour{0xb3, 0x26, 0x1e};

platform::ui::FileDialog expressionFileDialog(const QString& title) {
    return {.title = TranslateText(title),
            .filter = TranslateText("Expression List files (*.exp)|*.exp"),
            .defaultExtension = "exp",
            .folder = LastOutputDirectory,
            .name = "*.exp"};
}

QString resultText(double value) {
    constexpr int leastWidth = 5;
    return TranslateText("The result is: ") + platform::ui::fixedText(value, DecimalPlaces).rightJustified(leastWidth);
}

// Looks the grid up anew at each call; the result is null if it has been closed since it was
// listed.
const GridHeader* openGridOf(const CalculatorVariable& variable) {
    const std::vector<GridHeader*> grids = openGrids().all();
    // A classified grid of the same name has the same table path.
    const auto found = std::ranges::find_if(grids, [&variable](const GridHeader* grid) {
        return grid->isContinuous() && grid->tablePath == variable.tablePath;
    });
    return found != grids.end() ? *found : nullptr;
}

}  // namespace

TGridMath::TGridMath() : ToolForm("Calculator", helpTopic) {
    layOut();
    Keypad->onGrid = [this] { handle([this] { GridButtonClick(); }); };
    on(ExpressionEdit, &QLineEdit::textChanged, [this] { showPreview(); });
    on(VariableView, &QTreeWidget::itemDoubleClicked, [this] { GridButtonClick(); });
    on(VariableView, &QTreeWidget::itemSelectionChanged, [this] { showSelection(); });
    on(VariableView, &VariableList::variablesChanged, [this] {
        showSelection();
        showPreview();
    });
    // This command has to be bound first: showSelection takes the first menu action for the one
    // that needs no selection.
    bindVariableCommand(NewButton, "New Item...", &VariableList::addNumber);
    bindVariableCommand(ModifyButton, "Modify...", &VariableList::modifySelected);
    bindVariableCommand(DeleteButton, "Delete", &VariableList::deleteSelected);
    bind(LoadButton, [this] { LoadButtonClick(); });
    bind(SaveButton, [this] { SaveButtonClick(); });
    // OK carries no modal result of its own, because a number or a fault leaves the calculator
    // open; makeGrid sets the result after a run.
    bindDefault(OkButton, ModalResult::None, [this] { OkButtonClick(); });
    bindCancel(CancelButton);
}

void TGridMath::layOut() {
    QFont large = ExpressionEdit->font();
    large.setPointSizeF(large.pointSizeF() * 1.25);
    ExpressionEdit->setFont(large);
    ExpressionEdit->setTextMargins(2, 3, 2, 3);
    PreviewLabel->setTextFormat(Qt::PlainText);
    PreviewLabel->setTextInteractionFlags(Qt::TextSelectableByMouse);
    PreviewLabel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);  // typing must not resize the form
    VariableView->setContextMenuPolicy(Qt::ActionsContextMenu);
    QBoxLayout* variables = column({
        grow(captioned("&Variables:", VariableView)),
        row({NewButton, ModifyButton, DeleteButton, stretch()}),
    });
    QBoxLayout* keys = column({
        captioned("Keys:", Keypad),
        hint("You can also type ^ for a power, DIV and MOD for whole numbers, Cotan() and PI."),
        stretch(),
    });
    setContent(column({
                   captioned("&Expression:", ExpressionEdit),
                   PreviewLabel,
                   grow(row({grow(variables), keys})),
                   buttonRow({OkButton, CancelButton}, {LoadButton, SaveButton}),
               }),
               {800, 0});
}

// The menu entry clicks the button and does not call the command, so both go one way and a
// disabled button also stops the entry.
void TGridMath::bindVariableCommand(QPushButton* button, const QString& menuText, void (VariableList::*command)()) {
    bind(button, [this, command] { (VariableView->*command)(); });
    connect(VariableView->addAction(TranslateText(menuText)), &QAction::triggered, button, &QPushButton::click);
}

void TGridMath::FormShow() {
    VariableView->listOpenGrids();
    ExpressionEdit->setFocus();
}

void TGridMath::FormHide() {
    viewer_.reset();
}

void TGridMath::showSelection() {
    const bool hasSelection = VariableView->selected() != nullptr;
    ModifyButton->setEnabled(hasSelection);
    DeleteButton->setEnabled(hasSelection);
    // The first action, "New Item...", works without a selection and is left out; sliced(1) needs
    // at least that one to be there.
    for (QAction* onSelection : VariableView->actions().sliced(1)) onSelection->setEnabled(hasSelection);
}

void TGridMath::GridButtonClick() {
    const CalculatorVariable* variable = VariableView->selected();
    if (!variable) return notice("No grid has been selected");
    insertAtCaret(*ExpressionEdit, variable->alias);
}

void TGridMath::SaveButtonClick() {
    if (ExpressionEdit->text().isEmpty()) return refuse("There is no expression", ExpressionEdit);
    const auto path = platform::ui::chooseFileToSave(expressionFileDialog("Save Expression As"));
    if (!path) return;
    rememberDirectoryOf(*path);
    // Adds to the list, so a chosen file keeps its earlier expressions. A name such as "list.txt"
    // becomes "list.exp".
    appendExpression(platform::replaceExtension(*path, ".exp"), ExpressionEdit->text());
}

void TGridMath::LoadButtonClick() {
    const auto path = platform::ui::chooseFileToOpen(expressionFileDialog("Load Expression"));
    if (!path) return;
    const QStringList expressions = readExpressions(*path);
    if (!viewer_) viewer_ = std::make_unique<TMathExpressionViewer>(std::bind_front(&TGridMath::useLoaded, this));
    viewer_->setExpressions(expressions);
    viewer_->showModeless(this);
    viewer_->move(frameGeometry().topRight());
    platform::ui::fitOnScreen(*viewer_);
}

void TGridMath::useLoaded(const QString& expression, TMathExpressionViewer::Use use) {
    if (use == TMathExpressionViewer::Use::AsWhole) ExpressionEdit->clear();
    insertAtCaret(*ExpressionEdit, expression);
}

/// The text with blanks in place of all up to the first "=", so that places in it are places in the field.
QString TGridMath::formula() const {
    const QString typed = ExpressionEdit->text();
    // For "x = A + 1", the 9 characters lose their first 3 and get 3 blanks in front, so "A" stays
    // at index 4. Without a "=", indexOf gives -1, the cut starts at 0 and the whole text remains.
    return typed.sliced(typed.indexOf('=') + 1).rightJustified(typed.size());
}

// Filters a copy of the variable list, so a grid used twice comes once and the order is that of
// the list, not of the expression. Names are compared in upper case, as usedVariables holds them.
std::vector<CalculatorVariable> TGridMath::gridsIn(const Expression& expression) const {
    std::vector<CalculatorVariable> grids = VariableView->variables();
    std::erase_if(grids, [&expression](const CalculatorVariable& variable) {
        return !variable.isGrid() || !expression.usedVariables().contains(upperCaseName(variable.alias));
    });
    return grids;
}

void TGridMath::showPreview() {
    QColor colour = platform::ui::colours::quietText;
    try {
        PreviewLabel->setText(outlook());
    } catch (const EMathParserError& error) {
        PreviewLabel->setText(describe(error.fault()));
        colour = faultColour;
    }
    QPalette ink = PreviewLabel->palette();
    ink.setColor(QPalette::WindowText, colour);
    PreviewLabel->setPalette(ink);
    // The label's width ignores its text, so a long message can be cut off; the tip shows it in
    // full.
    PreviewLabel->setToolTip(PreviewLabel->text());
}

QString TGridMath::outlook() const {
    if (ExpressionEdit->text().isEmpty()) return TranslateText("For example: (Grid1 - Grid2) * 0.5");
    // Bindings are keyed by the address of a value in here, so this has to outlive the expression,
    // and both loops must use the same upper-case names.
    Variables cells;
    for (const CalculatorVariable& variable : VariableView->variables()) {
        cells[upperCaseName(variable.alias)] = variable.value;
    }
    const Expression expression = Expression::compile(formula(), {cells});
    QStringList names;
    GridBindings bindings;
    for (const CalculatorVariable& grid : gridsIn(expression)) {
        names << grid.alias + " = " + grid.caption;
        // The id 0 only fills the place, as the steps built from these bindings are thrown away.
        bindings[&cells[upperCaseName(grid.alias)]] = 0;
    }
    if (names.isEmpty()) return resultText(expression.value());
    gridCalcSteps(expression, bindings);  // for what it refuses
    return TranslateText("The result is a new grid, from ") + names.join(", ");
}

// Places count from 0 and the message from 1: a fault over "foo" in "2 * foo" begins at 4 and is
// reported at character 5. An empty place is reported as the end of the text.
QString TGridMath::describe(const ExpressionFault& fault) const {
    constexpr int longestQuote = 24;
    if (fault.place.size() == 0) return TranslateText("At the end: ") + fault.reason;
    QString quote = ExpressionEdit->text().mid(fault.place.begin, fault.place.size());
    if (quote.size() > longestQuote) quote = quote.first(longestQuote) + "...";
    // The quote is filled in last and the reason is added behind, so a "%1" in either is not taken
    // for a marker.
    return TranslateText("At character %1, \"%2\": ").arg(fault.place.begin + 1).arg(quote) + fault.reason;
}

void TGridMath::pointAt(const ExpressionFault& fault) {
    ExpressionEdit->setFocus();
    ExpressionEdit->setCursorPosition(fault.place.begin);
    if (fault.place.size() > 0) ExpressionEdit->setSelection(fault.place.begin, fault.place.size());
}

void TGridMath::OkButtonClick() {
    if (ExpressionEdit->text().isEmpty()) return;
    // Parser lives as long as the form, and the list may have changed since the last OK, so old
    // names have to go.
    Parser.RemoveAllVariables();
    for (const CalculatorVariable& variable : VariableView->variables()) {
        Parser.AddVariable(variable.alias, variable.isGrid() ? gridPlaceholder : variable.value);
    }
    Parser.CompileExpression(formula());
    // No message is needed here, as the preview already gives the reason for a fault in the text.
    if (const std::optional<ExpressionFault>& fault = Parser.CompileFailed()) return pointAt(*fault);
    try {
        calculate();
    } catch (const EMathParserError& error) {
        plainNotice(error.message() + '\n' + describe(error.fault()));
        pointAt(error.fault());
    }
}

void TGridMath::calculate() {
    const std::vector<CalculatorVariable> grids = gridsIn(Parser.compiled());
    if (grids.empty()) return plainNotice(resultText(Parser.Value()));
    // makeGrid uses the result of openGridOf without a null test and relies on this check.
    if (!std::ranges::all_of(grids, openGridOf)) return refuse("There are unresolved variables");
    makeGrid(grids);
}

void TGridMath::makeGrid(const std::vector<CalculatorVariable>& grids) {
    GridBindings bindings;
    for (const CalculatorVariable& grid : grids) {
        // OkButtonClick has added these names already; this call is for the key that ties the
        // compiled variable to the grid's id.
        bindings[Parser.AddVariable(grid.alias, gridPlaceholder)] = openGridOf(grid)->gridId;
    }
    // Made before the dialog opens, so an expression that cannot be turned into steps is refused
    // before the user fills in a name.
    std::vector<spatial::GridCalcStep> steps = gridCalcSteps(Parser.compiled(), bindings);

    TGridMathDlg saveDialog(ExpressionEdit->text(),
                            freeOutputName(platform::folderOf(grids.back().tablePath) + "GridMath_Result.tab"));
    if (saveDialog.showModal() != ModalResult::Ok) return;
    // The engine gets pointers into these strings, so they have to live until runEngine returns.
    const TGridMathDlg::Output output = saveDialog.output();
    const RunOutcome outcome = runEngine("Generating new grid from the expression", [&] {
        return EngineBindings.luGridCalculator(steps.data(), output.table.c_str(), output.description.c_str(),
                                               output.zUnits.c_str(), static_cast<std::uint8_t>(output.zUnitCode),
                                               luUpdateProgress);
    });
    setModalResult(ModalResult::Ok);
    finishRun(outcome, output.table);
}

}  // namespace gridman

/// The path is not used: the calculator offers all open grids.
LU_EXPORT void callCalcGateMode(const char* /*path*/) {
    using namespace gridman;
    runEntry({}, [] {
        if (openGrids().count() == 0) return notice("No open grids to calculate with");
        // Stays empty when the constructor fails, and then no form is shown.
        std::optional<TGridMath> calculator;
        runGuarded("Error in calculator create", [&] { calculator.emplace(); });
        if (calculator) calculator->showModal();
    });
}
