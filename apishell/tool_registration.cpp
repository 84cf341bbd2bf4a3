/*
 * Keeps the user's tools in the registry, one subkey for each, and takes entries whose titles
 * differ only in case for the same tool. Registering gathers the entries of the title from the
 * keys that toolKeys names, lets the mode decide whether they stay, and writes the new entry under
 * the last key. Unregistering gathers them the same way and deletes them. Texts are cut to their
 * limits before they are compared or stored, so an overlong title or location still matches its
 * stored form.
 */
#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "apishell/luApi.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "platform/text.h"

namespace apishell {
namespace {

using platform::RegKey;
using platform::RegRoot;

constexpr std::size_t longestTitle = 128;
constexpr std::size_t longestLocation = 260;
constexpr std::size_t longestDescription = 256;
constexpr std::size_t longestOwner = 32;

std::string_view cut(const char* text, std::size_t length) {
    return std::string_view(text ? text : "").substr(0, length);
}

/// The keys under which the user's tools may stand; new ones go under the last.
std::vector<std::string> toolKeys(int hostVersion) {
    // The key of the host version is always in the list, so back() has something to return. A
    // ToolsHome that is set and not empty follows it and thereby becomes the place for new
    // entries.
    std::vector<std::string> keys{
        platform::formatted(R"(Software\Kestova\Kestova\Professional\%d\Tools)", hostVersion)};
    if (const auto common = RegKey::open(RegRoot::Machine, R"(Software\Kestova\Kestova\Common)"))
        if (const auto home = common->text("ToolsHome"); home && !home->empty()) keys.push_back(*home);
    return keys;
}

/// The entries of one title. Removals reach the disk together with whatever is written before this object ends.
class EntriesOfTitle {
public:
    EntriesOfTitle(std::string_view title, int hostVersion) {
        for (const std::string& path : toolKeys(hostVersion)) {
            auto tools = RegKey::open(RegRoot::User, path);
            if (!tools) continue;
            for (const std::string& name : tools->subkeys()) {
                const auto entry = tools->open(name);
                // The key itself is pushed after this loop, so keys_.size() is already the index
                // it will have. Keys that did not open take no index.
                if (entry && same(entry->text("Title"), title))
                    entries_.push_back({keys_.size(), name, entry->text("Location")});
            }
            keys_.push_back(std::move(*tools));
        }
    }

    bool hasLocation(std::string_view location) const {
        return std::any_of(entries_.begin(), entries_.end(),
                           [&](const Entry& entry) { return same(entry.location, location); });
    }

    void removeAllBut(std::optional<std::string_view> location) {
        // An entry without a stored location matches no location, so it goes as well.
        for (const Entry& entry : entries_)
            if (!location || !same(entry.location, *location)) keys_[entry.key].deleteSubkey(entry.name);
    }

private:
    struct Entry {
        std::size_t key;
        std::string name;
        std::optional<std::string> location;
    };

    static bool same(const std::optional<std::string>& stored, std::string_view text) {
        return stored && platform::CodePage::ansi().compareNoCase(*stored, text) == 0;
    }

    std::vector<RegKey> keys_;
    std::vector<Entry> entries_;
};

/// A number from 10000 to 29999 that no entry under the key has; none after ten draws that all were taken.
std::optional<std::string> freeEntryName(const std::string& toolsKey) {
    static std::minstd_rand random(platform::tickCount());
    for (int tries = 0; tries < 10; ++tries) {
        const auto number = random() % 30000;
        // Draws below 10000 are lifted to five digits: 4321 becomes 14321, while 25000 stays.
        std::string name = std::to_string(number < 10000 ? number + 10000 : number);
        if (!RegKey::open(RegRoot::User, toolsKey + "\\" + name)) return name;
    }
    return std::nullopt;
}

}  // namespace

int luRegisterTool(const char* title, const char* description, const char* location, const char* owner, int autoload,
                   int hostVersion, int mode) {
    if (!title || !location) return 0;
    return gridfile::guardedOr(0, [&] {
        const std::string_view place = cut(location, longestLocation);
        EntriesOfTitle present(cut(title, longestTitle), hostVersion);
        // A tool that is already at this place is left as it stands, with its old description and
        // owner, and the call succeeds. Under replaceAll this test is skipped, so the entry is
        // written anew.
        if (mode != registration::replaceAll && present.hasLocation(place)) {
            if (mode == registration::replaceOtherLocations) present.removeAllBut(place);
            return 1;
        }

        const std::string toolsKey = toolKeys(hostVersion).back();
        const std::optional<std::string> name = freeEntryName(toolsKey);
        // Both are checked before anything is removed, so a call that ends here leaves the old
        // entries in place.
        if (!description || !name) return 0;
        if (mode == registration::replaceAll || mode == registration::replaceOtherLocations)
            present.removeAllBut(std::nullopt);

        RegKey entry = RegKey::create(RegRoot::User, toolsKey + "\\" + *name);
        entry.setText("Title", cut(title, longestTitle));
        entry.setText("Location", place);
        entry.setText("Description", cut(description, longestDescription));
        entry.setText("Owner", cut(owner, longestOwner));
        entry.setNumber("Autoload", autoload);
        entry.close();
        return 1;
    });
}

int luUnRegisterTool(const char* title, const char* /*location*/, int hostVersion) {
    // The location plays no part: entries of the title go wherever they point. The result is 0
    // whether or not there were any.
    if (title)
        gridfile::guarded([&] { EntriesOfTitle(cut(title, longestTitle), hostVersion).removeAllBut(std::nullopt); });
    return 0;
}

}  // namespace apishell
