#include <GL/glu.h>

#include <QLabel>

#include "platform/ui/tests/scripted_user.h"
#include "viewer/rendering/backdrop.h"
#include "viewer/rendering/scene_renderer.h"
#include "viewer/rendering/scene_setup.h"
#include "viewer/tests/sample_grids.h"
#include "viewer/windows/bitmap_context.h"
#include "viewer/windows/properties/opengl_control.h"

namespace viewer {
namespace {

constexpr QRgb white = 0xFFFFFFFF;

char strongest(QRgb colour) {
    if (colour == white) return ' ';
    const int most = std::max({qRed(colour), qGreen(colour), qBlue(colour)});
    if (most - std::min({qRed(colour), qGreen(colour), qBlue(colour)}) < 10) return '.';
    return most == qRed(colour) ? 'r' : most == qGreen(colour) ? 'g' : 'b';
}

class Rendering : public testing::Test {
protected:
    static void SetUpTestSuite() { platform::ui::ensureApplication(); }

    /// Closer than the default view, so that the grid fills the picture.
    void show(const gridfile::GridFileHeader& header, const Relief& relief) {
        scene = sceneOf(header, relief);
        orbit(scene, 0, 0, 0.55);
    }

    void render(const QString& name = {}, Detail detail = Detail::Full) {
        ASSERT_TRUE(context.makeCurrent({640, 480}));
        ASSERT_TRUE(SetupScene(scene, 640, 480));
        renderer.RenderScene(scene, detail);
        context.copyTo(picture);
        EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
        if (name.isEmpty()) return;
        QLabel label;
        label.setPixmap(QPixmap::fromImage(picture));
        platform::ui::savePicture(label, "scene-" + name);
        ASSERT_TRUE(context.makeCurrent({640, 480}));
    }

    QPoint placeOf(Vec3 model) const {
        GLdouble modelView[16], projection[16];
        GLint viewport[4];
        glGetDoublev(GL_MODELVIEW_MATRIX, modelView);
        glGetDoublev(GL_PROJECTION_MATRIX, projection);
        glGetIntegerv(GL_VIEWPORT, viewport);
        Vec3 place;
        gluProject(model.x, model.y, model.z, modelView, projection, viewport, &place.x, &place.y, &place.z);
        return {static_cast<int>(place.x), static_cast<int>(picture.height() - place.y)};
    }

    QRgb colourAt(int row, int column, int index = 0) const {
        return picture.pixel(placeOf(scene.GetGrid(index)->nodePosition(row, column)));
    }

    CTsGrid& grid() { return *scene.GetGrid(0); }

    void paint(gridfile::Rgb colour, int index = 0) {
        scene.GetGrid(index)->ColourStops = {gridfile::makeInflection(0, colour)};
    }

