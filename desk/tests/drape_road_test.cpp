#include <QComboBox>

#include "desk/tests/desk_fixture.h"
#include "gridfile/format/drape_file.h"
#include "gridfile/tests/test_grids.h"
#include "platform/path.h"

namespace desk {
namespace {

using gridfile::Lattice;
using platform::ui::typeInto;
using testing::ElementsAre;
using testing::StartsWith;

class DrapeRoad : public StartedDesk {
protected:
    /// High in its rim of cells and in the north-western cell inside that, and low elsewhere.
    void mapFramedGrid(const std::string& name, const Lattice& lattice, const std::string& clause) {
        std::vector<float> values(lattice.cellCount(), 1);
        for (int row = 1; row < lattice.nrows - 1; ++row) {
            std::fill_n(&values[row * lattice.ncols + 1], lattice.ncols - 2, 0);
        }
        values[lattice.ncols + 1] = 1;
        const auto stops = {gridfile::makeInflection(0, {0, 0, 255}), gridfile::makeInflection(1, {255, 0, 0})};
        testgrids::makeGrid(folder.path(name + ".tab"), lattice, values, {.coordSys = clause, .stops = stops});
        host.openAndMap(folder.path(name + ".tab"));
    }

    void willConfirm(const QString& grid, const QString& width = {}) {
        user.willUse<QDialog>([=](QDialog& form) {
            auto& grids = controlOf<QComboBox>(form, "ComboBox2");
            grids.setCurrentIndex(grids.findText(grid, Qt::MatchEndsWith));
            if (!width.isEmpty()) typeInto(&controlOf<QLineEdit>(form, "DoubleEdit1"), width);
            savePicture(form, "drape");
            press(form, "OK");
        });
    }

