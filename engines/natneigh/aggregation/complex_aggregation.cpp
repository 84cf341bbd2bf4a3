/*
 * Turns a point file into an aggregated point file. The points are read, described in a header and
 * sorted into buckets, then merged in up to two passes: coincident points first, then the groups
 * of the chosen technique. Each pass hands its groups to a Merger, whose result replaces the cloud
 * that the next step works on. The header is filled along the way: the input's facts first, then
 * the buckets, then the merge counts and last the number of points, so it can be written only
 * after both passes. Output is committed at the very end, after the last chance to cancel.
 */
#include "engines/natneigh/aggregation/complex_aggregation.h"

#include "engines/natneigh/aggregation/aggregation_tables.h"
#include "engines/natneigh/status.h"
#include "gridfile/format/status.h"
#include "gridfile/input_guard.h"
#include "platform/path.h"
#include "spatial/point_file.h"
#include "spatial/source_table.h"

namespace natneigh {
namespace {

using gridfile::require;
using platform::Progress;

// Reading ends at 5, the coincident pass runs from 5 to 15 and the grouping from 15 to 95; the
// rest is left for writing. A skipped coincident pass makes the display jump from 5 to 15.
constexpr int percentAfterReading = 5;
constexpr int percentAfterCoincident = 15;
constexpr int percentAfterGroups = 95;

void checkParameters(const ComplexAggregationParams& params) {
    // A NaN fails the first comparison and is refused. Zero is allowed and leaves all points
    // single.
    const auto isDistance = [](double distance) { return distance >= 0 && isWithinReach({distance, 0}); };
    const auto check = [](bool holds) { require(holds, status::outOfRange); };
    check(params.pointFile != nullptr && params.outputName != nullptr);
    check(params.technique >= Technique::ForwardStepping && params.technique <= Technique::SquareCell);
    check(params.coincidentMethod >= Statistic::None && params.coincidentMethod <= Statistic::Sum);
    check(isDistance(params.coincidentDistance) && isDistance(params.aggregationDistance));
    // Negative exponents pass too: a negative density exponent makes the density pass rank groups
    // by their member count alone.
    check(std::isfinite(params.densityExponent) && std::isfinite(params.expectedExponent));
}

Cloud readCloud(const spatial::PointFileReader& reader) {
    Cloud cloud;
    cloud.reserve(reader.size());
    // The bucket stays 0 for now, because the grid can be chosen only once the extent of all
    // points is known.
    reader.forEach([&](const spatial::PointRecord& point) { cloud.push_back({{point.x, point.y}, point.value, 0}); });
    return cloud;
}

/// All that is known before the buckets are chosen.
AggPointFileHeader headerOf(const Cloud& cloud, const spatial::PointFileHeader& source,
                            const ComplexAggregationParams& params) {
    AggPointFileHeader header;
    for (const CloudPoint& point : cloud) header.extent.add(point.place);
    // Needs at least one point, since the result of the search is dereferenced; the caller has
    // already required two. The range is that of the input values and is not taken again after
    // merging, so a sum may lie outside it: 3 and 4 merge to 7 while zmax stays 4.
    header.zmin = static_cast<float>(std::ranges::min_element(cloud, {}, &CloudPoint::value)->value);
    header.zmax = static_cast<float>(std::ranges::max_element(cloud, {}, &CloudPoint::value)->value);
    header.inputCount = source.pointCount;

    header.technique = params.technique;
    header.densityExponent = params.densityExponent;
    header.coincidentDistance = params.coincidentDistance;
    header.coincidentMethod = params.coincidentMethod;
    header.aggregationDistance = params.aggregationDistance;
    header.statistics = params.statistics;
    header.expectedExponent = params.expectedExponent;
    header.writePointTable = params.writePointTable;
    header.extraTables = params.extraTables;

    header.description = source.description;
    header.valueUnits = source.valueUnits;
    header.valueKind = source.valueKind;
    header.valueColumn = source.valueColumn;
    header.distanceUnit = source.distanceUnit;
    header.coordSys = source.coordSys;
    header.sourceTable = source.sourceTable;
    return header;
}

/// Makes one point of each group of a cloud, at its centroid.
class Merger {
public:
    // The counts are a reference into the header, so they grow there while groups arrive, and the
    // header must outlive the merger. A cloud never yields more groups than it has points, so the
    // reserved room suffices.
    Merger(const Cloud& cloud, const AggPointFileHeader& header, int statistic, MergeCounts& counts)
        : cloud_(cloud), statistics_(header), statistic_(statistic), counts_(counts) {
        merged_.reserve(cloud.size());
    }

    void add(Group group) {
        // Starting from a copy of the seed keeps its bucket, and leaves a single point's place and
        // value exactly as they were.
        merged_.push_back(cloud_[group.front()]);
        if (group.size() == 1) return;
        merged_.back().place = centroidOf(cloud_, group);
        merged_.back().value = statistics_.of(cloud_, group, statistic_);
        const auto members = static_cast<std::int32_t>(group.size());
        // Single points have returned above and are not counted. Groups of 1, 3 and 2 points give
        // 5 members, 2 groups and a largest group of 3.
        counts_ = {counts_.members + members, counts_.groups + 1, std::max(counts_.largestGroup, members)};
    }

