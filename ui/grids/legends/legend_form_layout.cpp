// The pages of the Legend Generator, and the way of its settings into the controls and out of them.
#include "gridfile/format/circle.h"
#include "ui/frame/session/preferences.h"
#include "ui/grids/legends/legend_form.h"

namespace gridman {
namespace {

using gridfile::fullCircle;

constexpr int longestTitle = 200;
constexpr double longestLength = 99999;

/// Rows of controls under a row of headings, each of which leads to the first control below it.
QGridLayout* table(const std::vector<QLabel*>& headings, const std::vector<std::vector<QWidget*>>& rows) {
    auto* grid = new QGridLayout;
    grid->setHorizontalSpacing(8);
    grid->setVerticalSpacing(6);
    for (int place = 0; place < std::ssize(headings); ++place) {
        headings[place]->setBuddy(rows.front()[place]);
        grid->addWidget(headings[place], 0, place);
        grid->setColumnStretch(place, 1);
    }
    for (int line = 0; line < std::ssize(rows); ++line) {
        for (int place = 0; place < std::ssize(headings); ++place) grid->addWidget(rows[line][place], line + 1, place);
    }
    return grid;
}

void limit(TDoubleEdit* field, double least, double most) {
    field->setAllowNegative(least < 0);
    field->setRange(least, most, [least, most] {
        plainNotice(TranslateText("Please enter a number from %1 to %2.").arg(least).arg(most));
    });
}

}  // namespace

void TLegends::layOut() {
    PageControl1->addTab(rangePage(), "Range");
    PageControl1->addTab(textPage(), "Text");
    PageControl1->addTab(formatPage(), "Format");
    setContent(column({
                   grow(PageControl1),
                   fields({{"&File name:", Edit1, Buttonbrowse}}),
                   buttonRow({Buttonok, Buttoncancel}, {ButtonLoad, ButtonSave}),
               }),
               {580, 520});
}

QWidget* TLegends::rangePage() {
    ListBoxGrc->setSelectionMode(QAbstractItemView::NoSelection);
    ListBoxGrc->setUniformItemSizes(true);
    ListBoxGrc->hide();
    entryEditing_ = panel(column({
        row({CheckBoxvalue, CheckBoxPercentile, stretch(), ButtonAdd, ButtonRemove}),
        group("Edit", row({fields({{"&Value", DoubleEdit1}}), fields({{"&Percentile", DoubleEdit2}})})),
    }));
    return tabPage(column({
        fields({{"Orientation:", row({NTIBitBtn1, NTIBitBtn2, stretch()})}}),
        grow(captioned("Le&gend entries:", row({AdvStringGrid1, ListBoxGrc}))),
        entryEditing_,
    }));
}

QWidget* TLegends::textPage() {
    std::vector<std::vector<QWidget*>> rows;
    for (const LabelControls& label : Labels) {
        label.font->setToolTip("Chooses the font of these labels");
        rows.push_back({label.font, label.placement, label.offset, label.rotation});
    }
    return tabPage(column({
        group("Titles", fields({{"&Main title:", Titles[MainTitle].text, Titles[MainTitle].font},
                                {"S&ubtitle:", Titles[Subtitle].text, Titles[Subtitle].font},
                                {"&Other:", Titles[OtherLine].text, Titles[OtherLine].font}})),
        group("Labels", table({new QLabel("Label font"), new QLabel("&Placement:"), new QLabel("Offse&t:"),
                               new QLabel("&Rotation:")},
                              rows)),
        hint("Labels move outwards, beyond their offset, where they would otherwise overlap."),
    }));
}

QWidget* TLegends::formatPage() {
    std::vector<std::vector<QWidget*>> rows;
    for (const LabelControls& label : Labels) {
        label.tickPen->setToolTip("Chooses the pen of these ticks");
        rows.push_back({label.tickPen, label.tickLength});
    }
    tickGroup_ = group("Tick line style", table({new QLabel("Pen"), LengthLabel}, rows));
    intervalFields_ = panel(fields({{"Start &at:", DoubleEdit12}, {"Step b&y:", DoubleEdit13}}));
    return tabPage(row({
        grow(column({
            group("Distance units", row({RadioButton1, RadioButton2, stretch()})),
            group("Colour ramp box size", fields({{HeightLabel, DoubleEdit14}, {WidthLabel, DoubleEdit15}})),
            group("Frames", row({CheckBoxBorder, CheckBoxColourGradient, stretch()})),
            stretch(),
        })),
        grow(column({tickGroup_, group("Scale intervals", column({ScaleCheckBox, intervalFields_})), stretch()})),
    }));
}

void TLegends::limitFields() {
    for (TDoubleEdit* field : {DoubleEdit1, DoubleEdit2, DoubleEdit12, DoubleEdit13, DoubleEdit14, DoubleEdit15}) {
        field->setDigits(DecimalPlaces);
    }
    for (TDoubleEdit* field : {DoubleEdit1, DoubleEdit12, DoubleEdit13}) field->setAllowNegative(true);
    limit(DoubleEdit2, 0, 100);
    for (const LabelControls& label : Labels) {
        label.offset->setDigits(DecimalPlaces);
        label.tickLength->setDigits(DecimalPlaces);
        label.rotation->setIntegerMode(true);
        limit(label.offset, -longestLength, longestLength);
        limit(label.tickLength, 0, longestLength);
        limit(label.rotation, -fullCircle, fullCircle);
    }
    for (const TitleControls& title : Titles) title.text->setMaxLength(longestTitle);
}

const LegendSettings& TLegends::settings() {
    for (const TitleKind kind : titleKinds) settings_.titles[kind].text = Titles[kind].text->text();
    for (const LabelKind kind : labelKinds) {
        LabelStyle& style = settings_.labels[kind];
        style.side = Labels[kind].placement->currentIndex() == LowSide ? LowSide : HighSide;
        style.offset = Labels[kind].offset->Value();
        style.rotation = Labels[kind].rotation->IntValue();
        style.tickLength = Labels[kind].tickLength->Value();
    }
    settings_.scaleStart = DoubleEdit12->Value();
    settings_.scaleStep = DoubleEdit13->Value();
    settings_.cellHeight = DoubleEdit14->Value();
    settings_.cellWidth = DoubleEdit15->Value();
    settings_.framesLegend = CheckBoxBorder->isChecked();
    settings_.framesRamp = CheckBoxColourGradient->isChecked();
    return settings_;
}

void TLegends::showSettings() {
    NTIBitBtn1->setDown(settings_.isVertical);
    NTIBitBtn2->setDown(!settings_.isVertical);
    const QStringList sides = settings_.isVertical ? QStringList{TranslateText("Left"), TranslateText("Right")}
                                                   : QStringList{TranslateText("Bottom"), TranslateText("Top")};
    for (const TitleKind kind : titleKinds) Titles[kind].text->setText(settings_.titles[kind].text);
    for (const LabelKind kind : labelKinds) {
        const LabelStyle& style = settings_.labels[kind];
        const LabelControls& label = Labels[kind];
        label.show->setChecked(style.isShown);
        label.placement->clear();
        label.placement->addItems(sides);
        label.placement->setCurrentIndex(style.side);
        label.offset->SetValueUnchecked(style.offset);
        label.rotation->SetValueUnchecked(style.rotation);
        label.tickLength->SetValueUnchecked(style.tickLength);
    }

    const bool inInches = settings_.isInInches;
    (inInches ? RadioButton2 : RadioButton1)->setChecked(true);
    LengthLabel->setText(TranslateText(inInches ? "L&ength  (in)" : "L&ength  (cm)"));
    HeightLabel->setText(TranslateText(inInches ? "Heigh&t (in)" : "Heigh&t (cm)"));
    WidthLabel->setText(TranslateText(inInches ? "&Width (in)" : "&Width (cm)"));
    constexpr double centimetreInInches = 0.39;
    for (TDoubleEdit* side : {DoubleEdit14, DoubleEdit15})
        limit(side, inInches ? centimetreInInches : 1, longestLength);
    DoubleEdit12->SetValueUnchecked(settings_.scaleStart);
    DoubleEdit13->SetValueUnchecked(settings_.scaleStep);
    DoubleEdit14->SetValueUnchecked(settings_.cellHeight);
    DoubleEdit15->SetValueUnchecked(settings_.cellWidth);
    CheckBoxBorder->setChecked(settings_.framesLegend);
    CheckBoxColourGradient->setChecked(settings_.framesRamp);
    AdvStringGrid1->showEntries(settings_);
    showEntry();
    enableControls();
}

void TLegends::showEntry() {
    const int current = AdvStringGrid1->currentRow();
    const LegendEntry entry = current < 0 ? LegendEntry{} : settings_.entries.at(current);
    DoubleEdit1->SetValueUnchecked(entry.value.value_or(0));
    DoubleEdit2->SetValueUnchecked(entry.percentile.value_or(0));
    DoubleEdit1->setEnabled(current >= 0);
    DoubleEdit2->setEnabled(entry.percentile.has_value());
    ButtonRemove->setEnabled(current >= 0);
}

void TLegends::enableControls() {
    const bool hasRamp = !subject_ || !subject_->isClassified;
    for (const LabelKind kind : labelKinds) {
        const auto& [show, font, placement, offset, rotation, tickPen, tickLength] = Labels[kind];
        const bool isUsed = hasRamp ? show->isChecked() : kind == ValueLabels;
        for (QWidget* field : std::initializer_list<QWidget*>{font, placement, offset, rotation, tickPen, tickLength}) {
            field->setEnabled(isUsed);
        }
    }
    for (QWidget* ofRamp : std::initializer_list<QWidget*>{NTIBitBtn2, entryEditing_, tickGroup_, ScaleCheckBox}) {
        ofRamp->setEnabled(hasRamp);
    }
    intervalFields_->setEnabled(hasRamp && ScaleCheckBox->isChecked());
}

}  // namespace gridman
