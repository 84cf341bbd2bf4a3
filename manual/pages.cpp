// The manual's two outputs: pages for a browser, and the tutorial for paper.
#include <QBuffer>
#include <QImage>
#include <QPdfWriter>
#include <QRegularExpression>
#include <QTextDocument>
#include <QUrl>
#include <algorithm>
#include <stdexcept>

#include "manual/manual.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"

namespace manual {
namespace {

using platform::ui::toUtf8;

// The marks %1 to %3 take the title, the navigation and the chapter's HTML; writeHelp() fills all
// three in one call.
constexpr const char* chapterPage = R"(<!DOCTYPE html>
<html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>%1</title><link rel="stylesheet" href="style.css">
<nav>%2</nav>
<main>%3</main></html>
)";

// One arg() call fills both places of %1. The refresh leads on at once, and the link serves a
// reader whose browser doesn't follow it.
constexpr const char* topicPage = R"(<!DOCTYPE html>
<html lang="en"><meta charset="utf-8"><meta http-equiv="refresh" content="0; url=%1">
<title>Lumatra help</title><a href="%1">Lumatra help</a></html>
)";

constexpr const char* paperStyle =
    "h1, h2 { color: #17566b } h2 { margin-top: 20px; margin-bottom: 4px } p { margin-top: 6px; margin-bottom: 6px }"
    "li { margin-bottom: 3px } pre { background-color: #eef3f5 } pre, code { font-family: 'DejaVu Sans Mono' }";

void writeFile(const std::string& path, const QByteArray& bytes) {
    // Names may hold a folder of their own, such as pictures/legend.png, so it has to exist before
    // the file is begun.
    platform::makeFolders(platform::folderOf(path));
    platform::NewFile file(path);
    file.write(bytes.data(), static_cast<std::size_t>(bytes.size()));
    file.commit();
}

/// All chapters, and the sections of the one that shows.
QString navigation(const Manual& book, const Chapter& shown) {
    QString html;
    for (const Chapter& chapter : book.chapters) {
        for (const Heading& heading : chapter.headings) {
            const bool isTitle = heading.level == 1;
            // Every chapter shows its title, but only the shown one its sections of level 2. The
            // chapters are compared by address, so `shown` must be an element of book.chapters and
            // not a copy.
            if (!isTitle && (&chapter != &shown || heading.level > 2)) continue;
            const char* kind = !isTitle ? "section" : &chapter == &shown ? "chapter shown" : "chapter";
            // A section needs no page in its link, since sections are listed only on the page that
            // holds them.
            const QString target = isTitle ? chapter.page : '#' + heading.anchor;
            html += QString("<a class=\"%1\" href=\"%2\">%3</a>\n").arg(kind, target, heading.text.toHtmlEscaped());
        }
    }
    return html;
}

}  // namespace

void writeHelp(const Manual& book, const std::string& folder) {
    const auto write = [&folder](const QString& name, const QString& text) {
        writeFile(platform::joinPath(folder, toUtf8(name)), text.toUtf8());
    };
    write("style.css", book.styleSheet);
    for (const auto& [name, bytes] : book.pictures) writeFile(platform::joinPath(folder, toUtf8(name)), bytes);
    // A window knows only its topic's number, so each number gets a small page that leads on:
    // 2935.html to maps.html#intervals, for instance.
    for (const auto& [topic, target] : book.topics) {
        write(QString::number(topic) + ".html", QString(topicPage).arg(target));
    }
    for (const Chapter& chapter : book.chapters) {
        // Each chapter must have at least one heading, as front() of an empty list is undefined.
        const QString title = chapter.headings.front().text.toHtmlEscaped();
        // arg() with several texts replaces the marks in a single pass. Chained calls would also
        // replace a "%2" that stands in a chapter's own text.
        write(chapter.page, QString(chapterPage).arg(title, navigation(book, chapter), chapter.html));
    }
}

void writeTutorial(const Manual& book, const std::string& path) {
    const auto tutorial = std::ranges::find(book.chapters, QString("tutorial.md"), &Chapter::file);
    if (tutorial == book.chapters.end()) throw std::runtime_error("The contents don't link tutorial.md.");

    QTextDocument document;
    document.setDefaultFont(QFont("DejaVu Sans", 10));
    // The style sheet applies only to HTML that is set after it, so this has to precede setHtml().
    document.setDefaultStyleSheet(paperStyle);
    // The pictures are entered under the names that the HTML uses, so the document finds them here
    // and needs no files on the disk.
    for (const auto& [name, bytes] : book.pictures) {
        document.addResource(QTextDocument::ImageResource, QUrl(name), QImage::fromData(bytes));
    }
    // On paper a link leads nowhere.
    document.setHtml(QString(tutorial->html).remove(QRegularExpression("</?a\\b[^>]*>")));

    // The PDF grows in memory, and the file is written only when printing is over. The buffer is
    // declared before the writer because it must outlive it.
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    QPdfWriter paper(&bytes);
    paper.setTitle("Lumatra Tutorial");
    paper.setPageSize(QPageSize(QPageSize::A4));
    paper.setPageMargins({0, 0, 0, 0});  // the document leaves 2 cm of its own
    document.print(&paper);
    writeFile(path, bytes.data());
}

}  // namespace manual
