#include "ui/frame/session/dictionary.h"

#include <QStringList>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"

namespace gridman {

Dictionary IvBinaryDictionary1;

void Dictionary::load(const std::string& path, Language language) {
    language_ = language;
    translations_.clear();
    if (!platform::fileExists(platform::resolvePath(path))) return;

    platform::TextFile file(path);
    for (std::string line; file.readLine(line);) {
        const QStringList texts = platform::ui::toQt(line).replace("\\n", "\n").split('\t');
        const QString translation = texts.value(static_cast<int>(language));
        if (!translation.isEmpty()) translations_.insert(texts.front(), translation);
    }
}

int Dictionary::codePage() const {
    constexpr int western = 1252;
    constexpr int japanese = 932;
    return isFarEastern() ? japanese : western;
}

}  // namespace gridman
