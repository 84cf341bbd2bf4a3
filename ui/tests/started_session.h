// The surroundings of a test of the tools: the system started in a scripted host, a scripted user, an empty folder.
#pragma once

#include "gridfile/VKGridApi.h"
#include "harness/scratch.h"
#include "platform/module.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "platform/tests/scripted_host.h"
#include "platform/ui/tests/scripted_user.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/session.h"
#include "ui/manager/startup.h"

namespace gridman {

using platform::ui::controlOf;
using platform::ui::enterInto;
using platform::ui::ModalResult;
using platform::ui::press;
using platform::ui::savePicture;
using platform::ui::showActive;
using platform::ui::toQt;
using platform::ui::typeInto;

/// An entry of the library, found as the host finds it: `entry<void(const char*)>("callReprojectGateMode")(path)`.
template <class Procedure = void()>
Procedure* entry(const char* name) {
    Procedure* found = platform::findModule("luGridMan.dll").proc<Procedure>(name);
    if (!found) throw std::logic_error(std::string("No such entry: ") + name);
    return found;
}

/// A table as the scripted host is to describe it.
struct DescribedTable {
    struct Column {
        std::string name;
        int type;
    };

    std::string name;
    std::string path;
    TableKind kind = TableKind::Base;
    std::vector<Column> columns = {};
    bool isMappable = true;
    bool hasUnsavedEdits = false;
};

/// All is ready for `initDll`, with empty settings.
class BeforeStart : public testing::Test {
protected:
    BeforeStart() {
        platform::RegKey::create(platform::RegRoot::User, "Software").deleteSubkey("Kestova");
        host.answer("SystemInfo(9)", "0");
        host.answer("SystemInfo(5)", "WindowsLatin1");
        host.answer("ApplicationDirectory$()", platform::applicationFolder());
        host.answer("NumTables()", "0");
        host.answer("SelectionInfo(3)", "0");
    }

    ~BeforeStart() override {
        clearDll();
        for (GridHeader* grid : listedGrids_) gridfile::luCloseGrid(grid);
        EXPECT_THAT(user.takeMessages(), testing::IsEmpty()) << "The test did not look at these messages";
    }

    /// From now on the host has this table open too.
    void describe(const DescribedTable& table) {
        host.answer("NumTables()", std::to_string(++tableCount_));
        for (const std::string& token : {table.name, std::to_string(tableCount_)}) {
            const auto tell = [&](TableInfo item, const std::string& answer) {
                host.answer("TableInfo(" + token + "," + std::to_string(static_cast<int>(item)) + ")", answer);
            };
            tell(TableInfo::Name, table.name);
            tell(TableInfo::Path, table.path);
            tell(TableInfo::Kind, std::to_string(static_cast<int>(table.kind)));
            tell(TableInfo::ColumnCount, std::to_string(table.columns.size()));
            tell(TableInfo::IsMappable, table.isMappable ? "T" : "F");
            tell(TableInfo::HasUnsavedEdits, table.hasUnsavedEdits ? "T" : "F");
        }
        int number = 0;
        for (const auto& [name, type] : table.columns) {
            const std::string column = "ColumnInfo(" + table.name + ",Col" + std::to_string(++number);
            host.answer(column + ",1)", name);
            host.answer(column + ",3)", std::to_string(type));
            host.answer("ColumnInfo(" + table.name + ",\"" + name + "\",2)", std::to_string(number));
        }
    }

    /// Opens a grid file and lists it as the host's opening would. It is closed when the test ends.
    GridHeader* listGrid(const std::string& path) {
        GridHeader* grid = gridfile::openGridHeader(path.c_str());
        if (!grid) throw std::logic_error("Cannot open " + path);
        listedGrids_.push_back(grid);
        openGrids().add(grid);
        return grid;
    }

    const harness::ScratchFolder folder;
    platform::ScriptedHost host;
    platform::ui::ScriptedUser user;

private:
    int tableCount_ = 0;
    std::vector<GridHeader*> listedGrids_;
};

class StartedSession : public BeforeStart {
protected:
    void SetUp() override { ASSERT_EQ(initDll(true, &host), startSucceeded); }
};

}  // namespace gridman
