// Turns the manual's Markdown into help pages and the tutorial's document.
//
// README.md is the contents, and the files that it links are the chapters, in that order. A comment on the line above a
// heading names the help topics that lead there:
//
//     <!-- topics: 2000 2935 -->
//     ## Contour
//
// Paragraphs, flat lists, tables, code, emphasis, links and pictures are understood. Failures throw.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <map>
#include <string>
#include <vector>

#include "platform/door.h"

namespace manual LU_DOOR {

struct Heading {
    int level;
    QString text;
    QString anchor;  ///< as repository browsers make it, so that one link serves there and in the help
};

/// One Markdown file.
struct Chapter {
    QString file;  ///< "tutorial.md"
    QString page;  ///< "tutorial.html"
    QString html;  ///< of the body, with links to the help's pages
    std::vector<Heading> headings;
    QStringList links;     ///< as they are written
    QStringList pictures;  ///< their files' names: "pictures/legend.png"
};

struct Manual {
    std::vector<Chapter> chapters;           ///< the contents first
    std::map<int, QString> topics;           ///< where each leads: "maps.html#contour"
    std::map<QString, QByteArray> pictures;  ///< the files that chapters show, by name
    QString styleSheet;
};

Manual readManual(const std::string& folder);
/// A page for each chapter, "index.html" for the contents, and "<topic>.html", which leads to the topic's heading.
void writeHelp(const Manual& book, const std::string& folder);
/// The chapter "tutorial.md" as PDF.
void writeTutorial(const Manual& book, const std::string& path);

}  // namespace manual
