#include "platform/ui/chart/chart.h"

#include <QPainterPath>
#include <QPdfWriter>
#include <numbers>

#include "harness/scratch.h"
#include "platform/bytes.h"
#include "platform/file.h"
#include "platform/ui/chart/chart_curves.h"
#include "platform/ui/chart/chart_scale.h"
#include "platform/ui/tests/scripted_user.h"

namespace platform::ui {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

std::vector<ChartPoint> sampled(int count, double step, const std::function<double(double)>& function) {
    std::vector<ChartPoint> points;
    for (int index = 0; index < count; ++index) points.push_back({index * step, function(index * step)});
    return points;
}

Chart crossSection() {
    const auto ground = [](double x) { return 420 + 160 * std::sin(x / 1900) + 35 * std::sin(x / 310); };
    const auto water = [&](double x) { return x > 7000 && x < 8200 ? nullY : ground(x) * 0.6 + 20; };
    Chart chart{{.mainTitle = "Cross Section", .subTitle = "Along the northern ridge"}};
    chart.xTitle = "Meters";
    chart.axes = {{.title = "Meters", .method = PlottingMethod::Area, .share = 2}, {.title = "dBm"}};
    chart.dataSets = {
        {.label = "ground.grd", .colour = {0x3f, 0x91, 0x58}, .points = sampled(241, 50, ground)},
        {.label = "water table.grd", .points = sampled(241, 50, water)},
        {.label = "signal.grd",
         .colour = {0xd0, 0x48, 0x3c},
         .points = sampled(241, 50, [](double x) { return -60 - x / 400 + 6 * std::sin(x / 450); }),
         .axis = 1},
    };
    return chart;
}

class ChartTest : public testing::Test {
protected:
    ChartTest() {
        view.resize(760, 460);
        view.setChart(crossSection());
        showActive(view);
    }

    QColor colourAt(int axis, double x, double y) {
        return view.grab().toImage().pixelColor((view.placeOf(axis, x, y) * view.devicePixelRatioF()).toPoint());
    }

