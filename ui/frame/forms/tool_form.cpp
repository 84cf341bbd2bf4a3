#include "ui/frame/forms/tool_form.h"

#include <QAbstractButton>
#include <QGroupBox>
#include <QLabel>
#include <QTabWidget>

#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"

namespace gridman {

void ToolForm::setVisible(bool visible) {
    if (visible && !std::exchange(isTranslated_, true)) translateTexts();
    Form::setVisible(visible);
}

void ToolForm::translateTexts() {
    setWindowTitle(TranslateText(windowTitle()));
    for (QLabel* label : findChildren<QLabel*>()) {
        if (!label->text().isEmpty()) label->setText(TranslateText(label->text()));
    }
    for (QAbstractButton* button : findChildren<QAbstractButton*>()) button->setText(TranslateText(button->text()));
    for (QGroupBox* card : findChildren<QGroupBox*>()) card->setTitle(TranslateText(card->title()));
    for (QTabWidget* tabs : findChildren<QTabWidget*>()) {
        for (int tab = 0; tab < tabs->count(); ++tab) tabs->setTabText(tab, TranslateText(tabs->tabText(tab)));
    }
    for (QWidget* child : findChildren<QWidget*>()) child->setToolTip(TranslateText(child->toolTip()));
}

void ToolForm::bindBrowse(QAbstractButton* button, QLineEdit* edit) {
    bind(button, [edit] { ChooseOutputTableName(edit); });
}

std::optional<std::string> ToolForm::outputName(QLineEdit* edit, std::string_view extension) {
    return checkedName(edit, extension, TableOf::Grid);
}

std::optional<std::string> ToolForm::outputTable(QLineEdit* edit) {
    return checkedName(edit, "tab", TableOf::Rows);
}

std::optional<std::string> ToolForm::checkedName(QLineEdit* edit, std::string_view extension, TableOf table) {
    std::string name = platform::ui::toUtf8(edit->text().trimmed());
    const OutputCheck check = CheckOutputFileName(name, extension, table);
    edit->setText(platform::ui::toQt(name));
    if (check == OutputCheck::Usable) return name;
    stayAt(edit);
    return {};
}

void ToolForm::refuse(const QString& message, QWidget* field) {
    notice(message);
    stayAt(field);
}

void ToolForm::stayAt(QWidget* field) {
    setModalResult(ModalResult::None);
    if (field) field->setFocus(Qt::TabFocusReason);
    if (auto* edit = qobject_cast<QLineEdit*>(field)) edit->selectAll();
}

void ToolForm::finishRun(RunOutcome outcome, const std::string& table) {
    finishRun(outcome, std::span(&table, 1));
}

void ToolForm::finishRun(RunOutcome outcome, std::span<const std::string> tables) {
    if (outcome != RunOutcome::Done) return setModalResult(ModalResult::None);
    for (const std::string& table : tables) HostDispatch.openAndMap(table);
}

void enableField(QWidget* field, bool enabled) {
    field->setEnabled(enabled);
    for (QLabel* label : field->window()->findChildren<QLabel*>()) {
        if (label->buddy() == field) label->setEnabled(enabled);
    }
}

void showNumber(ValueLabel* label, double value) {
    label->setRounded(numberText(value), platform::ui::exactText(value));
}

}  // namespace gridman
