#include "ui/interpolation/wizard/method_page.h"

#include "ui/interpolation/extents_page.h"
#include "ui/interpolation/wizard/table_page.h"

namespace gridman {
namespace {

constexpr int longestFileName = 260;

QLayout* withUnit(QWidget* field, QLabel* unit) {
    field->setFixedWidth(field->fontMetrics().horizontalAdvance("00,000,000.0000") + 10);
    return row({field, unit, stretch()});
}

}  // namespace

MethodPage::MethodPage(TInterpolateWizard& wizard, const char* name, QString caption)
    : WizardPage(wizard, name, std::move(caption)), wizard(wizard) {}

void MethodPage::prepare(const DataExtents& points) {
    setData(points);
    open();
}

void MethodPage::setData(const DataExtents& points) {
    data_ = points;
    distanceUnits_.setText(points.distanceUnit);
    setDefaults();
}

QLayout* MethodPage::number(QWidget* field, const QString& unit) {
    return withUnit(field, new QLabel(unit));
}

QLayout* MethodPage::distance(TDoubleEdit* field) {
    return withUnit(field, distanceUnit());
}

TDoubleEdit* MethodPage::realField(const char* name, double value) {
    auto* field = control<TDoubleEdit>(name);
    propose(field, value);
    return field;
}

TDoubleEdit* MethodPage::integerField(const char* name, int value) {
    auto* field = control<TDoubleEdit>(name);
    field->setIntegerMode(true);
    field->SetValueUnchecked(value);
    return field;
}

QLineEdit* MethodPage::fileNameField(const char* name) {
    auto* field = control<QLineEdit>(name);
    field->setMaxLength(longestFileName);
    return field;
}

QPushButton* MethodPage::extentsButton(const char* name, const QString& caption) {
    return button(name, caption, [this] { wizard.TabSheet3->present(inputExtents()); });
}

QPushButton* MethodPage::backToTableButton() {
    return backButton("Button12", [this] { wizard.TabSheet2->Button12Click(); });
}

QString MethodPage::proposedName(std::string_view suffix) const {
    using platform::ui::toQt;
    return toQt(wizard.points.outputFolder()) + wizard.TabSheet2->columnName() + toQt(suffix);
}

bool GridPage::acceptsCellSize(double cellSize) const {
    return acceptCellSize(data().box.width(), data().box.height(), cellSize);
}

QGroupBox* GridPage::gridGroup(const QString& cellSizeCaption, TDoubleEdit* cellSize, QLineEdit* output,
                               const char* browseName) {
    cellSize_ = cellSize;
    fields_.emplace(cellSize, Dimensions, FileSize);
    fields_->dimensionsFor = [this](double size) { return dimensions(size); };
    fields_->accepts = [this](double size) { return acceptsCellSize(size); };
    fields_->onChanged = [this] { cellSizeChanged(); };
    auto* browse = control<QPushButton>(browseName, "Bro&wse...");
    form.bindBrowse(browse, output);
    return group("Grid", fields({
                             {cellSizeCaption, distance(cellSize)},
                             {"Dimensions:", row({grow(Dimensions), new QLabel("File size:"), grow(FileSize)})},
                             {"File &name:", output, browse},
                         }));
}

void GridPage::proposeCellSize(double cellSize, const QString& nameInMessages) {
    refuseUpTo(cellSize_, 0, nameInMessages + " must be greater than 0");
    refuseFrom(cellSize_, data().diagonal() / 2, nameInMessages + " must be less than ");
    fields_->propose(cellSize);
}

}  // namespace gridman
