#pragma once

#include <QHash>
#include <QString>
#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// The translations of the texts that the windows show.
class Dictionary {
public:
    enum class Language { Native, English, Japanese };

    /// Reads a file in UTF-8 with one text a line: as it is written in the program, then in English and in Japanese,
    /// parted by tabs, with "\n" for a line break. Without that file all texts stay as they are.
    void load(const std::string& path, Language language);

    QString translate(const QString& text) const { return translations_.value(text, text); }

    int codePage() const;
    /// Whether the language is written with characters of two bytes.
    bool isFarEastern() const { return language_ == Language::Japanese; }

private:
    Language language_ = Language::English;
    QHash<QString, QString> translations_;
};

/// The dictionary of the whole library.
extern Dictionary IvBinaryDictionary1;

}  // namespace gridman
