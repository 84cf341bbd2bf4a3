#pragma once

#include <QComboBox>
#include <QListWidget>

#include "platform/door.h"
#include "ui/frame/forms/projection_form.h"
#include "ui/frame/forms/wizard_form.h"
#include "ui/interpolation/point_input.h"

namespace gridman LU_DOOR {

/// "Select Table and Column": the page on which a tool's points and their values are chosen.
class PointTablePage : public WizardPage {
public:
    /// The chosen table and column; empty when there is none to choose.
    QString tableName() const;
    QString columnName() const;
    /// Whether a column is chosen, and not the entry that stands for none.
    bool hasValueColumn() const;

    /// Lists the tables and the numeric columns of the first. `noColumn`, if given, heads every list of columns.
    void offerTables(const QStringList& tables, const QString& noColumn = {});
    /// Another table was chosen.
    virtual void ListBox1Click();

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< tables
    QListWidget* ListBox2 = control<QListWidget>("ListBox2");  ///< columns

protected:
    PointTablePage(WizardForm& form, const char* name, const QString& caption = "Select Table and Column");

    /// The two lists side by side, and what is missing in them.
    LayoutItem lists(const QString& tableCaption, const QString& columnCaption);
    void setColumnCaption(const QString& caption);

    /// Whether all that is needed is chosen; if not, the user has been told what is missing.
    virtual bool isComplete();
    /// Tells the user and answers false.
    bool refuse(const QString& message, QWidget* field);
    virtual PointChoice choice() const;

    QLabel* textColumns_ = hint({});  ///< names the columns that are not listed

private:
    QString noColumn_;
    QLabel* missing_ = hint({});  ///< why the table in front is not listed
};

/// Lists the numeric columns of a table, and chooses the one that a tool took last, else the one that most likely holds
/// the values of its points. None when the one that a tool took holds texts by now.
void offerValueColumns(QListWidget& list, const QString& table);
/// The column that is chosen there; empty when there is none. The first one is current as soon as the list has had the
/// focus, so it must be selected, too.
QString valueColumnIn(const QListWidget& list);

/// Shows below a list of tables why the one in front is missing there; hides the label when it isn't.
void showMissing(QLabel& label, const QStringList& tables);

/// Names, below a table's columns of numbers, those of text: a column that somebody misses is among them. Hides the
/// label when there are none.
void showTextColumns(QLabel& label, const QString& table);

/// The same page for a tool that also takes tables without map objects, whose places stand in two columns.
class PlacedTablePage : public PointTablePage {
public:
    void ListBox1Click() override;
    void Button27Click();  ///< Projection

    QComboBox* ComboBox3 = control<QComboBox>("ComboBox3");  ///< X column
    QComboBox* ComboBox4 = control<QComboBox>("ComboBox4");  ///< Y column
    ValueLabel* ProjectionName = control<ValueLabel>("ProjectionName");
    QPushButton* Button27;  ///< Projection

protected:
    PlacedTablePage(WizardForm& form, const char* name, const QString& projectionCaption,
                    const QString& caption = "Select Table and Column");

    QGroupBox* placesGroup();
    /// `acceptCoordSys` for places that were read from two columns. It asks only once.
    bool suitsSystem(const PointInput& points);
    bool isComplete() override;
    PointChoice choice() const override;

private:
    TProjection chooser_;
    int askedOf_ = 0;  ///< the revision of the doubtful points that the user has accepted
};

}  // namespace gridman
