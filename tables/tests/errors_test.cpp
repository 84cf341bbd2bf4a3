/*
 * Asks for a known and an unknown message number, the latter with the error trap off and on.
 */
#include <gmock/gmock.h>

#include "tables/errors/error_trap.h"
#include "tables/errors/message_table.h"

namespace tabrix {
namespace {

TEST(Texts, AMissingOneIsFatalOnlyWithTheTrapOn) {
    EXPECT_STREQ(GetMessageText(6035), "into ");
    EXPECT_STREQ(GetMessageText(12345), "");
    setErrorTrap(true);
    EXPECT_THROW(GetMessageText(12345), FatalError);
    setErrorTrap(false);
}

}  // namespace
}  // namespace tabrix
