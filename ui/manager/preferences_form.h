#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/window_slot.h"

namespace gridman LU_DOOR {

/// Edits the preferences and the list of colour profiles. Changes to that list are made at once; Cancel doesn't undo
/// them.
class TPreferences : public ToolForm {
public:
    TPreferences();

    /// Shows the stored preferences and makes them the live ones.
    void LoadPreferences();
    /// Makes the shown preferences the live ones and stores them.
    void SavePreferences();

    void Button3Click();    ///< Add
    void Button4Click();    ///< Remove
    void ComboBox1Click();  ///< another default profile
    void CheckBox3Click();  ///< path names on or off, at once

    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "S&how for all open grids");
    QCheckBox* CheckBox2 = control<QCheckBox>("CheckBox2", "&Skip if grid value is NULL");
    QCheckBox* CheckBox4 = control<QCheckBox>("CheckBox4", "Show Grid Manager on grid &open");
    QCheckBox* CheckBox3 = control<QCheckBox>("CheckBox3", "Show grid &path names");
    QCheckBox* CheckBox5 = control<QCheckBox>("CheckBox5", "&Dock toolbar on startup");
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< samples of a cross section
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");          ///< unit of a cross section's x axis
    TDoubleEdit* DoubleEdit2 = control<TDoubleEdit>("DoubleEdit2");  ///< decimal places
    QCheckBox* checkBoxTrimNullBoundary =
        control<QCheckBox>("checkBoxTrimNullBoundary", "&Trim Null boundary on grid create");
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< the colour profiles
    QPushButton* Button3 = control<QPushButton>("Button3", "&Add...");
    QPushButton* Button4 = control<QPushButton>("Button4", "Re&move");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    void FormShow() override;
    void FormClose() override;

private:
    void layOut();
    void listProfiles();
};

/// The one Preferences window, which lives from the system's start to its end.
extern WindowSlot<TPreferences> preferencesWindow;

}  // namespace gridman
