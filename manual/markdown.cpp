// Qt parses the Markdown. Its own HTML fixes every font and margin in place, so plain HTML is written here.
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextDocument>
#include <QTextList>
#include <QTextTable>
#include <algorithm>
#include <stdexcept>

#include "manual/manual.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"

namespace manual {
namespace {

using platform::ui::toQt;
using platform::ui::toUtf8;

// Punctuation goes and each space becomes a hyphen, so "Lines & Areas" gives "lines--areas".
// Topics and headings both come through here, which makes their anchors agree.
QString anchorOf(const QString& heading) {
    return heading.toLower().remove(QRegularExpression("[^\\w -]")).replace(' ', '-');
}

// The order matters: README.md first becomes index.md and then index.html. An anchor behind the
// name stays, as in maps.html#contour.
QString pageOf(QString link) {
    return link.replace("README.md", "index.md").replace(".md", ".html");
}

// Both arguments go in at once, so a %1 within the content is left alone. The content must be
// escaped already.
QString within(const QString& tag, const QString& html) {
    return QString("<%1>%2</%1>").arg(tag, html);
}

// Appends a document's HTML to a chapter and gathers its headings, links and pictures on the way.
// The tag that is open carries over from block to block, since Qt gives list items and lines of
// code as separate blocks.
class HtmlWriter {
public:
    explicit HtmlWriter(Chapter& chapter) : chapter_(chapter) {}

    void write(const QTextDocument& document) {
        for (auto part = document.rootFrame()->begin(); !part.atEnd(); ++part) {
            // A part of the root frame is either a frame or a block. For a block there is no
            // current frame, and the cast gives null.
            if (const auto* table = qobject_cast<QTextTable*>(part.currentFrame())) {
                writeTable(*table);
            } else {
                writeBlock(part.currentBlock());
            }
        }
        // A list or code at the very end has no following block that would close it.
        surroundWith({});
    }

private:
    /// Ends the list or the code that is open, unless it goes on.
    void surroundWith(const QString& tag) {
        if (tag == openTag_) return;
        if (!openTag_.isEmpty()) chapter_.html += "</" + openTag_ + ">\n";
        if (!tag.isEmpty()) chapter_.html += '<' + tag + '>';
        openTag_ = tag;
    }

    QString pictureOf(const QTextImageFormat& format) {
        // addChapter loads the files of these names once the text is written.
        chapter_.pictures << format.name();
        const QString caption = format.property(QTextFormat::ImageAltText).toString();
        return QString("<img src=\"%1\" alt=\"%2\">").arg(format.name().toHtmlEscaped(), caption.toHtmlEscaped());
    }

    QString textOf(const QTextBlock& block) {
        QString html;
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QTextCharFormat format = part.fragment().charFormat();
            if (format.isImageFormat()) {
                html += pictureOf(format.toImageFormat());
                continue;
            }
            // Escaping comes before the tags, which would otherwise be escaped as well. The
            // wrapping then goes from the inside out: code, italic, bold, link.
            QString text = part.fragment().text().toHtmlEscaped();
            if (format.fontFixedPitch()) text = within("code", text);
            if (format.fontItalic()) text = within("i", text);
            if (format.fontWeight() >= QFont::Bold) text = within("b", text);
            if (!format.anchorHref().isEmpty()) {
                // Kept with its .md name, because readManual finds the chapters' files by it; only
                // the href leads to the page.
                chapter_.links << format.anchorHref();
                text = QString("<a href=\"%1\">%2</a>").arg(pageOf(format.anchorHref()).toHtmlEscaped(), text);
            }
            html += text;
        }
        return html;
    }

