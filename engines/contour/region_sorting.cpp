#include <algorithm>

#include "engines/contour/band_builder.h"
#include "engines/contour/band_file.h"
#include "engines/contour/contour_table.h"
#include "engines/contour/status.h"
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
               const char* coordSys, bool largeObjects)
        : header_(header),
          records_(records),
          largeObjects_(largeObjects),
          table_(path, {field(spatial::text::LowerField), field(spatial::text::UpperField)}, coordSys,
                 header.frame.tableBounds()) {
        table_.keepRows();
    }

    void write(float lower, float upper, const LevelRings& lowerRings, const LevelRings& upperRings,
               platform::Progress& progress) {
        // A first level that was put just below the grid's range stands for the band that holds the minimum.
        const ContourLevel& style = recordOf(records_, std::max(lower, header_.zmin));
        if (style.penWidth == ContourLevel::leaveBandOut) return;
        const double tolerance = 0.001 * (double(upper) - lower);
        const double lowerLabel = upperLabel_ && upperLevel_ == lower ? *upperLabel_ : levelLabel(lower, tolerance);
        upperLevel_ = upper;
        upperLabel_ = levelLabel(upper, tolerance);
        for (const Region& region : buildBand(lowerRings, upperRings)) {
            table_.addRegion({lowerLabel, *upperLabel_}, outlinesOf(region), penOf(style), brushOf(style));
            throwIfCancelled(progress.keepAlive());
        }
    }

    void finish() { table_.finish(); }

private:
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

void sortRegions(BandFileReader& file, const std::string& path, std::span<const ContourLevel> records,
                 const char* coordSys, bool largeObjects, ProgressCallback callback) {
    const BandFileHeader& header = file.header();
    auto block = file.readLevel();
    gridfile::require(block && header.levelCount > 0, status::noRings);
    BandWriter writer(path, header, records, coordSys, largeObjects);

    float lower = block->value;
    LevelRings lowerRings(std::move(block->rings), 0);
    // Rings of about a hundredth of the band's width, on ground that rises through the whole range in one cell, are
    // noise.
    double tolerance = 0;
    platform::Progress progress(callback);
    progress.setStage(50, 90);
    for (std::size_t band = 0; block; ++band) {
        throwIfCancelled(progress.report(band, header.levelCount));
        block = file.readLevel();
        const float upper = block ? block->value : header.zmax;
        LevelRings upperRings = block ? LevelRings(std::move(block->rings), tolerance) : LevelRings();
        writer.write(lower, upper, lowerRings, upperRings, progress);

        tolerance = 0.012 * header.frame.cell * (double(upper) - lower) / (double(header.zmax) - header.zmin);
        lower = upper;
        lowerRings = std::move(upperRings);
    }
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
