/*
 * Turns a point file into a point file or table in which coincident points have been merged.
 * aggregatePointFile reads all points into memory and settles the output's name; aggregate() then
 * merges them in place and hands them to writePointFile or writeTable. A cancel travels back as
 * false and becomes status::cancelled, while failures are thrown past these steps. The input is
 * read completely before an output is opened, and a temporary output is removed on every way out
 * except success.
 */
#include "engines/tin/points/aggregation.h"

#include <cstring>

#include "engines/tin/status.h"
#include "gridfile/format/work_space.h"
#include "gridfile/input_guard.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "spatial/inherited_metadata.h"
#include "spatial/source_table.h"
#include "spatial/vkSpatial.h"
#include "tables/row_writer.h"

namespace tin {
namespace {

using gridfile::require;

constexpr std::size_t pathSize = 260;
constexpr std::size_t rowsPerReport = 256;
/// Writing a table takes far longer than merging.
constexpr double percentBeforeTable = 20;
constexpr tabrix::TbxlVectorSymbol pointSymbol{.shape = 34, .colour = 0xFF50FF, .size = 5};
constexpr const char* distanceKey = R"(\LU\Simple Aggregation\Coincident Point Distance)";
constexpr const char* methodKey = R"(\LU\Simple Aggregation\Method)";

/// A temporary file that goes again unless its name is handed out.
class TemporaryOutput {
public:
    TemporaryOutput() { require(gridfile::luGetTmpFileName(path_) != 0, status::noTemporaryFile); }
    TemporaryOutput(const TemporaryOutput&) = delete;
    TemporaryOutput& operator=(const TemporaryOutput&) = delete;
    ~TemporaryOutput() {
        if (!handedOut_) platform::removeFile(path_);
    }

    const char* path() const { return path_; }
    // The buffer must have room for the whole name and its final zero, up to 260 bytes. From here
    // on the destructor leaves the file alone, so this comes last, when nothing can fail any more.
    void handOut(char* buffer) {
        std::memcpy(buffer, path_, std::strlen(path_) + 1);
        handedOut_ = true;
    }

private:
    char path_[pathSize] = {};
    bool handedOut_ = false;
};

void writePointFile(const PointSet& points, const std::string& path) {
    require(points.size() > 0, status::noPoints);
    // The offset of the record one past the last is the size of the finished file.
    const std::uint64_t bytes = spatial::PointFile3D::recordOffset(points.size());
    spatial::PointFileWriter writer(path, points.header);
    require(gridfile::luCheckForDiskSpace(path.c_str(), bytes) != 0, status::noTemporarySpace, path);
    for (std::size_t i = 0; i < points.size(); ++i) {
        writer.add({points.places[i].x, points.places[i].y, points.values[i]});
    }
    writer.finish();
}

/// The table's own entries, and behind their block the inherited ones.
void writeMetadata(tabrix::Table& table, const MergeSettings& merge, const std::string& source) {
    const std::string distance = platform::formatGeneral(merge.distance);
    tabrix::checkResult(tabrix::TbxlSetMetadataValue(table.handle(), distanceKey, distance.c_str()));
    tabrix::checkResult(tabrix::TbxlSetMetadataValue(table.handle(), methodKey, namesOfMethod(merge.method).inTables));
    tabrix::checkResult(tabrix::TbxlSaveMetadata(table.handle()));
    spatial::inheritMetadata(table, source);
}

bool writeTable(const PointSet& points, const AggregationSettings& settings, const std::string& path,
                platform::Progress& progress) {
    // Declared first and so destroyed last: the library stays in use until the writer and its
    // table are gone.
    const tabrix::LibraryUse library;
    tabrix::TbxlCoordSys system;
    spatial::luCoordString2CoordStruct(points.header.coordSys.c_str(), &system);
    const char* column = spatial::luApiGetString(spatial::text::Aggregated);
    tabrix::RowWriter writer(path, {{tabrix::makeFieldInfo(column, tabrix::FieldType::Float)}, system});

    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Point;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (i % rowsPerReport == 0 && !progress.report(i, points.size())) return false;
        object.point = {{points.places[i].x, points.places[i].y}, {.vector = pointSymbol}};
        // By way of text, so that the float 0.1 becomes the double 0.1.
        writer.addText(platform::formatG(points.values[i]), &object);
    }
    if (!progress.reportPercent(100)) return false;
    writeMetadata(writer.table(), settings.merge, settings.metadataSource);
    writer.finish();
    return true;
}

bool aggregate(PointSet points, const AggregationSettings& settings, const std::string& outputPath,
               platform::Progress& progress) {
    // These checks come before anything is written: the output may be neither the point file, nor
    // the table it came from, nor the metadata source.
    gridfile::refuseToReplace(outputPath, settings.pointPath);
    for (const std::string& table : {points.header.sourceTable, settings.metadataSource})
        spatial::refuseToReplaceSource(outputPath, table);
    progress.setStage(0, settings.toPointFile ? 100 : percentBeforeTable);
    const auto merge = [&] { return mergeCoincidentPoints(points, settings.merge, progress); };
    // The merge answers with an optional distance, so a distance of 0 still counts as success and
    // only an empty result is a cancel. The report after it ends the stage and is the last chance
    // to stop a point file, since writePointFile asks no more.
    if (!failingAs<std::bad_alloc>(status::noMemoryToMerge, merge) || !progress.report(1, 1)) return false;
    if (settings.toPointFile) {
        writePointFile(points, outputPath);
        return true;
    }
    progress.setStage(percentBeforeTable, 100);
    return writeTable(points, settings, outputPath, progress);
}

}  // namespace

LuErrorCode aggregatePointFile(const AggregationSettings& settings, char* outputPath, platform::Progress& progress) {
    PointSet points = PointSet::read(settings.pointPath);
    // Outlives aggregate(), so the writers in there are gone before a cancel or an exception
    // removes the file.
    std::optional<TemporaryOutput> temporary;
    if (*outputPath == '\0') temporary.emplace();
    if (!aggregate(std::move(points), settings, temporary ? temporary->path() : outputPath, progress)) {
        return status::cancelled;
    }
    if (temporary) temporary->handOut(outputPath);
    return status::ok;
}

}  // namespace tin
