#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QListWidget>
#include <QRadioButton>
#include <QTabWidget>
#include <optional>
#include <span>

#include "engines/contour/luContour.h"
#include "platform/door.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/open_grids.h"
#include "ui/grids/legends/entry_grid.h"
#include "ui/grids/legends/legend_subject.h"

namespace gridman LU_DOOR {

/// "Legend Generator": draws the legend of a grid into a new table and map window.
class TLegends : public ToolForm {
public:
    explicit TLegends(GridHeader& grid);

    /// Draws the legend of a contour table beside it, in the default look and without any form. `Names` and `Levels`
    /// are read from 1 to their last, the titles are those of the grid. False when the user kept an older table, or was
    /// told why there can be none.
    static bool LuDrawLegendContour(const GridHeader& grid, const std::string& TableName,
                                    std::span<const QString> Names, std::span<const contour::ContourLevel> Levels,
                                    bool AsRegions);

    /// The legend's settings as the controls have them now.
    const LegendSettings& settings();

    void NTIBitBtn1Click() { turn(true); }   ///< Vertical
    void NTIBitBtn2Click() { turn(false); }  ///< Horizontal
    void DoubleEdit1ValueChanged();          ///< the entry's value
    void DoubleEdit2ValueChanged();          ///< the entry's percentile
    void DoubleEdit13ValueChanged();         ///< the scale's step
    void ButtonAddClick();
    void ButtonRemoveClick();
    void ButtonLoadClick();
    void ButtonSaveClick();
    void ButtonokClick();

    QTabWidget* PageControl1 = control<QTabWidget>("PageControl1");  ///< range, text and format

    TNTIBitBtn* NTIBitBtn1 = control<TNTIBitBtn>("NTIBitBtn1", "V&ertical");
    TNTIBitBtn* NTIBitBtn2 = control<TNTIBitBtn>("NTIBitBtn2", "H&orizontal");
    EntryGrid* AdvStringGrid1 = control<EntryGrid>("AdvStringGrid1");  ///< the entries
    QListWidget* ListBoxGrc = control<QListWidget>("ListBoxGrc");      ///< the classes, in place of the entries
    QCheckBox* CheckBoxvalue = control<QCheckBox>("CheckBoxvalue", "Show V&alue");
    QCheckBox* CheckBoxPercentile = control<QCheckBox>("CheckBoxPercentile", "Show P&ct.");
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< the entry's value
    TDoubleEdit* DoubleEdit2 = control<TDoubleEdit>("DoubleEdit2");  ///< the entry's percentile
    QPushButton* ButtonAdd = control<QPushButton>("ButtonAdd", "&Insert");
    QPushButton* ButtonRemove = control<QPushButton>("ButtonRemove", "&Delete");

    /// The controls of one title line; `Titles` has them in the order of `TitleKind`.
    struct TitleControls {
        QLineEdit* text;
        TNTIBitBtn* font;
    };
    const std::array<TitleControls, 3> Titles{{
        {control<QLineEdit>("Title"), control<TNTIBitBtn>("NTIBitBtn6", "Font...")},
        {control<QLineEdit>("SubTitle"), control<TNTIBitBtn>("NTIBitBtn7", "Font...")},
        {control<QLineEdit>("Aditionnal"), control<TNTIBitBtn>("NTIBitBtn8", "Font...")},
    }};

    QCheckBox* ScaleCheckBox = control<QCheckBox>("ScaleCheckBox", "Sh&ow scale");

    /// The controls of one kind of label; `Labels` has them in the order of `LabelKind`.
    struct LabelControls {
        QCheckBox* show;
        TNTIBitBtn* font;
        QComboBox* placement;
        TDoubleEdit* offset;
        TDoubleEdit* rotation;
        QPushButton* tickPen;
        TDoubleEdit* tickLength;
    };
    const std::array<LabelControls, 3> Labels{{
        {CheckBoxvalue, control<TNTIBitBtn>("NTIBitBtn3", "&Value:"), control<QComboBox>("ComboBoxvalue"),
         control<TDoubleEdit>("DoubleEdit3"), control<TDoubleEdit>("DoubleEdit6"),
         control<QPushButton>("Button6", "&Value"), control<TDoubleEdit>("DoubleEdit9")},
        {CheckBoxPercentile, control<TNTIBitBtn>("NTIBitBtn4", "P&ercentile:"),
         control<QComboBox>("ComboBoxPercentile"), control<TDoubleEdit>("DoubleEdit4"),
         control<TDoubleEdit>("DoubleEdit7"), control<QPushButton>("Button7", "&Percent"),
         control<TDoubleEdit>("DoubleEdit10")},
        {ScaleCheckBox, control<TNTIBitBtn>("NTIBitBtn5", "S&cale:"), control<QComboBox>("ComboBoxScale"),
         control<TDoubleEdit>("DoubleEdit5"), control<TDoubleEdit>("DoubleEdit8"),
         control<QPushButton>("Button8", "S&cale"), control<TDoubleEdit>("DoubleEdit11")},
    }};

    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "Centi&meters");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "&Inches");
    TDoubleEdit* DoubleEdit12 = control<TDoubleEdit>("DoubleEdit12");  ///< the scale's start
    TDoubleEdit* DoubleEdit13 = control<TDoubleEdit>("DoubleEdit13");  ///< the scale's step
    TDoubleEdit* DoubleEdit14 = control<TDoubleEdit>("DoubleEdit14");  ///< a cell's height
    TDoubleEdit* DoubleEdit15 = control<TDoubleEdit>("DoubleEdit15");  ///< a cell's width
    QLabel* LengthLabel = control<QLabel>("LengthLabel");
    QLabel* HeightLabel = control<QLabel>("HeightLabel");
    QLabel* WidthLabel = control<QLabel>("WidthLabel");
    QCheckBox* CheckBoxBorder = control<QCheckBox>("CheckBoxBorder", "Le&gend");
    QCheckBox* CheckBoxColourGradient = control<QCheckBox>("CheckBoxColourGradient", "Colour &Ramp");

    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< the legend's table
    QPushButton* Buttonbrowse = control<QPushButton>("Buttonbrowse", "&Browse...");
    QPushButton* ButtonLoad = control<QPushButton>("ButtonLoad", "&Load...");
    QPushButton* ButtonSave = control<QPushButton>("ButtonSave", "&Save...");
    QPushButton* Buttonok = control<QPushButton>("Buttonok", "OK");
    QPushButton* Buttoncancel = control<QPushButton>("Buttoncancel", "Cancel");

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void FormShow() override;

private:
    void layOut();
    QWidget* rangePage();
    QWidget* textPage();
    QWidget* formatPage();
    void limitFields();
    void connectControls();

    void takeContinuousGrid();
    void takeClassifiedGrid();
    /// Takes the settings from the controls, lets `edit` change them, and shows them again.
    void change(const std::function<void()>& edit);
    void showSettings();
    void showEntry();
    void typeIntoEntry(QKeyEvent* key);
    void goToNextEntry(TDoubleEdit* field);
    void enableControls();
    void turn(bool toVertical);
    bool acceptsStep(double step);
    bool acceptsScale();
    std::string startFolder() const;

    LegendSettings settings_ = LegendSettings::withHostStyles();
    GridHeader* LegendGrid;  ///< null once it is closed
    std::optional<LegendSubject> subject_;
    QWidget* entryEditing_ = nullptr;
    QWidget* tickGroup_ = nullptr;
    QWidget* intervalFields_ = nullptr;
};

}  // namespace gridman