    void writeBlock(const QTextBlock& block) {
        if (block.text().isEmpty()) return;
        if (const QTextList* list = block.textList()) {
            surroundWith(list->format().style() == QTextListFormat::ListDecimal ? "ol" : "ul");
            chapter_.html += within("li", textOf(block)) + '\n';
        } else if (block.blockFormat().hasProperty(QTextFormat::BlockCodeFence)) {
            // Every line of code is a block of its own. The line break goes before each but the
            // first, so that none follows the opening tag.
            if (openTag_ == "pre") chapter_.html += '\n';
            surroundWith("pre");
            chapter_.html += block.text().toHtmlEscaped();
        } else if (const int level = block.blockFormat().headingLevel()) {
            surroundWith({});
            const QString anchor = anchorOf(block.text());
            chapter_.headings.push_back({level, block.text(), anchor});
            // The level fills both places of %1 first; the anchor and the text then take %2 and %3
            // together, so that a percent sign in the heading cannot be taken for a place.
            chapter_.html += QString("<h%1 id=\"%2\">%3</h%1>\n").arg(level).arg(anchor, block.text().toHtmlEscaped());
        } else {
            surroundWith({});
            chapter_.html += within("p", textOf(block)) + '\n';
        }
    }

    void writeTable(const QTextTable& table) {
        surroundWith("table");
        for (int row = 0; row < table.rows(); ++row) {
            QString cells;
            for (int column = 0; column < table.columns(); ++column) {
                cells += within(row == 0 ? "th" : "td", textOf(table.cellAt(row, column).begin().currentBlock()));
            }
            chapter_.html += within("tr", cells) + '\n';
        }
        // Closed at once, or a table directly behind this one would continue it.
        surroundWith({});
    }

    Chapter& chapter_;
    QString openTag_;
};

void addChapter(Manual& book, const std::string& folder, const QString& file) {
    QString markdown = toQt(platform::readWholeFile(platform::joinPath(folder, toUtf8(file))));
    // The heading is only looked at, not matched, so that removing the matches below takes out the
    // comment and leaves the heading. For "topics: 2000 2935" above "## Contour" in maps.md, both
    // numbers lead to maps.html#contour.
    const QRegularExpression topicLine("<!-- topics: ([0-9 ]+) -->\n(?=#+ (.*))");
    for (const QRegularExpressionMatch& line : topicLine.globalMatch(markdown)) {
        for (const QString& number : line.captured(1).split(' ', Qt::SkipEmptyParts)) {
            // The map serves the whole manual, so a topic used in an earlier chapter is refused,
            // too.
            if (!book.topics.emplace(number.toInt(), pageOf(file) + '#' + anchorOf(line.captured(2))).second) {
                throw std::runtime_error(toUtf8(file + ": topic " + number + " has a heading already."));
            }
        }
    }

    QTextDocument document;
    document.setMarkdown(markdown.remove(topicLine));
    Chapter chapter{.file = file, .page = pageOf(file)};
    HtmlWriter(chapter).write(document);
    for (const QString& name : chapter.pictures) {
        const std::string picture = platform::readWholeFile(platform::joinPath(folder, toUtf8(name)));
        // A picture that another chapter shows already is kept as it is.
        book.pictures.emplace(name, QByteArray::fromStdString(picture));
    }
    if (chapter.headings.empty()) throw std::runtime_error(toUtf8(file + " has no title."));
    book.chapters.push_back(std::move(chapter));
}

}  // namespace

Manual readManual(const std::string& folder) {
    Manual book{.styleSheet = toQt(platform::readWholeFile(platform::joinPath(folder, "style.css")))};
    addChapter(book, folder, "README.md");
    // A copy, because addChapter appends to the chapters and may move them in memory while the
    // loop still runs.
    const QStringList links = book.chapters.front().links;
    for (const QString& link : links) {
        // "maps.md#contour" gives maps.md, and a link within the contents gives nothing and is
        // passed over. A file linked twice is added once, at its first place. Only the links of
        // the contents are followed, and each must name a file in the folder.
        const QString file = link.section('#', 0, 0);
        if (!file.isEmpty() && std::ranges::count(book.chapters, file, &Chapter::file) == 0) {
            addChapter(book, folder, file);
        }
    }
    return book;
}

}  // namespace manual
