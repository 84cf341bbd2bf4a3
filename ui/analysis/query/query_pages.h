#pragma once

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>
#include <QTreeWidget>
#include <optional>
#include <string>

#include "platform/door.h"
#include "ui/analysis/query/grid_query.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/frame/forms/wizard_form.h"
#include "ui/frame/session/open_grids.h"

/// The three pages of the grid query.
namespace gridman LU_DOOR {

class TGridSelect;

/// "Enter Query Conditions": the open grids, and the clauses that the user builds on them.
class QueryConditionsPage : public WizardPage {
public:
    explicit QueryConditionsPage(TGridSelect& wizard);

    void NewClick();
    void InsertClick();
    void EditClick();
    void RemoveClick();
    void ClearClick();
    void BracketClick();
    void AndOrClick();
    void VerifyClick();
    void NextClick();

    QTreeWidget* GridList = control<QTreeWidget>("GridList");
    QTreeWidget* ConditionList = control<QTreeWidget>("ConditionList");
    ValueLabel* ProjectionLabel = control<ValueLabel>("ProjectionLabel");
    QPushButton* NewButton = button("NewButton", "Ne&w...", [this] { NewClick(); });
    QPushButton* InsertButton = button("InsertButton", "&Insert...", [this] { InsertClick(); });
    QPushButton* EditButton = button("EditButton", "&Edit...", [this] { EditClick(); });
    QPushButton* RemoveButton = button("RemoveButton", "Re&move", [this] { RemoveClick(); });
    QPushButton* ClearButton = button("ClearButton", "&Clear", [this] { ClearClick(); });
    QPushButton* BracketButton = button("BracketButton", "&(             )", [this] { BracketClick(); });
    QPushButton* AndOrButton = button("AndOrButton", "&And / Or", [this] { AndOrClick(); });
    QPushButton* VerifyButton = button("VerifyButton", "&Verify", [this] { VerifyClick(); });
    QPushButton* ExtentsButton = control<QPushButton>("ExtentsButton", "E&xtents...");
    QPushButton* NextButton = nextButton("NextButton", [this] { NextClick(); });

private:
    void layOut();
    void listGrids();
    void addMenus();
    /// An item of the list's menu that presses `twin` and is grey with it.
    QAction* addMenuItem(QWidget* list, const QString& caption, QPushButton* twin);

    void addClause(int row);
    /// Widens the query's extent to take the clause's grid in. False instead, after telling the user, when a grid of
    /// the clause has another system than the query.
    bool admit(const GridQueryCondition& condition);

    /// The selected rows, ascending.
    std::vector<int> selectedRows() const;
    void showRows(int selected);
    void enableCommands();

    TGridSelect& wizard_;
    GridQuery& query_;
    std::vector<GridHeader*> grids_;  ///< of the rows of `GridList`
    std::string coordSys_;            ///< of the first clause's grid
    std::vector<std::pair<QAction*, QPushButton*>> menuItems_;
    QAction* andOrItem_ = nullptr;
};

/// "Extents": cell size and edges of the result. It changes the query's extent only on Ok.
class QueryExtentsPage : public WizardPage {
public:
    explicit QueryExtentsPage(TGridSelect& wizard);

    /// Shows the page, which afterwards leads back to `caller`.
    void openFrom(WizardPage* caller);
    void OkClick();
    bool closeQuery() override;

    TDoubleEdit* CellSizeEdit = control<TDoubleEdit>("CellSizeEdit");
    TDoubleEdit* XMinEdit = control<TDoubleEdit>("XMinEdit");
    TDoubleEdit* XMaxEdit = control<TDoubleEdit>("XMaxEdit");
    TDoubleEdit* YMinEdit = control<TDoubleEdit>("YMinEdit");
    TDoubleEdit* YMaxEdit = control<TDoubleEdit>("YMaxEdit");
    ValueLabel* DimensionsLabel = control<ValueLabel>("DimensionsLabel");
    ValueLabel* FileSizeLabel = control<ValueLabel>("FileSizeLabel");
    QCheckBox* TrimCheck = control<QCheckBox>("TrimCheck", "&Trim null rows && columns");

private:
    void link(TDoubleEdit* edit, double QueryExtent::* member);
    void showQueryExtent();
    void showConsequences();

    TGridSelect& wizard_;
    WizardPage* caller_ = nullptr;
    QueryExtent edited_;
};

/// What a query writes where it holds, or where it doesn't, as the engine takes it.
struct QueryOutcome {
    std::uint16_t mode;  ///< a `spatial::GridQueryOutput`
    double value;
    GridHeader* grid;
    std::string className;
    std::uint32_t colour;
};

/// The card "When true" or "When false". The names of its controls begin with "True" or "False".
class OutcomeFields : public QWidget {
public:
    OutcomeFields(bool isTrue, QWidget* parent);

    /// Offers numbers and continuous grids, or class names and classified grids.
    void offer(bool classified);
    /// Whether a typed class is written.
    bool namesClass() const { return UseValue->isChecked() && ValueField->currentWidget() == ClassEdit; }
    QueryOutcome outcome() const;

    QRadioButton* UseValue = new QRadioButton(this);
    QStackedWidget* ValueField = new QStackedWidget(this);  ///< shows one of the next two
    TDoubleEdit* NumberEdit = new TDoubleEdit(this);
    QLineEdit* ClassEdit = new QLineEdit(this);
    TNTIBitBtn* ColourButton = new TNTIBitBtn({}, this);
    QRadioButton* UseGrid = new QRadioButton(this);
    QComboBox* GridBox = new QComboBox(this);
    QRadioButton* UseNull = new QRadioButton(this);

private:
    void layOut(bool isTrue);
    void enableFields();
};

/// "Output Results": what the result holds on either side, and its name.
class QueryOutputPage : public WizardPage {
public:
    explicit QueryOutputPage(TGridSelect& wizard);

    void FormatClick();
    void FinishClick();

    TRadioGroup* FormatGroup =
        control<TRadioGroup>("FormatGroup", "Output format", QStringList{"Numeric (GR&D)", "Classified (GR&C)"}, 2);
    OutcomeFields* WhenTrue = control<OutcomeFields>("WhenTrue", true);
    OutcomeFields* WhenFalse = control<OutcomeFields>("WhenFalse", false);
    QLineEdit* NameEdit = control<QLineEdit>("NameEdit");
    QPushButton* BrowseButton = control<QPushButton>("BrowseButton", "Bro&wse...");

private:
    RunOutcome run(const std::string& table) const;

    TGridSelect& wizard_;
};

}  // namespace gridman
