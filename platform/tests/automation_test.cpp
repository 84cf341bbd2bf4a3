#include "platform/automation.h"

#include <gmock/gmock.h>

namespace platform {
namespace {

struct Halver : Dispatch {
    Halver() {
        offer("Half", 7, 1, [](Arguments arguments) { return arguments[0].toReal() / 2; });
        offer("Fail", 8, 0, [](Arguments) -> Value { throw std::logic_error("No such table."); });
    }
};

TEST(Automation, CallsByNameOrIdAndConvertsAnswers) {
    Halver object;
    EXPECT_EQ(object.invoke("HALF", {" 5"}).toText(), "2.5");
    EXPECT_EQ(object.invoke(7, {8}).toInteger(), 4);
    EXPECT_THROW(object.invoke("Half", {1e12}).toInteger(), DispatchError);
    EXPECT_THROW(object.invoke("Half", {"five"}), DispatchError);
    EXPECT_THROW(object.invoke("Half"), DispatchError);
    EXPECT_THROW(object.invoke(9), DispatchError);
    EXPECT_THAT([&] { object.invoke("Fail"); }, testing::ThrowsMessage<DispatchError>("No such table."));
}

TEST(Automation, AnObjectIsKnownWhileItLives) {
    {
        Halver object;
        registerObject("Kestova.Application", object);
        EXPECT_EQ(&createObject("kestova.application"), &object);
    }
    EXPECT_EQ(activeObject("Kestova.Application"), nullptr);
    EXPECT_THROW(createObject("Kestova.Application"), DispatchError);
}

}  // namespace
}  // namespace platform
