#include "ui/analysis/reclass/regroup_profile.h"

#include <algorithm>
#include <map>

#include "platform/ini_file.h"
#include "platform/ui/app.h"

namespace gridman {
namespace {

using platform::ui::fromAnsi;
using platform::ui::toAnsi;

constexpr const char* colourKey = "Class Color";
constexpr const char* nameKey = "Class Name";
/// Qt walks and frees trees by recursion.
constexpr int mostGroupsInPath = 1000;

}  // namespace

std::vector<ProfileClass> ClassReclassProfileFile::read(const std::string& path) {
    const platform::IniFile file = platform::IniFile::read(path);
    std::vector<ProfileClass> classes;
    bool isOfThisKind = false;
    for (const std::string& section : file.sections()) {
        const std::string name = file.text(section, nameKey, section);
        if (std::ranges::count(name, '/') > mostGroupsInPath) return {};
        ProfileClass listed{fromAnsi(name), static_cast<std::uint32_t>(file.integer(section, colourKey)), {}};
        const std::size_t keys = file.keys(section).size();
        for (std::size_t entry = 0; entry < keys; ++entry) {
            const std::string original = file.text(section, std::to_string(entry));
            if (!original.empty()) listed.originals << fromAnsi(original);
        }
        isOfThisKind = isOfThisKind || file.find(section, colourKey) || !listed.originals.isEmpty();
        classes.push_back(std::move(listed));
    }
    if (!isOfThisKind) classes.clear();
    return classes;
}

void ClassReclassProfileFile::write(const std::string& path, const std::vector<ProfileClass>& classes) {
    platform::IniFile file;
    std::map<std::string, std::string> sectionOf;
    for (const ProfileClass& listed : classes) {
        const std::string name = toAnsi(listed.path);
        std::string& section = sectionOf[name];
        if (section.empty()) {
            section = name;
            for (int number = 2; file.hasSection(section); ++number)
                section = name + " (" + std::to_string(number) + ")";
            if (section != name) file.setText(section, nameKey, name);
        }
        file.setInteger(section, colourKey, listed.colour);
        std::size_t entry = file.keys(section).size() - 1;
        for (const QString& original : listed.originals)
            file.setText(section, std::to_string(entry++), toAnsi(original));
    }
    file.write(path);
}

}  // namespace gridman
