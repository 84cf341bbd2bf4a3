/*
 * Checks the manual against the program's sources, against itself and as written help. Each test
 * reads the manual afresh from the source tree that LUMATRA_SOURCE names. One test searches the
 * sources for topic numbers and wants each in the manual, and another compares all links with the
 * headings. The last writes the help to a scratch folder and opens it where no browser can show
 * it, catching the message that the user would get.
 */
#include "manual/manual.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QTest>
#include <algorithm>

#include "harness/scratch.h"
#include "platform/file.h"
#include "platform/ui/app.h"

namespace manual {
namespace {

using platform::ui::toQt;
using platform::ui::toUtf8;
using testing::HasSubstr;

/// The help topics that the sources of all but tests name, each with one of its files.
std::map<int, QString> topicsInSources(const QDir& root) {
    // Each of the three alternatives has a group of its own for the number. They fit, for
    // instance, "topic = 2000", "openHelp(path, 335)" and "addPage("Name", 5137)".
    const QRegularExpression namings(
        R"([Tt]opic\w* ?[={] ?(\d+)|Help\w*\((?:[^;()]*, )?(\d+)\)|(?:Form|addPage)\(\s*(?:"[^"]*",\s*)?(\d+)[,)])");
    const QRegularExpression block(R"(namespace topic \{[^}]*)");
    std::map<int, QString> topics;
    for (const QString& folder : root.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        // A folder with a CMake cache is a build tree, whose generated sources don't count.
        if (QFile::exists(root.filePath(folder + "/CMakeCache.txt")) || folder == "build") continue;
        for (QDirIterator files(root.filePath(folder), {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();) {
            const QString file = root.relativeFilePath(files.next());
            if (file.contains("/tests/")) continue;
            QString text = toQt(platform::readWholeFile(toUtf8(files.filePath())));
            // Constants in a topic namespace lack the word that the search looks for. "constexpr
            // int grid = 2000" is therefore added once more as "topicgrid = 2000", which the first
            // alternative finds. Only the first such block of a file is seen.
            text += block.match(text).captured().replace("constexpr int ", "topic");
            for (const QRegularExpressionMatch& naming : namings.globalMatch(text)) {
                // Only one group takes part in a match, so the last captured one holds the number.
                // emplace() keeps the first file found for a topic.
                topics.emplace(naming.captured(naming.lastCapturedIndex()).toInt(), file);
            }
        }
    }
    // Zero is no topic: openHelp() answers it with the index page, as tested below.
    topics.erase(0);
    return topics;
}

class ManualTest : public testing::Test {
protected:
    // Members are made in the order of their declaration: the application first, and the root
    // before the book that is read from it.
    const QApplication& application = platform::ui::ensureApplication();
    const QDir root{qEnvironmentVariable("LUMATRA_SOURCE")};
    const Manual book = readManual(toUtf8(root.filePath("manual")));
};

TEST_F(ManualTest, HasEveryTopicThatAWindowNames) {
    const std::map<int, QString> named = topicsInSources(root);
    // One for each way of naming a topic, lest the search go blind.
    for (const int topic : {2000, 335, 12015, 16065, 5137}) EXPECT_TRUE(named.contains(topic)) << topic;
    for (const auto& [topic, file] : named) {
        EXPECT_TRUE(book.topics.contains(topic)) << toUtf8(file) << " names topic " << topic;
    }
}

TEST_F(ManualTest, EveryLinkLeadsToAHeadingAndEveryFileIsInTheContents) {
    QStringList targets;
    for (const Chapter& chapter : book.chapters) {
        targets << chapter.file;
        for (const Heading& heading : chapter.headings) targets << chapter.file + '#' + heading.anchor;
    }
    // removeDuplicates() returns how many entries it dropped, so any number but 0 means an
    // ambiguous target.
    EXPECT_EQ(targets.removeDuplicates(), 0) << "two headings of a chapter are alike";
    for (const Chapter& chapter : book.chapters) {
        for (const QString& link : chapter.links) {
            // A link that begins with # stays in its chapter: "#intervals" in maps.md is looked up
            // as "maps.md#intervals".
            EXPECT_TRUE(targets.contains(link.startsWith('#') ? chapter.file + link : link))
                << toUtf8(chapter.file + " links " + link);
        }
    }
    // The other direction: a chapter on the disk that the contents leave out would never be read,
    // and so no link check would notice it.
    for (const QString& file : QDir(root.filePath("manual")).entryList({"*.md"})) {
        EXPECT_TRUE(targets.contains(file)) << toUtf8(file);
    }
}

TEST_F(ManualTest, WithoutABrowserTheUserIsToldWhereThePageLies) {
    const harness::ScratchFolder folder;
    writeHelp(book, folder.path("lu.chm"));
    EXPECT_THAT(folder.read("lu.chm/2935.html"), HasSubstr("url=maps.html#intervals"));
    EXPECT_THAT(folder.read("lu.chm/maps.html"), HasSubstr("id=\"intervals\""));
    EXPECT_THAT(folder.read("lu.chm/maps.html"), HasSubstr("<img src=\"pictures/legend.png\" alt=\"A horizontal"));
    EXPECT_EQ(folder.read("lu.chm/pictures/legend.png"),
              platform::readWholeFile(toUtf8(root.filePath("manual/pictures/legend.png"))));

    std::string told;
    platform::ui::answerMessagesWith([&told](const platform::ui::Message& message) {
        told = toUtf8(message.detail);
        return platform::ui::ModalResult::Ok;
    });
    // Declared after `told`, so it runs before `told` goes and takes off the handler that refers
    // to it. The old environment is captured here, before the test changes it.
    const auto restore = qScopeGuard([path = qgetenv("PATH"), screen = qgetenv("QT_QPA_PLATFORM")] {
        platform::ui::answerMessagesWith({});
        qputenv("PATH", path);
        qputenv("QT_QPA_PLATFORM", screen);
    });
    const std::pair<int, const char*> cases[] = {{2935, "lu.chm/2935.html"}, {0, "lu.chm/index.html"}};
    for (const auto& [topic, page] : cases) {
        // The help is asked for as LU.chm but lies in lu.chm, so the message must give the name as
        // it is on the disk.
        EXPECT_FALSE(platform::ui::openHelp(folder.path("LU.chm"), topic));
        EXPECT_EQ(told, folder.path(page));
    }

    // A desktop whose opener starts, and then finds no browser.
    const QString opener = toQt(folder.write("xdg-open", "#!/bin/sh\nexit 3\n"));
    QFile::setPermissions(opener, QFile::ReadOwner | QFile::ExeOwner);
    // With the scratch folder as the whole path, the script above is the only xdg-open to be
    // found.
    qputenv("PATH", folder.path().c_str());
    qputenv("QT_QPA_PLATFORM", "xcb");
    platform::ui::openHelp(folder.path("lu.chm"), 2000);
    // The opener's failure shows only after it has ended, so the message may come later, while
    // events are processed. Until then `told` holds the index page of the last case and can't
    // match too early.
    EXPECT_TRUE(QTest::qWaitFor([&] { return told == folder.path("lu.chm/2000.html"); }, 60'000)) << told;
}

}  // namespace
}  // namespace manual
