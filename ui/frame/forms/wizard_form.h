#pragma once

#include <QPushButton>
#include <QStackedWidget>
#include <utility>
#include <vector>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

using platform::ui::LayoutItem;

class WizardPage;

/// A form that shows one of its pages at a time. The pages hold the controls and their handlers:
///
///     class TExample : public WizardForm {
///     public:
///         FirstPage* TabSheet1 = new FirstPage(*this);
///     protected:
///         void FormShow() override { TabSheet1->open(); }
///     };
class WizardForm : public ToolForm {
public:
    explicit WizardForm(int helpTopic = 0);

    WizardPage* currentPage() const;

    // What the pages need of their form.
    using ToolForm::bind;
    using ToolForm::bindBrowse;
    using ToolForm::bindCancel;
    using ToolForm::bindDefault;
    using ToolForm::completeName;
    using ToolForm::finishRun;
    using ToolForm::on;
    using ToolForm::outputName;
    using ToolForm::outputTable;
    using ToolForm::refuse;

    QStackedWidget* PageControl1 = control<QStackedWidget>("PageControl1");  ///< holds the pages

protected:
    bool FormCloseQuery() override;
};

/// One page of a `WizardForm`, which owns it.
class WizardPage : public QWidget {
public:
    /// Shows the page and its caption. The focus goes to `focus`, by default to the page's first field.
    void open(QWidget* focus = nullptr);

    /// Asked when the user closes the window while this page shows. A page that refuses opens another.
    virtual bool closeQuery() { return true; }

protected:
    using Handler = WizardForm::Handler;

    /// `caption` is that of the window and the page's heading.
    WizardPage(WizardForm& form, const char* name, QString caption);

    /// Makes a control of this page; `name` becomes its object name.
    template <class Control, class... Arguments>
    Control* control(const char* name, Arguments&&... arguments) {
        auto* made = new Control(std::forward<Arguments>(arguments)..., this);
        made->setObjectName(name);
        return made;
    }

    QPushButton* button(const char* name, const QString& caption, Handler handler);
    QPushButton* backButton(const char* name, Handler handler);
    /// Makes the page's Next button, which Enter presses.
    QPushButton* nextButton(const char* name, Handler handler, const QString& caption = "&Next >>");
    /// Makes the Finish button, which Enter presses. The form closes unless the handler takes the result back.
    QPushButton* finishButton(const char* name, Handler handler);
    QPushButton* cancelButton();

    /// The heading with `explanation`, below it `items`, and the `buttonRow` at the foot.
    void setContent(const QString& explanation, std::vector<LayoutItem> items, QBoxLayout* foot);

    WizardForm& form;

private:
    QString caption_;
};

}  // namespace gridman
