#include <algorithm>
#include <utility>

#include "engines/contour/band_builder.h"
#include "engines/contour/band_file.h"
#include "engines/contour/contour_table.h"
#include "engines/contour/status.h"
#include "platform/parallel.h"
#include "spatial/vkSpatial.h"

namespace contour {
namespace {

/// The record whose band holds `value`. The file's levels are in single precision, so the records are compared so too.
const ContourLevel& recordOf(std::span<const ContourLevel> records, float value) {
    const auto above = std::find_if(records.begin() + 1, records.end(),
                                    [&](const ContourLevel& record) { return float(record.value) > value; });
    return *(above - 1);
}

class BandWriter {
public:
    BandWriter(const std::string& path, const BandFileHeader& header, std::span<const ContourLevel> records,
               const char* coordSys, bool largeObjects, const platform::Progress& progress)
        : header_(header),
          records_(records),
          largeObjects_(largeObjects),
          table_(path, {field(spatial::text::LowerField), field(spatial::text::UpperField)}, coordSys,
                 header.frame.tableBounds(), progress) {}

    bool leavesOut(float lower) const { return styleOf(lower).penWidth == ContourLevel::leaveBandOut; }

    void write(float lower, float upper, std::span<const Region> regions, platform::Progress& progress) {
        const ContourLevel& style = styleOf(lower);
        const double tolerance = 0.001 * (double(upper) - lower);
        const double lowerLabel = upperLabel_ && upperLevel_ == lower ? *upperLabel_ : levelLabel(lower, tolerance);
        upperLevel_ = upper;
        upperLabel_ = levelLabel(upper, tolerance);
        for (const Region& region : regions) {
            table_.addRegion({lowerLabel, *upperLabel_}, outlinesOf(region), penOf(style), brushOf(style));
            throwIfCancelled(progress.keepAlive());
        }
    }

    void finish() { table_.finish(); }

private:
    /// A first level that was put just below the grid's range stands for the band that holds the minimum.
    const ContourLevel& styleOf(float lower) const { return recordOf(records_, std::max(lower, header_.zmin)); }

    static tabrix::TbxlFieldInfo field(int name) {
        return tabrix::makeFieldInfo(spatial::luApiGetString(name), tabrix::FieldType::Float);
    }

    std::vector<Outline> outlinesOf(const Region& region) const {
        std::vector<Outline> outlines;
        std::size_t points = 0;
        const auto add = [&](const geometry::Ring& ring) {
            Outline& outline = outlines.emplace_back(ring.size());
            std::transform(ring.begin(), ring.end(), outline.begin(),
                           [&](geometry::Point2 point) { return header_.frame.worldPoint(point); });
            points += ring.size() + 1;  // The host counts a ring's first point again at its end.
        };
        add(region.outer);
        for (const geometry::Ring& hole : region.holes) add(hole);
        gridfile::require(largeObjects_ || points <= 30'000, status::regionTooLargeForOldHost);
        gridfile::require(points <= 1'000'000, status::regionTooLarge);
        return outlines;
    }

    BandFileHeader header_;
    std::span<const ContourLevel> records_;
    bool largeObjects_;
    ContourTable table_;
    /// Of the band before, so that a level has the same label in both its bands.
    float upperLevel_ = 0;
    std::optional<double> upperLabel_;
};

/// The rings of levels that follow each other. Each has a band above it but the last, with which the next levels begin.
class LevelQueue {
public:
    explicit LevelQueue(BandFileReader& file) : file_(file) {}

    std::span<const float> values() const { return values_; }
    std::span<const LevelRings> rings() const { return rings_; }

    /// Reads on until there is a band, and the levels have some millions of points. Behind the last stands the grid's
    /// maximum, without rings. False when no band is left.
    bool refill() {
        if (isAtEnd_) return false;
        if (!values_.empty()) {
            values_.erase(values_.begin(), values_.end() - 1);
            rings_.erase(rings_.begin(), rings_.end() - 1);
        }
        std::vector<std::vector<geometry::Ring>> unsorted;
        std::vector<double> tolerances;
        for (std::size_t points = 0; (points < pointsInMemory || values_.size() < 2) && !isAtEnd_;) {
            std::optional<BandFileReader::LevelBlock> block = file_.readLevel();
            isAtEnd_ = !block;
            if (!block) block = {file_.header().zmax, {}};
            for (const geometry::Ring& ring : block->rings) points += ring.size();
            unsorted.push_back(std::move(block->rings));
            tolerances.push_back(
                std::exchange(tolerance_, values_.empty() ? 0 : noiseIn(values_.back(), block->value)));
            values_.push_back(block->value);
        }
        const std::size_t first = rings_.size();
        rings_.resize(values_.size());
        platform::parallelFor(unsorted.size(), 1, [&](platform::Share share) {
            rings_[first + share.begin] = LevelRings(std::move(unsorted[share.begin]), tolerances[share.begin]);
        });
        return true;
    }

private:
    static constexpr std::size_t pointsInMemory = 4'000'000;

    /// Rings of about a hundredth of the width of the band below, on ground that rises through the whole range in one
    /// cell, are noise.
    double noiseIn(float lower, float upper) const {
        const BandFileHeader& header = file_.header();
        return 0.012 * header.frame.cell * (double(upper) - lower) / (double(header.zmax) - header.zmin);
    }

    BandFileReader& file_;
    bool isAtEnd_ = false;
    double tolerance_ = 0;  ///< for the rings of the next level
    std::vector<float> values_;
    std::vector<LevelRings> rings_;
};

void sortRegions(BandFileReader& file, const std::string& path, std::span<const ContourLevel> records,
                 const char* coordSys, bool largeObjects, ProgressCallback callback) {
    const BandFileHeader& header = file.header();
    LevelQueue levels(file);
    levels.refill();
    gridfile::require(levels.rings().size() > 1 && header.levelCount > 0, status::noRings);
    platform::Progress progress(callback);
    BandWriter writer(path, header, records, coordSys, largeObjects, progress);

    std::size_t done = 0;
    do {
        const std::span<const float> values = levels.values();
        std::vector<std::vector<Region>> bands(values.size() - 1);
        const auto percentOf = [&](std::size_t band) { return 50 + int(40 * (done + band) / header.levelCount); };
        progress.setStage(percentOf(0), percentOf(0));
        throwIfCancelled(platform::parallelFor(bands.size(), 1, progress, [&](platform::Share share) {
            const std::size_t band = share.begin;
            if (!writer.leavesOut(values[band]))
                bands[band] = buildBand(levels.rings()[band], levels.rings()[band + 1]);
        }));
        for (std::size_t band = 0; band < bands.size(); ++band) {
            throwIfCancelled(progress.reportPercent(percentOf(band)));
            if (!writer.leavesOut(values[band])) writer.write(values[band], values[band + 1], bands[band], progress);
            bands[band] = {};
        }
        done += bands.size();
    } while (levels.refill());
    writer.finish();
}

}  // namespace

LuErrorCode luSortRegions(const char* bandFile, const char* table, int count, const ContourLevel* levels,
                          const char* coordSys, std::uint32_t largeObjects, ProgressCallback progress) {
    return spatial::runOperation(status::regionsOutOfMemory, [&] {
        gridfile::require(bandFile && table && levels && count > 0 && coordSys, status::missingArgument);
        BandFileReader file(bandFile);
        sortRegions(file, table, {levels, std::size_t(count)}, coordSys, largeObjects != 0, progress);
    });
}

}  // namespace contour
