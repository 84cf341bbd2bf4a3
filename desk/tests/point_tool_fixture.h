// The desk for tests of the tools that begin with a table of points. No tool may leave a temporary file behind.
#pragma once

#include <QComboBox>
#include <QLabel>
#include <QListWidget>

#include "desk/tests/desk_fixture.h"
#include "gridfile/tests/test_grids.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/system.h"
#include "tables/records/native_data_file.h"

namespace desk {

using tabrix::samples::PointRow;
using testing::ElementsAre;
using testing::IsEmpty;

class PointToolRoad : public StartedDesk {
protected:
    using Buttons = std::vector<const char*>;
    using Steps = std::function<void(QDialog&)>;

    static constexpr const char* zone32 = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";

    /// So many metres from a place at about 9 degrees east, 49.65 north.
    static constexpr Point at(double east, double north) { return {500000 + east, 5500000 + north}; }
    static PointRow pointAt(double east, double north, double value = 1) {
        return {at(east, north).x, at(east, north).y, value};
    }

    void SetUp() override {
        StartedDesk::SetUp();
        temporaryAtStart_ = temporaryFiles();
    }
    void TearDown() override { EXPECT_EQ(temporaryFiles(), temporaryAtStart_); }

    std::string writePoints(const std::string& name, const std::vector<PointRow>& points) const {
        return tabrix::samples::writePointTable(folder.path(name + ".tab"), points, zone32);
    }

    /// Marks the first of that table's rows as deleted, as another program would.
    static void deleteFirstRow(const std::string& path, std::size_t rowCount) {
        constexpr std::size_t recordLength = 1 + sizeof(double);
        const std::string dataPath = platform::replaceExtension(path, ".dat");
        std::string data = platform::readWholeFile(dataPath);
        data[data.size() - (data.back() == '\x1A') - rowCount * recordLength] = tabrix::NativeDataFile::deletedMark;
        platform::writeWholeFile(dataPath, data);
    }

    /// Maps a copy of a sample table, with every `step`th of its rows.
    void mapSample(const std::string& name, int step = 1) {
        const TableRef sample = desk.session.tables.open(platform::applicationFolder() + "samples/" + name + ".tab");
        std::vector<int> rows;
        for (int row = 1; row <= sample->rowCount(); row += step) rows.push_back(row);
        desk.session.tables.select(sample, rows);
        run("Commit Table Selection As " + hostText(folder.path(name + ".tab")) + " Close Table " + name);
        host.openAndMap(folder.path(name + ".tab"));
    }

    /// Calls a tool, presses the buttons, lets `lastPage` do the rest, and by default finishes.
    void use(const char* entry, const Buttons& buttons, const Steps& lastPage = finish) {
        user.willUse<QDialog>([&](QDialog& form) {
            for (const char* button : buttons) {
                savePage(form, entry);
                press(form, button);
            }
            savePage(form, entry);
            lastPage(form);
        });
        desk.tools.call(entry);
    }

    static void finish(QDialog& form) {
        press(form, "Finish");
        EXPECT_FALSE(form.isVisible());
    }

    static QString textOf(QDialog& form, const char* field) { return controlOf<QLineEdit>(form, field).text(); }

    /// Types and moves on. Off screen nobody hands the keyboard back after a message or a run, so this does.
    static void enter(QDialog& form, const char* field, const QString& text) {
        showActive(form);
        enterInto(&controlOf<QLineEdit>(form, field), text);
    }

    struct Refusal {
        const char* field;
        const char* typed;
        const char* message;
    };

    void expectRefused(QDialog& form, std::initializer_list<Refusal> refusals) {
        for (const auto& [field, typed, message] : refusals) {
            const QString before = textOf(form, field);
            enter(form, field, typed);
            EXPECT_THAT(user.takeMessages(), ElementsAre(message)) << field << " " << typed;
            EXPECT_EQ(textOf(form, field), before) << field << " " << typed;
        }
    }

    /// Presses the button, and Cancel in the progress window as soon as that shows this text.
    static void pressAndCancel(QDialog& form, const char* button, const QString& progressText) {
        QTimer watch;
        watch.callOnTimeout([&] {
            QWidget* window = QApplication::activeModalWidget();
            const auto* label = window ? window->findChild<QLabel*>("Label1") : nullptr;
            if (label && label->text() == progressText) press(*window, "Cancel");
        });
        watch.start(0);
        press(form, button);
    }

    /// The grid that was opened last.
    testgrids::GridContent lastGrid() const { return testgrids::readGrid(eval("TableInfo(0,19)")); }

    static QString dimensionsOf(const testgrids::GridContent& grid) {
        return QString("%1 x %2").arg(grid.lattice.ncols).arg(grid.lattice.nrows);
    }

    /// At the nearest node.
    static float valueAt(const testgrids::GridContent& grid, Point place) {
        const gridfile::Lattice& nodes = grid.lattice;
        const double cellSize = (nodes.xmax - nodes.xmin) / (nodes.ncols - 1);
        return grid.at(qRound((nodes.ymax - place.y) / cellSize), qRound((place.x - nodes.xmin) / cellSize));
    }

    /// A column's numbers as the desk has them, without the deleted rows.
    std::vector<double> numbersIn(const std::string& tableName, const char* column) {
        const TableRef table = desk.session.tables.byName(tableName);
        std::vector<double> numbers;
        for (const int row : table->shownPart().rows) {
            numbers.push_back(table->column(table->columnNumber(column)).value(row).real);
        }
        return numbers;
    }

    void expectOnTheMap(const std::string& pictureName, int leastColours) {
        const QImage picture = frontMapPicture();
        EXPECT_GE(colourCount(picture), leastColours) << pictureName;
        const QString pictures = qEnvironmentVariable("LUMATRA_PICTURES");
        if (!pictures.isEmpty()) picture.save(pictures + "/map-" + toQt(pictureName) + ".png");
    }

private:
    static std::vector<std::string> temporaryFiles() { return platform::findFiles(platform::tempFolder() + "*"); }

    static void savePage(QDialog& form, const char* entry) {
        savePicture(form, entry + QString("-") + form.windowTitle().remove(' ').remove(':'));
    }

    std::vector<std::string> temporaryAtStart_;
};

}  // namespace desk
