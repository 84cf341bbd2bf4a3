#pragma once

#include <QAbstractButton>
#include <QWidget>
#include <utility>

#include "platform/ui/layout.h"
#include "viewer/windows/properties/edited_document.h"
#include "viewer/windows/properties/number_field.h"

namespace viewer {

/// A page of the scene property sheet. What the user clicks, slides or steps goes into the scene at once; what is typed
/// waits until the field is left or the sheet calls `ApplyPendingNow`.
class CTsPropertyPageBase : public QWidget {
    Q_OBJECT

public:
    /// Shows the scene as it is, whatever was typed.
    virtual void OnSetActive() = 0;
    /// Applies what is pending. False, after a message, while a field is refused.
    bool OnKillActive();

    /// Writes what was typed into the scene. Does nothing without a change, or while a field is refused.
    void ApplyPendingNow();
    bool hasRefusedField() const;
    /// Checks all fields; false after the message of the first field that is refused.
    bool CheckAllNumericFields();

signals:
    void typed();
    /// The scene has changed.
    void applied();

protected:
    CTsPropertyPageBase(EditedDocument& document, int helpTopic);

    /// Writes the page's fields into the scene.
    virtual void ApplyChanges() = 0;
    /// Lets the controls follow the scene.
    virtual void LoadValues() = 0;
    bool HasPendingChanges() const;
    /// `ApplyChanges` and `LoadValues`, and the preview follows.
    void apply();

    /// Makes a control of this page; `name` becomes its object name.
    template <class Control, class... Arguments>
    Control* control(const char* name, Arguments&&... arguments) {
        auto* made = new Control(std::forward<Arguments>(arguments)..., this);
        made->setObjectName(name);
        return made;
    }
    /// A field with the user's number of decimals.
    CTsNumEditCtrl* numberField(const char* name, double minimum, double maximum,
                                CTsNumEditCtrl::Spin spin = CTsNumEditCtrl::Spin::None);
    /// The same for a coordinate or a distance on the ground, with the decimals that its unit needs.
    CTsNumEditCtrl* placeField(const char* name, double minimum, double maximum);
    int decimalsOfPlaces() const;
    /// Gives a button its handler; what that throws is shown.
    void onClick(QAbstractButton* button, std::function<void()> handler);
    void setContent(platform::ui::LayoutItem content);

    const std::vector<CTsNumEditCtrl*>& GetNumericFields() const { return fields_; }

    EditedDocument& document_;
    Scene& scene_;

private:
    std::vector<CTsNumEditCtrl*> fields_;
};

}  // namespace viewer
