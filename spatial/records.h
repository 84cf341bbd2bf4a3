#pragma once

#include <cstdint>

#include "platform/progress.h"

namespace gridfile {
struct GridHeader;
}

// The records and codes that the operations of vkSpatial.h take and fill.
namespace spatial {

/// A result that does not exist; a missing minimum of a statistics record is `-missingValue`.
inline constexpr double missingValue = -1e37;

enum ViewshedMethod : std::int16_t { ViewshedSimple = 0, ViewshedComplex = 1 };
enum EarthCurvature : std::int16_t { CurvatureNone = 0, CurvatureNormal = 1, CurvatureFourThirds = 2 };

struct ViewPoint {
    std::int16_t method;      ///< a ViewshedMethod; that of the first view point counts
    std::int16_t radiusUnit;  ///< a GridUnitCode
    double x;
    double y;
    double height;  ///< of the eye above the ground, in the grid's z units
    double offset;  ///< of what is looked at above the ground
    double radius;  ///< 0: no limit
};

inline constexpr int maxProfileSamples = 2000;

struct PTPProfileSample {
    double distance;  ///< from the From point, in the grid's unit (metres in longitude/latitude)
    double x;
    double y;
    double ground;  ///< lowered by the earth's curvature
    double sightLine;
};

struct CrossSectionSample {
    float value;  ///< -1e37 where the grid has none
    float distance;
    float surfaceDistance;  ///< 1e37 unless both heights and coordinates have a distance unit
    float x;
    float y;
};
using SectionSample = CrossSectionSample;

/// What a calculator step makes of its arguments a and b.
enum GridCalcOpcode : std::int32_t {
    CalcAdd = 101,
    CalcSubtract = 102,
    CalcMultiply = 103,
    CalcDivide = 104,  ///< null when |b| < 1e-10
    CalcSine = 105,
    CalcCosine = 106,
    CalcTangent = 107,
    CalcArctangent = 108,
    CalcLog10 = 109,  ///< a <= 0 ends the run
    CalcNaturalLog = 110,
    CalcAbsolute = 111,
    CalcPower = 112,
    CalcSquare = 113,
    CalcSquareRoot = 114,
    CalcRadiansToDegrees = 115,
    CalcDegreesToRadians = 116,
    CalcNegate = 119,
    CalcKeep = 120,  ///< the destination keeps its content, as with 117 and 118
    CalcArcsine = 121,
    CalcArccosine = 122,
    CalcRemainder = 123,  ///< of a and b truncated; null when b truncates to 0
    CalcQuotient = 124,
    CalcCube = 125,
    CalcFourthPower = 126,
    CalcCotangent = 127,
};

struct GridCalcStep {
    double* firstArgument;
    double* secondArgument;  ///< null for a function of one argument
    double* destination;
    std::int32_t firstGrid;  ///< the GridId whose values stand for the first argument, or 0
    std::int32_t secondGrid;
    std::int32_t opcode;  ///< a GridCalcOpcode
    GridCalcStep* next;
};

enum GridQueryOperator : std::uint16_t {
    QueryEqual = 0,
    QueryNotEqual = 1,
    QueryLess = 2,
    QueryGreater = 3,
    QueryLessOrEqual = 4,
    QueryGreaterOrEqual = 5,
    QueryAnyValue = 6,
    QueryIsNull = 7,
};

/// One clause of a query; a free slot is all zero.
struct GridQueryCondition {
    gridfile::GridHeader* grid;
    std::uint16_t comparison;  ///< a GridQueryOperator
    double value;              ///< the class number for a classified grid
    std::uint32_t reserved;
    gridfile::GridHeader* compareGrid;  ///< takes the place of the value when not null
};

enum GridQueryCode : std::uint16_t {
    QueryGroupStart = 2,
    QueryGroupEnd = 3,
    QueryAnd = 4,
    QueryOr = 5,
    QueryEnd = 7,
    QueryFirstCondition = 10,  ///< plus the index of the condition
};

enum GridQueryFormat : std::uint16_t { QueryContinuous = 0, QueryClassified = 1 };
enum GridQueryOutput : std::uint16_t { QueryWriteValue = 0, QueryWriteGrid = 1, QueryWriteNull = 2 };

struct RegionStatsRecord {
    double minimum;
    double maximum;
    double percentNull;
    double mean;
    double median;
    double cellCount;  ///< of cells with a value
    double range;
    double standardDeviation;
    double coefficientOfVariation;  ///< in percent
    double
        volume;  ///< in the coordinates' unit cubed, metres for degrees; values that are no lengths count as they are
    double sum;
    double minimumX;
    double minimumY;
    double maximumX;
    double maximumY;
};

/// The cells of one class.
struct ClassStatsRecord {
    std::uint32_t cellCount;
    double area;  ///< in the coordinates' unit squared, metres for degrees
};

struct LineStatsRecord {
    double percentNull;
    double minimum;
    double maximum;
    double mean;
    double range;
    double start;
    double middle;
    double end;
    double minimumX;
    double minimumY;
    double maximumX;
    double maximumY;
};

enum LineStatistic : std::uint16_t {
    LineMinimum = 1,
    LineMaximum,
    LineMean,
    LineRange,
    LineStart,
    LineMiddle,
    LineEnd
};

enum RegionStatistic : std::uint16_t {
    RegionMinimum = 1,
    RegionMaximum,
    RegionMean,
    RegionMedian,
    RegionCellCount,
    RegionRange,
    RegionCoefficientOfVariation,
    RegionStandardDeviation,
    RegionVolume,
    RegionPercentNull,
    RegionSum,
};

struct RegionToGridParams {
    const char* tablePath;
    std::int32_t column;  ///< from 1; below 1 a classified grid gets a class for each row
    const char* outputPath;
    double cellSize;
    const char* description;
    std::int32_t gridType;  ///< 1 continuous, 2 classified
    std::int32_t unitCode;
    const char* unitName;
    platform::ProgressCallback progress;
};

/// What luPoly2PntVarA is to do. The five flags are -1 or 0. Counters may be null.
struct Poly2PntParams {
    const char* inputPath;
    const char* outputPath;
    double maximumDistance;
    std::int32_t useMaximumDistance;
    std::int32_t usePolylines;
    std::int32_t useRegions;
    std::int32_t usePoints;
    std::int32_t useLines;
    std::int32_t* pointCount;  ///< this and the next three: objects taken
    std::int32_t* regionCount;
    std::int32_t* polylineCount;
    std::int32_t* lineCount;
    std::int32_t* totalPointCount;  ///< points written
    platform::ProgressCallback progress;
};

/// What a grid would become in another coordinate system: nine doubles.
struct ReprojectParameters {
    double xmax;
    double xmin;
    double ymax;
    double ymin;
    double largestCellSize;  ///< the counts are those of this size
    double smallestCellSize;
    double columns;
    double rows;
    double cells;
};

/// What becomes of a node for which several grids have a value.
enum SpliceMethod : std::int32_t {
    SpliceStamp = 0,  ///< the first in the list
    SpliceMean = 1,
    SpliceMinimum = 2,
    SpliceMaximum = 3,
    SpliceMidRange = 4,
    SpliceMedian = 5,
    SpliceAdvancedStamp = 7,  ///< a mean that fades each grid out towards its sides
};

enum SlopeAspectOutput : std::int32_t { OutputSlope = 1, OutputAspect = 2 };

/// The formats of luExportGrid. A classified grid can be exported as ExportPointTable to ExportTiff only.
enum ExportFormat : std::int32_t {
    ExportXyz = 0,
    ExportDxfPoints = 1,
    ExportDxfMesh = 2,
    ExportDxfFaces = 3,
    ExportVrml = 4,
    ExportPointTable = 5,
    ExportBitmap = 6,
    ExportTextGrid = 7,
    ExportTiff = 8,
    ExportDem = 9,
};

}  // namespace spatial