    const Lattice plan = Lattice::fromCorner(5, 5, 10, 20, 10);
};

TEST_F(DrapeRoad, ThePictureIsFramedOnTheCellEdges) {
    const std::string degrees = "CoordSys Earth Projection 1, 104";
    const std::string utm = R"(CoordSys Earth Projection 8, 62, "m", -123, 0, 0.9996, 500000, 0)";
    const std::tuple<const char*, Lattice, std::string> cases[] = {
        {"wide", plan, testgrids::planeInMetres},
        {"tall", Lattice::fromCorner(557820, 5108000, 500, 13, 29), utm},
        {"feet", Lattice::fromCorner(-40, 7, 3, 11, 11), R"(CoordSys NonEarth Units "ft" Bounds (-99, -99) (99, 99))"},
        {"mercator", Lattice::fromCorner(0, 7e6, 2e5, 20, 12), R"(CoordSys Earth Projection 10, 104, "m", 0)"},
        {"town", Lattice::fromCorner(10, 60, 0.001, 20, 10), degrees},
        {"continent", Lattice::fromCorner(-130, 20, 4, 20, 10), degrees},
        {"arctic", Lattice::fromCorner(10, 84, 0.2, 20, 5), degrees},
        {"antarctic", Lattice::fromCorner(-179, -89, 2, 180, 5), degrees},
        {"world", Lattice::fromCorner(-175, -85, 10, 36, 18), degrees},
    };
    for (const auto& [name, lattice, clause] : cases) {
        SCOPED_TRACE(name);
        mapFramedGrid(name, lattice, clause);
        willConfirm(name + QString(".grd"));
        user.willChooseFile(folder.path(name));
        desk.tools.call("callMakeDrape");
        EXPECT_THAT(user.takeMessages(), ElementsAre("Drape File Created."));

        const auto drape = gridfile::DrapeFile::parse(folder.read(name + std::string(".drp")));
        ASSERT_TRUE(drape && drape->edges);
        EXPECT_TRUE(drape->edges->overlie(lattice));
        const QImage picture(toQt(folder.path(drape->bitmapName)));
        ASSERT_EQ(picture.width(), 1000);

        // A pixel inside each corner of a cell has the cell's colour.
        const double across = 1000.0 / lattice.ncols;
        const double down = static_cast<double>(picture.height()) / lattice.nrows;
        int wrong = 0;
        for (int row = 0; row < lattice.nrows; ++row) {
            for (int column = 0; column < lattice.ncols; ++column) {
                const bool isHigh =
                    row % (lattice.nrows - 1) == 0 || column % (lattice.ncols - 1) == 0 || (row == 1 && column == 1);
                for (const QPointF corner : {QPointF(column * across + 1, row * down + 1),
                                             QPointF((column + 1) * across - 1.01, (row + 1) * down - 1.01)}) {
                    const QColor colour = picture.pixelColor(qFloor(corner.x()), qFloor(corner.y()));
                    wrong += (isHigh ? colour.red() - colour.blue() : colour.blue() - colour.red()) <= 0;
                }
            }
        }
        EXPECT_EQ(wrong, 0);
    }
    EXPECT_EQ(folder.read("wide.drp"),
              "VKTR_DRP_AA_1_10\r\nwide.bmp\r\nCoordSys NonEarth Units \"m\" \r\n"
              "0.000000000000000 200.000000000000000 0.000000000000000 100.000000000000000\r\n");
    EXPECT_EQ(QImage(toQt(folder.path("wide.bmp"))).height(), 500);
}

TEST_F(DrapeRoad, TheMapLooksAsBefore) {
    const std::string utm = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";
    mapFramedGrid("hills", Lattice::fromCorner(557820, 5108000, 500, 13, 29), utm);
    const auto wells = {tabrix::samples::PointRow{560000, 5110000, 1}, {562000, 5112000, 2}};
    open(tabrix::samples::writePointTable(folder.path("wells.tab"), wells, utm));
    run("Add Map Layer wells Select * From wells Where RowID = 2 Set Map CoordSys Earth Projection 1, 104");
    for (const char* view : {"Set Map Layer 1 Display Off",
                             R"(Set Map Layer 1 Display Graphic Set Map Zoom 900 Units "m")", "Set Map Zoom Entire"}) {
        run(view);
        const std::vector<std::string> before = arrangement();
        const QImage picture = frontMapPicture();
        willConfirm("hills.grd", "64");
        user.willChooseFile(folder.path("hills" + std::to_string(picture.cacheKey())));
        desk.tools.call("callMakeDrape");
        EXPECT_THAT(user.takeMessages(), ElementsAre("Drape File Created."));
        EXPECT_EQ(arrangement(), before) << view;
        EXPECT_EQ(frontMapPicture(), picture) << view;
        EXPECT_EQ(eval("MapperInfo(FrontWindow(), 11)"), "degree");
    }
}

TEST_F(DrapeRoad, AsksOnceBeforeEitherFileIsReplaced) {
    mapFramedGrid("hills", plan, testgrids::planeInMetres);
    folder.write("photo.bmp", "mine");
    willConfirm("hills.grd", "64");
    user.willChooseFile(folder.path("photo.bmp"));
    user.willAnswer(ModalResult::No);
    user.willCancel();
    desk.tools.call("callMakeDrape");
    EXPECT_THAT(user.takeMessages(), ElementsAre(StartsWith("Do you want to overwrite")));
    EXPECT_EQ(folder.read("photo.bmp"), "mine");

    willConfirm("hills.grd", "64");
    user.willChooseFile(folder.path("photo.bmp"));
    user.willAnswer(ModalResult::Yes);
    desk.tools.call("callMakeDrape");
    EXPECT_THAT(user.takeMessages(), ElementsAre(StartsWith("Do you want to overwrite"), "Drape File Created."));
    EXPECT_EQ(QImage(toQt(folder.path("photo.bmp"))).size(), QSize(64, 32));
    EXPECT_THAT(folder.read("photo.drp"), StartsWith("VKTR_DRP_AA_1_10\r\nphoto.bmp\r\n"));
}

TEST_F(DrapeRoad, TellsWhyThereIsNoDrape) {
    mapFramedGrid("hills", plan, testgrids::planeInMetres);
    mapFramedGrid("strip", Lattice::fromCorner(0, 0, 1, 3, 300), testgrids::planeInMetres);
    user.willUse<QDialog>([](QDialog& form) {
        for (const char* width : {"0", "30001"}) {
            typeInto(&controlOf<QLineEdit>(form, "DoubleEdit1"), width);
            press(form, "OK");
        }
    });
    desk.tools.call("callMakeDrape");
    willConfirm("hills.grd");
    desk.tools.call("callMakeDrape");
    willConfirm("strip.grd");
    user.willChooseFile(folder.path("strip"));
    desk.tools.call("callMakeDrape");
    EXPECT_FALSE(platform::fileExists(folder.path("strip.drp")));

    run("Browse * From " + open(tabrix::samples::writePointTable(folder.path("wells.tab"), {{1, 2, 3}})));
    willConfirm("strip.grd");
    desk.tools.call("callMakeDrape");
    EXPECT_THAT(
        user.takeMessages(),
        ElementsAre("Resolution must be greater than 0.", "Resolution must not be greater than 30000.",
                    "The selected grid is not a Layer in this Map Window.",
                    StartsWith("Error creating drape image.\n("), "The window you selected is not a Map Window."));
}

}  // namespace
}  // namespace desk
