#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <string>
#include <vector>

#include "colourpicker/gradient_editor.h"
#include "colourpicker/shading_dialog.h"
#include "gridfile/format/colour_profile.h"
#include "platform/door.h"
#include "platform/ui/form.h"

namespace colourpicker LU_DOOR {

/// "Grid Colour Tool": the gradient editor with the grid's relief shading and the user's colour profiles. Profiles are
/// added and removed at once; Cancel does not undo that.
class CColourDlg2 : public platform::ui::Form {
public:
    /// Opens on these stops. Without `takeBackShading` the shading is only shown, and cannot be edited.
    CColourDlg2(DataRange range, Stops stops, std::string gridPath, const ReliefShading& shading, bool takeBackShading);

    const ReliefShading& shading() const { return shading_; }

    SColourControl* Editor;
    QCheckBox* ReliefBox = control<QCheckBox>("ReliefBox", "&Relief shading");
    QPushButton* PropertiesButton = control<QPushButton>("PropertiesButton", "&Properties...");
    QPushButton* FlipButton = control<QPushButton>("FlipButton", "&Flip Colours");
    QPushButton* RevertButton = control<QPushButton>("RevertButton", "Re&vert");
    QLabel* ProfilesLabel = control<QLabel>("ProfilesLabel", "Pr&ofiles:");
    QComboBox* ProfileList = control<QComboBox>("ProfileList");
    QPushButton* AddButton = control<QPushButton>("AddButton", "&Add");
    QPushButton* RemoveButton = control<QPushButton>("RemoveButton", "Re&move");
    QPushButton* LoadButton = control<QPushButton>("LoadButton", "&Load...");
    QPushButton* SaveButton = control<QPushButton>("SaveButton", "&Save...");
    QPushButton* LegendButton = control<QPushButton>("LegendButton", "Le&gend...");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");
    QPushButton* HelpButton = control<QPushButton>("HelpButton", "&Help");

private:
    void layOut();
    void offerLegend();
    void editShading();
    void checkStopCount();

    void listProfiles();
    /// The profile that is selected in the list; null while there is none.
    const gridfile::StoredProfile* selectedProfile() const;
    void applyProfile();
    /// What "Add" and "Save..." keep.
    Stops editedStops(bool byPercentile) const;
    void addProfile();
    void removeProfile();
    void loadProfile();
    void saveProfile();

    const std::string gridPath_;
    ReliefShading shading_;
    std::vector<gridfile::StoredProfile> profiles_;  ///< as they stand in the list
    QString profileName_;                            ///< of the one used last, which "Add" proposes
};

}  // namespace colourpicker
