#pragma once

#include <string_view>

#include "platform/door.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/interpolation/settings_page.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"

namespace gridman LU_DOOR {

/// A settings page as a part of the interpolation wizard.
template <class Page>
class OfMethod : public Page {
protected:
    OfMethod(TInterpolateWizard& wizard, const char* name, QString caption)
        : Page(wizard, name, std::move(caption)), wizard(wizard) {}

    /// For "Extents...": the points as the user gave them, before any were merged.
    virtual DataExtents inputExtents() const { return wizard.points.extents(); }

    QPushButton* extentsButton(const char* name, const QString& caption = "&Extents...");
    QPushButton* backToTableButton();

    /// The folder for outputs, the name of the value column and `suffix`.
    QString proposedName(std::string_view suffix) const;

    TInterpolateWizard& wizard;
};

/// A page with settings of one interpolation method.
using MethodPage = OfMethod<SettingsPage>;
/// The last page of a method.
using GridPage = OfMethod<GridSettingsPage>;

extern template class OfMethod<SettingsPage>;
extern template class OfMethod<GridSettingsPage>;

}  // namespace gridman