    ScriptedUser user;
    ChartView view;
};

TEST(ChartScale, MarksAreRoundAndLabelsTellThemApart) {
    const struct {
        ChartRange range;
        std::vector<QString> labels;
    } cases[] = {
        {{3, 3900}, {"0", "1,000", "2,000", "3,000", "4,000"}},
        {{-0.3, 0.1}, {"-0.3", "-0.2", "-0.1", "0.0", "0.1"}},
        {{500, 500}, {"440", "460", "480", "500", "520", "540", "560"}},
        {{0, 0}, {"0.0", "0.2", "0.4", "0.6", "0.8", "1.0"}},
        {{4e12, 0}, {"0", "1E+12", "2E+12", "3E+12", "4E+12"}},
        {{1000.0001, 1000.0005}, {"1,000.0001", "1,000.0002", "1,000.0003", "1,000.0004", "1,000.0005"}},
    };
    for (const auto& [range, expected] : cases) {
        const ChartScale scale(range, 5, ChartScale::Ends::OnMarks);
        std::vector<QString> labels;
        for (const double mark : scale.marks()) labels.push_back(scale.label(mark));
        EXPECT_THAT(labels, ElementsAreArray(expected));
    }
}

TEST(ChartCurves, SplineMeetsItsPointsAndNeverOvershoots) {
    const QPolygonF points{{{0, 0}, {1, 0}, {2, 10}, {5, 10}, {6, 3}}};
    const QPolygonF line = splineThrough(points);
    for (qsizetype index = 0; index < points.size(); ++index) EXPECT_EQ(line[index * splinePieces], points[index]);
    EXPECT_EQ(line.boundingRect(), points.boundingRect());
}

TEST(ChartCurves, BestFitFindsThePolynomial) {
    const auto cubic = [](double x) { return 2 + x * (1 + x * (0.5 - x)); };
    QPolygonF points;
    for (const double x : {-3.0, -1.0, 0.0, 0.5, 2.0, 4.0}) points << QPointF(x, cubic(x));
    for (const QPointF& point : bestFit(points, 3, -9, 9)) EXPECT_NEAR(point.y(), cubic(point.x()), 1e-9);

    const QPolygonF line = bestFit({{{0, 0}, {0, 2}, {4, 5}}}, 3, -9, 9);
    EXPECT_NEAR(line.front().y(), 1, 1e-9);
    EXPECT_NEAR(line[50].y(), 3, 1e-9);
    EXPECT_TRUE(bestFit(QList<QPointF>{{1, 0}, {1, 2}}, 1, -9, 9).empty());
}

TEST(ChartCurves, LinesAndShapesAreCutToTheBox) {
    const QRectF box(0, 0, 10, 10);
    EXPECT_THAT(clippedLine({{{-5, 5}, {5, 5}, {5, 15}, {8, 15}, {8, -5}}}, box),
                ElementsAre(QPolygonF({{0, 5}, {5, 5}, {5, 10}}), QPolygonF(QList<QPointF>{{8, 10}, {8, 0}})));
    EXPECT_EQ(clippedShape(QRectF(5, -5, 20, 10), box).boundingRect(), QRectF(5, 0, 5, 5));
}

TEST_F(ChartTest, EachAxisFitsItsOwnDataAndGapsStayEmpty) {
    savePicture(view, "chart_section");
    EXPECT_EQ(view.xRange(), ChartRange(0, 12000));
    EXPECT_EQ(view.yRange(0), ChartRange(100, 700));
    EXPECT_LT(view.yRange(1)->maximum, 0);
    EXPECT_NE(colourAt(0, 6900, 130), colourAt(0, 7600, 130));
    view.change([](Chart& chart) { chart.axes[0].manualRange = ChartRange{0, 950}; });
    EXPECT_EQ(view.yRange(0), ChartRange(0, 950));
}

TEST_F(ChartTest, DraggingZoomsBothWaysUntilItIsUndone) {
    QTest::mousePress(&view, Qt::LeftButton, {}, view.placeOf(0, 2000, 600).toPoint());
    QTest::mouseMove(&view, view.placeOf(0, 5000, 400).toPoint());
    savePicture(view, "chart_dragging");
    QTest::mouseRelease(&view, Qt::LeftButton, {}, view.placeOf(0, 5000, 400).toPoint());
    savePicture(view, "chart_zoomed");
    EXPECT_NEAR(view.xRange()->minimum, 2000, 20);
    EXPECT_NEAR(view.xRange()->maximum, 5000, 20);
    EXPECT_NEAR(view.yRange(0)->minimum, 400, 3);
    EXPECT_THAT(view.cursorPrompt().toStdString(), testing::MatchesRegex("x: [0-9,]+   y: [0-9.]+"));

    user.willUse<Form>([&](Form& maximised) {
        const auto* twin = dynamic_cast<ChartView*>(maximised.findChild<QWidget*>());
        EXPECT_EQ(twin->xRange(), view.xRange());
    });
    view.showMaximisedView();
    view.undoZoom();
    EXPECT_EQ(view.xRange(), ChartRange(0, 12000));
}

TEST_F(ChartTest, AClickNearAPointNamesIt) {
    std::pair hit(-1, -1);
    view.onHotSpot = [&](int dataSet, int point) { hit = {dataSet, point}; };
    const ChartPoint point = view.chart().dataSets[2].points[100];
    QTest::mouseClick(&view, Qt::LeftButton, {}, view.placeOf(1, point.x, point.y).toPoint());
    EXPECT_EQ(hit, std::pair(2, 100));
    EXPECT_FALSE(view.isZoomed());
}

TEST_F(ChartTest, WhatAHotSpotThrowsIsShown) {
    view.onHotSpot = [](int, int) { throw std::runtime_error("No such row."); };
    const ChartPoint point = view.chart().dataSets[2].points[100];
    QTest::mouseClick(&view, Qt::LeftButton, {}, view.placeOf(1, point.x, point.y).toPoint());
    EXPECT_THAT(user.takeMessages(), ElementsAre("No such row."));
}

TEST_F(ChartTest, EveryMethodDrawsInItsColourAndMonochromeInNone) {
    const auto colouredPixels = [this] {
        const QImage image = view.toImage({500, 400});
        const auto* pixels = reinterpret_cast<const QRgb*>(image.constBits());
        return std::count_if(pixels, pixels + 500 * 400, [](QRgb pixel) { return qRed(pixel) > qBlue(pixel) + 150; });
    };
    Chart chart;
    chart.dataSets = {{.colour = Qt::red, .points = sampled(14, 1, [](double x) { return std::sin(x / 2) + x / 9; })}};
    for (int method = 0; method <= static_cast<int>(PlottingMethod::Area); ++method) {
        chart.axes[0].method = static_cast<PlottingMethod>(method);
        chart.viewingStyle = ViewingStyle::Colour;
        view.setChart(chart);
        EXPECT_GT(colouredPixels(), 200) << method;
        chart.viewingStyle = ViewingStyle::MonochromePlusSymbols;
        view.setChart(chart);
        EXPECT_EQ(colouredPixels(), 0) << method;
    }
}

TEST_F(ChartTest, SixAxesHoldEveryLineAndPointType) {
    Chart chart;
    chart.axes.clear();
    for (const int method : {1, 2, 3, 4, 7, 8}) chart.axes.push_back({"Axis", static_cast<PlottingMethod>(method)});
    for (int set = 0; set < 12; ++set) {
        chart.dataSets.push_back(
            {"Set " + QString::number(set), QColor::fromHsv(set * 150 % 360, 200, 190), static_cast<LineType>(set % 7),
             static_cast<PointType>(set),
             sampled(16, 1, [set](double x) { return std::sin(x / 3 + set) + 0.2 * std::sin(5 * x); }), set / 2});
    }
    view.setChart(chart);
    view.resize(760, 760);
    savePicture(view, "chart_kinds");
    EXPECT_LT(view.placeOf(0, 0, 0).y(), view.placeOf(5, 0, 0).y());
    view.resize(60, 40);
    EXPECT_FALSE(view.grab().isNull());
    EXPECT_EQ(view.xRange(), std::nullopt);
}

TEST_F(ChartTest, MinusOneIsAValueUnlessTheChartSaysOtherwise) {
    Chart chart;
    chart.dataSets = {{.points = {{-1, 5}, {0, 1}, {1, 2}, {2, std::nan("")}}}};
    view.setChart(chart);
    EXPECT_EQ(view.xRange(), ChartRange(-1, 1));
    view.change([](Chart& shown) { shown.nullX = -1; });
    EXPECT_EQ(view.xRange(), ChartRange(0, 1));
}

TEST_F(ChartTest, SticksStandOnZero) {
    Chart chart{{.mainTitle = "Grid Histogram"}};
    chart.xTitle = "Node Value";
    chart.axes = {{"Frequency", PlottingMethod::Stick}};
    chart.dataSets = {{.points = sampled(256, 3.7, [](double x) {
                           return 500 + 14000 * std::exp(-std::pow((x - 300) / 120, 2)) + 4 * x + 300 * std::sin(x);
                       })}};
    view.setChart(chart);
    savePicture(view, "chart_histogram");
    EXPECT_EQ(view.yRange(0)->minimum, 0);
}

/// Plays the filled polygons of a metafile back, checking its frame on the way.
QImage playMetafile(const std::string& file, double scale) {
    const auto word = [&](std::size_t index) { return get16(&file.at(2 * index)); };
    std::uint16_t checksum = 0;
    for (int index = 0; index <= 10; ++index) checksum ^= word(index);
    EXPECT_EQ(get32(file.data()), 0x9AC6CDD7U);
    EXPECT_EQ(checksum, 0);
    EXPECT_EQ(get32(&file[28]) * 2 + 22, file.size());

    QImage image(QSize(word(5), word(6)) * scale, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(scale, scale);
    QColor colour;
    QPainterPath path;
    for (std::size_t at = 20; word(at + 2) != 0; at += get32(&file[2 * at])) {
        if (word(at + 2) == 0x02FC) colour = QColor(word(at + 4) & 0xFF, word(at + 4) >> 8, word(at + 5));
        if (word(at + 2) == 0x0106) path.setFillRule(word(at + 3) == 2 ? Qt::WindingFill : Qt::OddEvenFill);
        if (word(at + 2) != 0x0538) continue;
        std::size_t next = at + 4 + word(at + 3);
        for (int ring = 0; ring < word(at + 3); ++ring) {
            QPolygonF points(word(at + 4 + ring));
            for (QPointF& point : points) point = QPointF(word(next), word(next + 1)), next += 2;
            path.addPolygon(points);
        }
        painter.fillPath(path, colour);
        path.clear();
    }
    return image;
}

TEST_F(ChartTest, BitmapMetafileAndPrintShowTheSamePicture) {
    const harness::ScratchFolder folder;
    view.change([](Chart& chart) { chart.axes[0].method = PlottingMethod::Line; });
    view.saveBitmap(folder.path("chart.bmp"));
    view.saveMetafile(folder.path("chart.wmf"));
    EXPECT_EQ(QImage(toQt(folder.path("chart.bmp"))).size(), QSize(1000, 602));

    const QImage played = playMetafile(readWholeFile(folder.path("chart.wmf")), 1 / 30.0);
    const QImage drawn = view.toImage({1000, 600});
    ASSERT_EQ(played.size(), drawn.size());
    int ink = 0;
    int differing = 0;
    for (int y = 0; y < drawn.height(); ++y) {
        for (int x = 0; x < drawn.width(); ++x) {
            ink += qGray(drawn.pixel(x, y)) < 160;
            differing += std::abs(qGray(drawn.pixel(x, y)) - qGray(played.pixel(x, y))) > 128;
        }
    }
    EXPECT_LT(differing, ink / 5);

    QPdfWriter printer(toQt(folder.path("chart.pdf")));
    view.printOn(printer);
    EXPECT_GT(readWholeFile(folder.path("chart.pdf")).size(), 10000U);
    EXPECT_THROW(view.saveBitmap(folder.path("missing/chart.bmp")), FileError);
}

TEST(PolarView, AnglesRunAnticlockwiseFromTheRight) {
    ensureApplication();
    PolarChart chart{{.mainTitle = "Anisotropy"}};
    chart.dataSets = {{.colour = Qt::red, .lineType = LineType::ThickSolid, .points = {{0, 0}, {60, 10}}},
                      {.points = sampled(361, 1, [](double degrees) {
                           const double angle = (degrees - 60) * std::numbers::pi / 180;
                           return 40 / std::hypot(10 * std::sin(angle), 4 * std::cos(angle));
                       })}};
    PolarView view;
    view.setChart(chart);
    view.resize(340, 320);
    savePicture(view, "chart_polar");
    view.setChart({{}, {chart.dataSets[0]}});
    EXPECT_EQ(view.toImage({400, 400}).pixelColor(200 + 40, 200 - 69), QColor(Qt::red));
}

}  // namespace
}  // namespace platform::ui
