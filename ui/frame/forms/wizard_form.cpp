#include "ui/frame/forms/wizard_form.h"

#include <QRadioButton>
#include <algorithm>

#include "platform/ui/scroll_page.h"
#include "platform/ui/tab_order.h"
#include "ui/frame/session/engines.h"

namespace gridman {
namespace {

/// Of a group of radio buttons the chosen one counts.
QWidget* firstField(QWidget& page) {
    for (QWidget* stop : platform::ui::tabStops(page)) {
        const auto* choice = qobject_cast<QRadioButton*>(stop);
        const bool takesFocus = choice ? choice->isChecked() : (stop->focusPolicy() & Qt::TabFocus) != 0;
        if (takesFocus && stop->isEnabled() && stop->isVisibleTo(&page)) return stop;
    }
    return &page;
}

}  // namespace

WizardForm::WizardForm(int helpTopic) : ToolForm({}, helpTopic) {
    constexpr QSize sizeOfAllWizards(700, 500);
    setContent(column({grow(PageControl1)}), sizeOfAllWizards);
    resize(sizeOfAllWizards);  // whatever their lists would like to have
}

WizardPage* WizardForm::currentPage() const {
    return static_cast<WizardPage*>(PageControl1->currentWidget());
}

bool WizardForm::FormCloseQuery() {
    return currentPage()->closeQuery();
}

WizardPage::WizardPage(WizardForm& form, const char* name, QString caption) : form(form), caption_(std::move(caption)) {
    setObjectName(name);
    form.PageControl1->addWidget(this);
}

void WizardPage::open(QWidget* focus) {
    form.setWindowTitle(TranslateText(caption_));
    form.PageControl1->setCurrentWidget(this);
    QWidget* field = focus ? focus : firstField(*this);
    field->setFocus(Qt::TabFocusReason);
    // The focus selects nothing while the window still waits to be active again after a progress window.
    if (auto* edit = qobject_cast<QLineEdit*>(field)) edit->selectAll();
}

QPushButton* WizardPage::button(const char* name, const QString& caption, Handler handler) {
    auto* made = control<QPushButton>(name, caption);
    form.bind(made, std::move(handler));
    return made;
}

QPushButton* WizardPage::backButton(const char* name, Handler handler) {
    return button(name, "<< &Back", std::move(handler));
}

QPushButton* WizardPage::nextButton(const char* name, Handler handler, const QString& caption) {
    auto* made = control<QPushButton>(name, caption);
    form.bindDefault(made, ModalResult::None, std::move(handler));
    return made;
}

QPushButton* WizardPage::finishButton(const char* name, Handler handler) {
    auto* made = control<QPushButton>(name, "&Finish");
    form.bindDefault(made, ModalResult::Ok, std::move(handler));
    return made;
}

QPushButton* WizardPage::cancelButton() {
    auto* made = control<QPushButton>("Cancel", "Cancel");
    form.bindCancel(made);
    return made;
}

void WizardPage::setContent(const QString& explanation, std::vector<LayoutItem> items, QBoxLayout* foot) {
    if (std::ranges::none_of(items, &LayoutItem::share)) items.push_back(stretch());
    // On a small screen the fields scroll, between a heading and buttons that stay.
    setLayout(column({heading(caption_, explanation), grow(new platform::ui::ScrollPage(column(items))), foot}));
    layout()->setContentsMargins({});
}

}  // namespace gridman
