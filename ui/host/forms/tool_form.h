#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "platform/ui/form.h"
#include "platform/ui/layout.h"
#include "platform/ui/value_label.h"
#include "ui/host/session/messages.h"

class QLineEdit;

namespace gridman LU_DOOR {

// The words in which forms are laid out.
using platform::ui::buttonRow;
using platform::ui::captioned;
using platform::ui::column;
using platform::ui::fields;
using platform::ui::group;
using platform::ui::grow;
using platform::ui::heading;
using platform::ui::hint;
using platform::ui::panel;
using platform::ui::row;
using platform::ui::stretch;
using platform::ui::tabPage;
using platform::ui::ValueLabel;

enum class RunOutcome;

/// The base of the tools' forms. Its caption and the texts that its labels, buttons, groups and tabs were made with
/// are translated at the first showing, so only texts that it sets later need `TranslateText`.
class ToolForm : public platform::ui::Form {
public:
    using Form::Form;

    void setVisible(bool visible) override;

protected:
    /// Makes `button` choose the output table that `edit` names.
    void bindBrowse(QAbstractButton* button, QLineEdit* edit);

    /// The name in `edit` after `CheckOutputFileName`, which is also written back. When it is refused, the form stays
    /// open with the focus in the field.
    std::optional<std::string> outputName(QLineEdit* edit, std::string_view extension = "tab");

    /// Tells the user what is wrong (translated), keeps the form open and puts the focus where it can be mended.
    void refuse(const QString& message, QWidget* field = nullptr);

    /// The usual end of a run: the host maps the new table; after a cancel the form stays open.
    void finishRun(RunOutcome outcome, const std::string& table);

private:
    void stayAt(QWidget* field);
    void translateTexts();

    bool isTranslated_ = false;
};

/// Shows a number with `DecimalPlaces` decimals, and all its digits as the tip.
void showNumber(ValueLabel* label, double value);

}  // namespace gridman