    Cloud takeResult() { return std::move(merged_); }

private:
    const Cloud& cloud_;
    GroupStatistics statistics_;
    int statistic_;
    MergeCounts& counts_;
    Cloud merged_;
};

bool mergeCoincident(Cloud& cloud, AggPointFileHeader& header, Progress& progress) {
    // With equal distances the pass is left out, so the points are merged once, with the statistic
    // of the aggregation.
    if (header.coincidentMethod == Statistic::None || header.coincidentDistance == header.aggregationDistance)
        return true;
    Merger merger(cloud, header, header.coincidentMethod, header.coincident);
    progress.setStage(percentAfterReading, percentAfterCoincident);
    if (!groupCoincident(cloud, header.coincidentDistance, [&](Group group) { merger.add(group); }, progress))
        return false;
    // The cloud may be replaced only now, because the groups hold positions in the old one. Groups
    // came in the order of their seeds and kept the seeds' buckets, so the new cloud is still
    // ordered by bucket.
    cloud = merger.takeResult();
    return true;
}

bool runTechnique(const Cloud& cloud, const AggPointFileHeader& header, const GroupSink& sink, Progress& progress) {
    const double distance = header.aggregationDistance;
    progress.setStage(percentAfterCoincident, percentAfterGroups);
    if (header.technique == Technique::ForwardStepping) return groupByStepping(cloud, distance, sink, progress);
    // Counting the squares from the corner of the bucket box lines them up with the buckets, so
    // the box must be in the header by now.
    if (header.technique == Technique::SquareCell) {
        return groupBySquares(cloud, {header.bucketBox.low, distance}, sink, progress);
    }
    // The density pass gets the percentages themselves, since it divides them into stages of its
    // own.
    const DensitySettings settings{distance, header.densityExponent, header.scale, percentAfterCoincident,
                                   percentAfterGroups};
    return groupByDensity(cloud, settings, sink, progress);
}

bool mergeGroups(Cloud& cloud, AggPointFileHeader& header, AggregationTables& tables, Progress& progress) {
    Merger merger(cloud, header, valueStatistic(header.statistics), header.aggregated);
    // Both receivers must use a group at once: it is a view of storage that the pass reuses, and
    // its positions refer to the cloud before merging.
    const auto sink = [&](Group group) {
        merger.add(group);
        tables.add(cloud, group);
    };
    if (!runTechnique(cloud, header, sink, progress)) return false;
    cloud = merger.takeResult();
    return true;
}

bool aggregate(Cloud cloud, AggPointFileHeader header, const ComplexAggregationParams& params) {
    const BucketGrid buckets = chooseBuckets(header);
    header.bucketBox = buckets.box;
    header.scale = buckets.frame().scale;
    header.bucketSize = buckets.cellSize;

    // An extension in the given name is dropped, and the tables share the remaining base name.
    const std::string baseName = platform::replaceExtension(params.outputName, "");
    const std::string path = baseName + std::string(AggPointFile::extension);
    // Both refusals must come before the new file is made, so that neither the input nor its
    // source table can be the target. Making the file before the long work lets an unusable path
    // fail early.
    gridfile::refuseToReplace(path, params.pointFile);
    spatial::refuseToReplaceSource(path, header.sourceTable);
    platform::NewFile file =
        gridfile::withFileStatus([&] { return platform::NewFile(path); }, status::cannotCreateAggFile);
    AggregationTables tables(baseName, header);

    Progress progress(params.progress);
    if (!progress.reportPercent(percentAfterReading)) return false;
    // The passes take seeds in cloud order and compare buckets, so sorting must come first; it
    // also frees the result from the order of the input.
    sortIntoBuckets(cloud, buckets);
    if (!mergeCoincident(cloud, header, progress) || !mergeGroups(cloud, header, tables, progress)) return false;

    header.pointCount = static_cast<std::int32_t>(cloud.size());
    writeAggPointFile(file, header, storedPoints(std::move(cloud), buckets, {header.zmin, header.zmax}));
    if (!progress.reportPercent(100)) return false;
    platform::FileSet files;
    tables.finishInto(files, params.metadataSource != nullptr ? params.metadataSource : "");
    files.add(std::move(file));
    files.commit();
    return true;
}

}  // namespace

// Running out of memory gets one status while reading and another while aggregating. The work
// moves the cloud away, so it can run only once; its false means a cancel, while failures leave as
// exceptions.
LuErrorCode runComplexAggregation(const ComplexAggregationParams& params) {
    checkParameters(params);
    const spatial::PointFileReader reader(params.pointFile);
    require(reader.size() >= 2, status::fewerThanTwoPoints, params.pointFile);
    Cloud cloud = gridfile::failingAs<std::bad_alloc>(status::noMemoryToRead, [&] { return readCloud(reader); });
    const AggPointFileHeader header = headerOf(cloud, reader.header(), params);
    const auto work = [&] { return aggregate(std::move(cloud), header, params); };
    return gridfile::failingAs<std::bad_alloc>(status::noMemoryToAggregate, work) ? status::ok : status::cancelled;
}

}  // namespace natneigh
