/*
 * Lets the user choose what the new grid holds where the query is true and where it is false, then
 * runs the engine. Two cards with the same controls hold the choices, and the output format
 * switches both between numbers with continuous grids and class names with classified grids.
 * Finishing checks the logic, the class names and the output name in that order and stops at the
 * first that fails. After a completed run the conditions are recorded with the new table.
 */
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/analysis/query/query_form.h"
#include "ui/frame/forms/field_limits.h"
#include "ui/frame/forms/grid_list.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/start_folder.h"
#include "ui/frame/session/engines.h"
#include "ui/grids/legends/class_label.h"

namespace gridman {
namespace {

using platform::ui::toAnsi;

constexpr int helpTopic = 1648;
// A ColourRef has red in its lowest byte and green in the next: 255 is 0x0000FF, 65280 is
// 0x00FF00.
constexpr platform::ui::ColourRef green = 65280;
constexpr platform::ui::ColourRef red = 255;
/// From ten times this on, a negative value would be taken for null.
constexpr double largestValue = 1e36;

/// A failure is no reason to withhold the grid.
void recordConditions(const GridQuery& query, const std::string& table) {
    // Keys count from 1, with one entry for each row; a group in brackets is a single entry with
    // its whole text.
    int number = 0;
    for (const GridQuery::Row& recorded : query.rows()) {
        const std::string key = "\\lu\\Grid Query\\Condition " + std::to_string(++number);
        EngineBindings.luAddMetaData(table.c_str(), key.c_str(), toAnsi(recorded.text).c_str());
    }
}

}  // namespace

OutcomeFields::OutcomeFields(bool isTrue, QWidget* parent) : QWidget(parent) {
    const QString side = isTrue ? "True" : "False";
    const std::pair<QWidget*, const char*> named[] = {
        {UseValue, "Value"}, {NumberEdit, "Number"}, {ClassEdit, "Class"}, {ColourButton, "Colour"},
        {UseGrid, "Grid"},   {GridBox, "GridBox"},   {UseNull, "Null"},
    };
    for (const auto& [field, name] : named) field->setObjectName(side + name);
    layOut(isTrue);

    UseValue->setChecked(true);
    NumberEdit->setAllowNegative(true);
    NumberEdit->setRange(-largestValue, largestValue, [] { notice("A grid cannot hold a value of that size."); });
    // Left as proposed, the result is 1 where the conditions hold and 0 elsewhere.
    propose(NumberEdit, isTrue ? 1 : 0);
    ClassEdit->setText(TranslateText(side));
    ColourButton->setColor(platform::ui::toQColor(isTrue ? green : red));
    for (QRadioButton* choice : {UseValue, UseGrid, UseNull}) {
        connect(choice, &QRadioButton::clicked, this, [this] { enableFields(); });
    }
    connect(ColourButton, &QPushButton::clicked, this, [this] {
        platform::ui::runReported([this] {
            // If no colour comes back, the button keeps the one it has.
            if (const auto chosen = platform::ui::chooseColour(ColourButton->Color())) ColourButton->setColor(*chosen);
        });
    });
}

void OutcomeFields::layOut(bool isTrue) {
    constexpr int indent = 22;
    const auto indented = [](QLayout* content) {
        content->setContentsMargins(indent, 0, 0, 0);
        return content;
    };
    // Both cards stand on one page, so their access keys must differ: "Use &value" answers to
    // Alt+V, "Use va&lue" to Alt+L.
    UseValue->setText(isTrue ? "Use &value" : "Use va&lue");
    UseGrid->setText(isTrue ? "&Get value from" : "Get value fro&m");
    UseNull->setText(isTrue ? "&Use NULL" : "Use &NULL");
    ValueField->addWidget(NumberEdit);
    ValueField->addWidget(ClassEdit);
    ValueField->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    QLayout* value = row({grow(ValueField), fields({{isTrue ? "C&olour:" : "Colou&r:", ColourButton}})});
    setLayout(column({group(isTrue ? "When true" : "When false",
                            column({UseValue, indented(value), UseGrid, indented(row({grow(GridBox)})), UseNull}))}));
    // Has to follow setLayout, as layout() is null before it.
    layout()->setContentsMargins({});
}

// Runs at each change of format and also brings a new card into its first consistent state, as the
// constructor itself doesn't call enableFields.
void OutcomeFields::offer(bool classified) {
    ValueField->setCurrentWidget(classified ? ClassEdit : static_cast<QLineEdit*>(NumberEdit));
    FillGridComboBox(GridBox, classified ? GridKinds::Classified : GridKinds::Continuous);
    UseGrid->setEnabled(GridBox->count() > 0);
    // With no open grid of the kind, the grid choice is greyed out; if it was the chosen one, the
    // card falls back to the value.
    if (UseGrid->isChecked() && !UseGrid->isEnabled()) UseValue->setChecked(true);
    // setChecked doesn't emit clicked, so the fields have to be brought in line here.
    enableFields();
}

void OutcomeFields::enableFields() {
    ValueField->setEnabled(UseValue->isChecked());
    // outcome reads this state to decide whether the number counts, so it is more than a matter of
    // looks.
    NumberEdit->setEnabled(!namesClass());
    enableField(ColourButton, UseValue->isChecked());
    GridBox->setEnabled(UseGrid->isChecked());
}

QueryOutcome OutcomeFields::outcome() const {
    // A widget also counts as disabled while its parent is, so the number is 0 for a grid, for
    // null and for a class name. The cast rounds to the precision of a float: 0.1 is passed on as
    // about 0.1000000015. Class name and colour are filled in for each mode, used or not.
    return {.mode = UseValue->isChecked()  ? spatial::QueryWriteValue
                    : UseGrid->isChecked() ? spatial::QueryWriteGrid
                                           : spatial::QueryWriteNull,
            .value = NumberEdit->isEnabled() ? static_cast<float>(NumberEdit->Value()) : 0,
            .grid = UseGrid->isChecked() ? selectedGrid(GridBox) : nullptr,
            .className = toAnsi(ClassEdit->text().trimmed()),
            .colour = platform::ui::toColourRef(ColourButton->Color())};
}

QueryOutputPage::QueryOutputPage(TGridSelect& wizard)
    : WizardPage(wizard, "OutputPage", "Output Results"), wizard_(wizard) {
    platform::ui::setHelpTopic(this, helpTopic);
    // The wizard creates its extents page after this one, so the pointer is read at the click and
    // must not be used while this constructor runs.
    QPushButton* extents = button("ExtentsButton2", "E&xtents...", [this] { wizard_.ExtentsPage->openFrom(this); });
    QPushButton* back = backButton("BackButton", [this] { wizard_.ConditionsPage->open(); });
    QPushButton* finish = finishButton("FinishButton", [this] { FinishClick(); });
    setContent("Choose what the new grid holds where the conditions are met, and where they are not.",
               {FormatGroup, row({grow(WhenTrue), grow(WhenFalse)}), fields({{"File n&ame:", NameEdit, BrowseButton}})},
               buttonRow({back, finish, cancelButton()}, {extents}));
    const std::string folder = startFolder(CurrentGrid() ? CurrentGrid()->tablePath : "");
    NameEdit->setText(platform::ui::toQt(freeOutputName(folder + "GridSelectResults.tab")));
    form.bindBrowse(BrowseButton, NameEdit);
    form.on(FormatGroup->buttons(), &QButtonGroup::idClicked, [this] { FormatClick(); });
    // Nobody has clicked yet, so the lists of grids and the enabled fields are set up by this
    // call.
    FormatClick();
}

// The index of the pressed button serves as the engine's format code, here and in run, so the
// order of the buttons must follow those codes.
void QueryOutputPage::FormatClick() {
    for (OutcomeFields* side : {WhenTrue, WhenFalse}) side->offer(FormatGroup->ItemIndex() == spatial::QueryClassified);
}

void QueryOutputPage::FinishClick() {
    // On failure checkLogic has already shown the reason and opened the conditions page.
    if (!wizard_.checkLogic()) return;
    for (const OutcomeFields* side : {WhenTrue, WhenFalse}) {
        // A class name matters only on a card that writes it; text left behind under another
        // choice doesn't stop the run.
        const char* refusal = side->namesClass() ? refusalOfClassName(side->ClassEdit->text()) : nullptr;
        if (refusal) return form.refuse(refusal, side->ClassEdit);
    }
    const std::optional<std::string> table = form.outputName(NameEdit);
    if (!table) return;
    const RunOutcome outcome = run(*table);
    // Conditions are recorded only after a completed run, while finishRun is told of every
    // outcome.
    if (outcome == RunOutcome::Done) recordConditions(wizard_.query, *table);
    form.finishRun(outcome, *table);
}

RunOutcome QueryOutputPage::run(const std::string& table) const {
    const QueryExtent& extent = wizard_.extent;
    const std::vector<std::uint16_t> logic = wizard_.query.logic();
    // Free slots are passed too, since the codes find a condition by its position; leaving them
    // out would shift the rest.
    const std::span<const GridQueryCondition> conditions = wizard_.query.conditions();
    // The engine gets raw pointers into the class names, the codes and the slots, so these locals
    // must live until runEngine returns.
    const QueryOutcome ifTrue = WhenTrue->outcome();
    const QueryOutcome ifFalse = WhenFalse->outcome();
    return runEngine("Selecting From Grids", [&] {
        return EngineBindings.luGridQueryVarA(
            table.c_str(), "Test Conditional Select", extent.cellSize, extent.xmin, extent.xmax, extent.ymin,
            extent.ymax, logic.data(), static_cast<std::int32_t>(conditions.size()), conditions.data(),
            static_cast<std::uint16_t>(FormatGroup->ItemIndex()), wizard_.trimsNulls ? 1 : 0, ifTrue.mode, ifTrue.value,
            ifTrue.grid, ifTrue.className.c_str(), ifTrue.colour, ifFalse.mode, ifFalse.value, ifFalse.grid,
            ifFalse.className.c_str(), ifFalse.colour, luUpdateProgress);
    });
}

}  // namespace gridman