    Scene scene;
    BitmapContext context;
    SceneRenderer renderer;
    QImage picture;
};

TEST_F(Rendering, NorthIsAtTheBackAndWestOnTheLeft) {
    show(headerOf(201, 201), landscape);
    render("landscape");
    EXPECT_EQ(strongest(colourAt(48, 44)), 'r');  // the summit in the north-west
    const QPoint summit = placeOf(grid().nodePosition(48, 44));
    EXPECT_LT(summit.x(), 280);
    EXPECT_LT(summit.y(), 200);
    EXPECT_EQ(picture.pixel(5, 5), white);

    render("preview", Detail::Preview);
    EXPECT_EQ(strongest(colourAt(50, 45)), 'r');
    scene.Properties.ModelMode = ModelKind::Wireframe;
    render("wireframe", Detail::Preview);
    EXPECT_EQ(colourAt(193, 103), white);
}

TEST_F(Rendering, TheLightComesFromItsAzimuth) {
    show(headerOf(101, 101), [](double x, double) { return std::max(0.0, 1 - 8 * std::abs(x - 0.5)); });
    render("ridge");
    paint({200, 200, 200});
    const auto eastOverWest = [this](double azimuth) {
        scene.Properties.LightAzimuth = azimuth;
        render();
        return qGray(colourAt(50, 56)) - qGray(colourAt(50, 44));
    };
    EXPECT_GT(eastOverWest(90), 30);
    EXPECT_LT(eastOverWest(270), -30);
    EXPECT_NEAR(eastOverWest(0), 0, 1);
}

TEST_F(Rendering, AFlatGridIsLitEvenlyAndHasNoUnderside) {
    gridfile::GridFileHeader header = headerOf(30, 30);
    header.zmin = header.zmax = 1000;
    show(header, flat);
    render("flat");
    EXPECT_NE(colourAt(15, 15), white);
    EXPECT_EQ(colourAt(2, 2), colourAt(27, 27));

    paint({100, 0, 0});
    render();
    // Ambient 0.2 + 0.2, diffuse 0.7 x sin 35 x sin 65, and a broad highlight.
    EXPECT_NEAR(qRed(colourAt(15, 15)) - qGreen(colourAt(15, 15)), 76, 1);
    EXPECT_NEAR(qGreen(colourAt(15, 15)), 44, 1);

    SetViewFromTarget(scene, scene.Properties.target(), 180, -30, scene.Properties.ViewDistance);
    render();
    EXPECT_EQ(colourAt(15, 15), white);
    grid().DrawUnderside = true;
    render();
    EXPECT_EQ(strongest(colourAt(15, 15)), 'r');
}

TEST_F(Rendering, HolesLieAtTheBaseOrAreOpen) {
    show(headerOf(201, 201), [](double x, double y) {
        return std::hypot(x - 0.4, y - 0.35) < 0.17 || (x > 0.75 && y > 0.75) ? NAN : landscape(x, y);
    });
    render("holes");
    EXPECT_EQ(strongest(colourAt(110, 80)), '.');
    grid().ShowBase = false;
    render("open-holes");
    EXPECT_EQ(colourAt(110, 80), white);
}

TEST_F(Rendering, TheScreenShowsAsMuchWithFewerNodes) {
    show(headerOf(2400, 1600), landscape);
    ASSERT_TRUE(lacksNodes(scene, Detail::Screen, Detail::Full));
    render("all-nodes");
    const QImage whole = picture.copy();
    render("nodes-for-the-screen", Detail::Screen);
    double difference = 0;
    for (int y = 0; y < whole.height(); ++y) {
        for (int x = 0; x < whole.width(); ++x) {
            difference += std::abs(qGray(whole.pixel(x, y)) - qGray(picture.pixel(x, y)));
        }
    }
    EXPECT_LT(difference / (whole.width() * whole.height()), 0.5);

    const Vec3 ground{12000, 8000, 200};
    SetViewFromTarget(scene, ground, 180, 35, 500);
    EXPECT_FALSE(lacksNodes(scene, Detail::Screen, Detail::Full)) << "close to the eye each node counts";
}

TEST_F(Rendering, GridsStandBesideAndAboveEachOther) {
    const auto across = [](double offset) {
        return [=](double x, double y) { return landscape((x + offset) / 2, y); };
    };
    show(headerOf(101, 101), across(0));
    ASSERT_TRUE(loadBytes(scene, gridBytes(headerOf(101, 101, 1000, 0), across(1))).loaded());
    SetViewFromTarget(scene, {1000, 500, 100}, 180, 35, 2600);
    render("two-grids");
    paint({255, 0, 0});
    paint({0, 0, 255}, 1);
    render();
    const int row = placeOf(grid().nodePosition(85, 100)).y();
    std::string colours;
    for (int x = 0; x < picture.width(); ++x) colours += strongest(picture.pixel(x, row));
    colours.erase(std::unique(colours.begin(), colours.end()), colours.end());
    EXPECT_EQ(colours, " rb ");

    grid().SetModelExtents(3, 3, 0);
    grid().Height = 0.1;
    grid().Alpha = 0.5;
    render();
    const QRgb blended = colourAt(80, 50);
    EXPECT_NEAR(qRed(blended), qBlue(blended), 40);
    EXPECT_GT(qBlue(blended), qGreen(blended) + 50);
    EXPECT_EQ(qAlpha(reinterpret_cast<const QRgb*>(picture.constScanLine(row))[450]), 255);
    grid().Visible = false;
    render();
    EXPECT_EQ(strongest(colourAt(80, 50, 1)), 'b');
}

TEST_F(Rendering, SlopesBehindARidgeStayHidden) {
    show(headerOf(401, 401), [](double, double y) { return std::max(0.0, 1 - 50 * std::abs(y - 0.5)); });
    grid().ColourStops = {{100, 0, 0, 255}, {101, 255, 0, 0}};
    SetViewFromTarget(scene, scene.Properties.target(), 180, 10, 12000);
    render();
    for (int column = 10; column < 390; ++column) ASSERT_EQ(strongest(colourAt(204, column)), 'r') << column;
}

TEST_F(Rendering, ADrapeLiesUprightAndShowsNoSeams) {
    show(headerOf(61, 61), [](double x, double y) { return x > 0.8 && y < 0.2 ? NAN : 0; });
    orbit(scene, 0, 90);
    CTsDrape& drape = grid().Drapes[grid().AddDrape()];
    drape.Alpha = 1;
    drape.Visible = drape.HideNullPixels = true;
    drape.Pixels = {1300, 1100, {200, 200, 200, 255}};
    for (int index = 0; index < 200 * 200; ++index) drape.Pixels.at(index % 200, 900 + index / 200) = {255, 0, 0, 255};
    render("drape");
    EXPECT_EQ(strongest(colourAt(4, 4)), 'r');
    EXPECT_EQ(colourAt(57, 57), white);
    const QRect plain(placeOf(grid().nodePosition(14, 1)), placeOf(grid().nodePosition(45, 59)));
    for (int y = plain.top(); y < plain.bottom(); ++y) {
        for (int x = plain.left(); x < plain.right(); ++x) ASSERT_EQ(picture.pixel(x, y), colourAt(20, 20));
    }

    paint({0, 255, 0});
    drape.Alpha = 0.5;
    render();
    EXPECT_EQ(strongest(colourAt(20, 20)), 'g');
}

TEST_F(Rendering, ADrapedBlockKeepsItsSides) {
    show(headerOf(61, 61), flat);
    paint({220, 200, 120});
    CTsDrape& drape = grid().Drapes[grid().AddDrape()];
    drape.Alpha = 1;
    drape.Pixels = {600, 600, {220, 200, 120, 255}};
    for (const auto& [isDraped, hidesNulls] : {std::pair{false, false}, {true, false}, {true, true}}) {
        drape.Visible = isDraped;
        drape.HideNullPixels = hidesNulls;
        render(hidesNulls ? "draped-block" : "");
        const auto southSideAt = [&](double height) {
            const Vec3 edge = grid().nodePosition(60, 30);
            return qGray(picture.pixel(placeOf({edge.x, edge.y, grid().Height + height * grid().SkirtHeight})));
        };
        EXPECT_LT(southSideAt(0.2), southSideAt(0.8) - 50) << "it darkens towards the base";
    }
}

TEST_F(Rendering, TheBackdropClosesAllAround) {
    show(headerOf(20, 20), flat);
    grid().Visible = false;
    RgbaImage panorama(100, 30, {0, 0, 255, 255});
    for (int index = 0; index < 40 * 30; ++index) panorama.at(30 + index % 40, index / 40) = {255, 0, 0, 255};
    ASSERT_TRUE(context.makeCurrent({1, 1}));
    scene.BackdropPixels = ScaleToTextureSize(panorama);
    EXPECT_EQ(std::pair(scene.BackdropPixels.width, scene.BackdropPixels.height), std::pair(128, 32));
    scene.Properties.BackdropImage = true;
    scene.Properties.ViewFieldAngle = 15;
    for (const auto& [azimuth, colour] : {std::pair{0, 'r'}, {90, 'b'}, {180, 'b'}, {270, 'b'}}) {
        SetViewFromEye(scene, scene.Properties.target(), azimuth, 0, 10);
        render();
        for (int x = 0; x < picture.width(); ++x) ASSERT_EQ(strongest(picture.pixel(x, 200)), colour) << azimuth;
    }
}

TEST_F(Rendering, ProgressRisesToTheEnd) {
    show(headerOf(600, 400), flat);
    ASSERT_TRUE(loadBytes(scene, gridBytes(headerOf(20, 100))).loaded());
    render({}, Detail::Preview);
    std::vector<double> shares;
    for (renderer.begin(scene, Detail::Full); renderer.drawNextBand();) shares.push_back(renderer.shareDone());
    EXPECT_GT(shares.size(), 3U);
    EXPECT_TRUE(std::ranges::is_sorted(shares));
    EXPECT_DOUBLE_EQ(shares.end()[-2], 0.8);
    EXPECT_EQ(shares.back(), 1);
}

TEST_F(Rendering, TheControlDrawsItsPyramid) {
    COpenGLCtrl control;
    control.resize(200, 200);
    const QImage frame = control.draw();
    ASSERT_FALSE(frame.isNull());
    EXPECT_EQ(qGray(frame.pixel(2, 2)), 0);
    EXPECT_GT(qGray(frame.pixel(frame.rect().center())), 100);
}

}  // namespace
}  // namespace viewer
