// The operations on the raster table of a finished grid.
#include "gridfile/VKGridApi.h"
#include "gridfile/format/raster_table.h"
#include "platform/text.h"

namespace gridfile {
namespace {

constexpr std::size_t textBufferSize = 256;
// A result code, not a length, so a change to textBufferSize must leave it alone.
constexpr LuErrorCode noKeyMatched = 256;

// luGetCharSetName hands out this buffer itself, so a later luSetCharSetName also changes the text
// that earlier callers still point at.
char charSetName[textBufferSize] = "WindowsLatin1";

std::string tableOf(const char* path) {
    require(path != nullptr, status::cannotOpen);
    return rasterTablePath(path);
}

// A null prefix matches every line, and case does not count. The lines are copied into strings
// because `text` ends with this function.
std::vector<std::string> matchingLines(const char* tablePath, const char* prefix) {
    const std::string text = readTableText(tableOf(tablePath));
    std::vector<std::string> lines;
    for (const std::string_view line : metadataLines(text)) {
        if (prefix == nullptr || platform::startsWithNoCase(line, prefix)) lines.emplace_back(line);
    }
    return lines;
}

}  // namespace

LuErrorCode luAddMetaData(const char* tablePath, const char* key, const char* value) {
    return guarded([&] {
        const std::string path = tableOf(tablePath);
        requireArguments(key, value);
        editTableText(path, [&](const std::string& text) {
            auto edited = withMetadataEntry(text, {key, value});
            // A table without metadata ends in writeFailed: the callback throws, as it has no
            // edited text to hand back.
            if (!edited) throw StatusError(status::writeFailed, path + " has no metadata");
            return *std::move(edited);
        });
    });
}

// Counts the matching lines whether or not they parse. For the same table and prefix
// luGetMetaDataKeys may therefore deliver fewer entries, but not more, so this count is enough to
// size its arrays.
LuErrorCode luGetNumMetaDataKeys(const char* tablePath, const char* prefix, std::int32_t* count) {
    return guarded([&] {
        requireArguments(count);
        *count = static_cast<std::int32_t>(matchingLines(tablePath, prefix).size());
    });
}

// Each element of `keys` and `values` must point at a buffer of textBufferSize characters. Entries
// are packed: a line that does not parse takes up no element.
LuErrorCode luGetMetaDataKeys(const char* tablePath, const char* prefix, char** keys, char** values) {
    std::size_t delivered = 0;
    const LuErrorCode result = guarded([&] {
        for (const std::string& line : matchingLines(tablePath, prefix)) {
            const auto entry = parseMetadataLine(line);
            if (!entry) continue;
            // Checked only when there is an entry to deliver, so null arrays still get
            // noKeyMatched if nothing matches.
            requireArguments(keys, values);
            platform::copyText(keys[delivered], textBufferSize, entry->key);
            platform::copyText(values[delivered], textBufferSize, entry->value);
            ++delivered;
        }
    });
    return result == status::ok && delivered == 0 ? noKeyMatched : result;
}

LuErrorCode luSetTransparent(const char* tablePath, int on, std::int32_t colour) {
    return guarded([&] {
        editTableText(tableOf(tablePath), [&](const std::string& text) {
            // When `on` is 0 the colour is ignored, and the empty optional asks for no
            // transparency.
            return withTransparency(text, on != 0 ? std::optional(colour) : std::nullopt);
        });
    });
}

const char* luGetCharSetName() {
    return charSetName;
}

LuErrorCode luSetCharSetName(const char* name) {
    return guarded([&] {
        requireArguments(name);
        platform::copyText(charSetName, std::string(name));
    });
}

}  // namespace gridfile
