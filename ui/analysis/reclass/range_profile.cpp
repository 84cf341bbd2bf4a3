#include "ui/analysis/reclass/range_profile.h"

#include <algorithm>

#include "platform/ini_file.h"
#include "platform/locale_settings.h"
#include "platform/numbers.h"
#include "platform/ui/app.h"

namespace gridman {
namespace {

using gridfile::GridType;
using platform::IniFile;

constexpr int numericType = 1;
constexpr int classifiedType = 2;
constexpr std::uint32_t white = 0xFFFFFF;

std::string sectionOf(int row) {
    return "Value #" + std::to_string(row + 1);
}

std::string numberForFile(double value) {
    constexpr int digits = 15;
    return platform::formatNumber(value, platform::NumberStyle::General, digits);
}

/// A missing key counts as 0.
std::optional<double> numberIn(const IniFile& file, const std::string& section, std::string_view key) {
    std::string text = file.text(section, key, "0");
    std::ranges::replace(text, ',', '.');
    return platform::parseReal(text);
}

std::optional<GridType> outputOf(const IniFile& file) {
    const std::string version = file.text("Info", "Version");
    if (version != "1.0" && version != "2.0") return {};
    // The first version names no type: only its values tell whether they are names.
    const bool isNumeric = version == "1.0" ? numberIn(file, sectionOf(0), "Value").has_value()
                                            : file.integer("Info", "Type", classifiedType) == numericType;
    return isNumeric ? GridType::Continuous : GridType::Classified;
}

}  // namespace

std::optional<ClassRanges> NumericReclassProfileFile::read(const std::string& path) {
    const IniFile file = IniFile::read(path);
    const std::optional<GridType> output = outputOf(file);
    const std::int64_t count = file.integer("Info", "Classes");
    if (!output || count < 1 || count > mostLevels) return {};

    const bool hasNames = *output == GridType::Classified;
    std::vector<double> bounds;
    std::vector<RangeClass> classes;
    for (int row = 0; row < count; ++row) {
        const std::string section = sectionOf(row);
        const std::optional<double> lower = numberIn(file, section, "Lower");
        const std::optional<double> upper = numberIn(file, section, "Upper");
        const std::optional<double> value = hasNames ? lower : numberIn(file, section, "Value");
        if (!file.hasSection(section) || !lower || !upper || !value) return {};
        if (!hasNames && !RangeClass::fitsGrid(*value)) return {};
        bounds.push_back(*lower);
        if (row == count - 1) bounds.push_back(*upper);

        const auto colour = static_cast<std::uint32_t>(
            platform::parseInteger(file.text(section, "Colour", "255")).value_or(white) & white);
        classes.push_back(
            {hasNames ? platform::ui::fromAnsi(file.text(section, "Value", "Error")) : numberedClassName(row + 1),
             *value, colour, colour});
    }
    if (!std::ranges::is_sorted(bounds)) return {};
    return ClassRanges(bounds, std::move(classes), *output);
}

void NumericReclassProfileFile::write(const std::string& path, const ClassRanges& ranges) {
    IniFile file;
    file.setText("Info", "Version", "2.0");
    file.setInteger("Info", "Classes", ranges.count());
    file.setInteger("Info", "Type", ranges.isClassified() ? classifiedType : numericType);
    for (int row = 0; row < ranges.count(); ++row) {
        const std::string section = sectionOf(row);
        const RangeClass& made = ranges.at(row);
        file.setText(section, "Lower", numberForFile(ranges.bounds().lower(row)));
        file.setText(section, "Upper", numberForFile(ranges.bounds().upper(row)));
        file.setText(section, "Value",
                     ranges.isClassified() ? platform::ui::toAnsi(made.name) : numberForFile(made.value));
        file.setInteger(section, "Colour", ranges.colour(row));
    }
    file.write(path);
}

}  // namespace gridman
