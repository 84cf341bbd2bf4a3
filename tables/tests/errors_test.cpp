#include <gmock/gmock.h>

#include "tables/errors/error_list.h"
#include "tables/errors/message_table.h"

namespace tabrix {
namespace {

using testing::EndsWith;

class Errors : public testing::Test {
protected:
    Errors() { ClearErrors(); }
    ~Errors() override { setErrorTrap(false); }
};

TEST_F(Errors, AnIdStandsOnceWithItsFirstTextsAndHighestSeverity) {
    PushError(891);
    PushError(644, "first", {}, 2);
    PushError(644, "second", {}, 4);
    PushError(644, "third", {}, 3);

    EXPECT_EQ(LastErrorId(), 891);
    ASSERT_EQ(ErrorCount(), 2);
    EXPECT_EQ(pendingErrors()[1].severity, 4);
    EXPECT_EQ(pendingErrors()[1].firstText, "first");
}

TEST_F(Errors, WhatDoesNotFitIsLostAndSaidSo) {
    for (int id = 1; id <= 31; ++id) PushError(id);
    EXPECT_TRUE(IsErrorPending(30));
    EXPECT_FALSE(IsErrorPending(31));
    EXPECT_THAT(FormatPendingErrors(60), EndsWith("Too many errors.  Error information has been lost."));
    EXPECT_EQ(FormatPendingErrors(60).size(), 59U);

    ClearErrors();
    PushError(1, std::string(9500, 'x'), "more");
    PushError(2);
    ASSERT_EQ(ErrorCount(), 1);
    EXPECT_EQ(pendingErrors()[0].firstText.size(), 8999U);
    EXPECT_EQ(pendingErrors()[0].secondText, "");
}

TEST_F(Errors, AMarkSeesARepeatedIdAndDropsOnlyLaterErrors) {
    PushError(615);
    const ErrorMark mark;
    EXPECT_FALSE(mark.pushedSince());
    PushError(615);
    EXPECT_TRUE(mark.pushedSince());
    PushError(644);

    mark.dropErrors();
    EXPECT_FALSE(mark.pushedSince());
    EXPECT_EQ(ErrorCount(), 1);
}

TEST_F(Errors, FormattingFillsPlaceholdersAndStopsAtAGroupMark) {
    EXPECT_EQ(FormatErrorEntry({4, 1, "a", ""}, "^0+^1=^^^x^"), "a+=^^x^");

    CloseErrorGroup();
    EXPECT_EQ(ErrorCount(), 0);
    PushError(611);
    CloseErrorGroup();
    PushError(612);
    EXPECT_EQ(FormatPendingErrors(100), "An identifier ");
}

TEST_F(Errors, AMissingTextIsFatalOnlyWithTheTrapOn) {
    EXPECT_STREQ(GetMessageText(6035), "into ");
    EXPECT_TRUE(IsMessageId(7123));
    EXPECT_STREQ(GetMessageText(12345), "");
    setErrorTrap(true);
    EXPECT_THROW(GetMessageText(12345), FatalError);
}

}  // namespace
}  // namespace tabrix
