#include "ui/frame/session/string_table.h"

#include <algorithm>
#include <iterator>

#include "platform/text.h"
#include "spatial/texts.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

namespace text = spatial::text;

/// What the host's scripts compare reads differently from the system's own texts.
constexpr text::Entry scriptTexts[] = {
    {text::GridKey, R"(\\Lu\Grid)"},
    {text::GridQueryMethod, "Conditional Grid Select (3.0)"},
    {text::SlopeAspectMethod, "Slope and Aspect (3.0)"},
    {text::GridMathMethod, "Grid Math (3.0)"},
    {text::ViewshedMethod, "ViewShed (3.0)"},
    {text::InverseDistanceMethod, "Inverse Distance Weighting (3.0)"},
    {text::RectangularMethod, "Rectangular Interpolation (3.0)"},
    {text::HuffModelMethod, "Huff Model (3.0)"},
    {text::LocationProfileMethod, "Location Profile (3.0)"},
    {text::NaturalNeighbourMethod, "Natural Neighbor Interpolator (3.0)"},
    {text::TinMethod, "TIN Interpolator (3.0)"},
};

/// In all other texts only the backslashes are doubled.
QString scriptTextOf(std::int32_t id) {
    const auto* own = std::ranges::find(scriptTexts, id, &text::Entry::number);
    if (own != std::end(scriptTexts)) return own->wording;
    return QString(text::wordingOf(id)).replace("\\", R"(\\)");
}

}  // namespace

const char* luStringTranslate(std::int32_t id) {
    static char buffer[2048];
    const QString translated = TranslateText(scriptTextOf(id));
    const platform::CodePage* page = platform::CodePage::find(IvBinaryDictionary1.codePage());
    platform::copyText(buffer, (page ? *page : platform::CodePage::ansi()).fromUtf16(translated.toStdU16String()));
    return buffer;
}

}  // namespace gridman
