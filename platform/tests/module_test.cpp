/*
 * Loads small libraries from the modules folder under the program's own folder and checks how
 * names are matched, how long a library stays loaded, which exports a handle reaches and which
 * error numbers stay behind. The tests run in one process, so a library left loaded by one of them
 * would be seen by the next. That is why findModule() is expected to come back empty before a test
 * starts counting.
 */
#include "platform/module.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/system.h"

namespace platform {
namespace {

Module load(const std::string& name) {
    return loadModule(programFolder() + "modules/" + name);
}

TEST(Module, IsFoundWhateverTheCaseAndEnding) {
    for (const char* name : {"luCounter.so", "LUCOUNTER.DLL", "lucounter.rhl", "luCounter.ghl", "luCounter"}) {
        const Module module = load(name);
        ASSERT_TRUE(module) << name;
        EXPECT_EQ(module.modulePath(), programFolder() + "modules/luCounter.so");
        EXPECT_EQ(module.moduleVersion(), "1, 2");
    }
    EXPECT_EQ(loadModule("LUPLATFORM.dll").modulePath(), applicationFolder() + "luplatform.so");
}

TEST(Module, LivesUntilItsLastReferenceAndThenStartsFresh) {
    int unloads = 0;
    EXPECT_FALSE(findModule("luCounter"));
    Module first = load("luCounter");
    Module second = load("luCounter");
    first.proc<void(int*)>("countUnloadsIn")(&unloads);
    // Ordinal 101 is nextNumber, which gives 1 here and 2 through the handle found below, so both
    // reach the same state. Ordinal 102 is loadCount: its 1 shows that two loads ran the hook
    // once.
    EXPECT_EQ(first.proc<int()>(101)(), 1);
    freeModule(first);
    EXPECT_EQ(findModule("LuCounter.dll").proc<int()>(101)(), 2);
    EXPECT_EQ(second.proc<int()>(102)(), 1);
    EXPECT_EQ(unloads, 0);

    freeModule(second);
    EXPECT_EQ(unloads, 1);
    EXPECT_FALSE(findModule("luCounter"));
    EXPECT_EQ(load("luCounter").proc<int()>("nextNumber")(), 1);
}

TEST(Module, TwoLibrariesWithOneNameNeverMeet) {
    const Module twin = load("luTwin");
    const auto call = [](const Module& module, const char* name) { return module.proc<const char*()>(name)(); };
    EXPECT_STREQ(call(twin, "nameSeenByTwin"), "twin");
    EXPECT_STREQ(call(twin, "ownNameStdCall"), "twin");
    EXPECT_STREQ(call(twin, "askCounter"), "counter");

    EXPECT_EQ(twin.proc("nextNumber"), nullptr) << "a name of a linked library";
    EXPECT_EQ(twin.proc(101), nullptr) << "an ordinal of a linked library";
    const Module linked = findModule("luCounter");
    EXPECT_STREQ(call(linked, "ownName"), "counter");
    EXPECT_EQ(linked.proc<int()>("loadCount")(), 0) << "no hook runs for a library that is only linked";
}

TEST(Module, FailuresLeaveTheirNumberOnTheirThread) {
    EXPECT_FALSE(load("luNothing"));
    EXPECT_EQ(lastError(), moduleNotFound);
    EXPECT_FALSE(load("luRefusing"));
    EXPECT_EQ(lastError(), moduleRefused);
    EXPECT_FALSE(findModule("luRefusing"));
    EXPECT_EQ(load("luCounter").proc(103), nullptr);
    EXPECT_EQ(lastError(), procNotFound);

    // Neither the 5 set on another thread nor the load that succeeds changes this thread's number,
    // which still tells of ordinal 103.
    std::thread([] { setLastError(5); }).join();
    EXPECT_TRUE(load("luCounter"));
    EXPECT_EQ(lastError(), procNotFound);
}

}  // namespace
}  // namespace platform
