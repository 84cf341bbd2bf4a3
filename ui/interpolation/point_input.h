#pragma once

#include <QString>
#include <optional>
#include <string>

#include "gridfile/format/units.h"
#include "platform/door.h"
#include "platform/system.h"
#include "spatial/point_file.h"
#include "ui/frame/forms/input_table.h"
#include "ui/interpolation/data_extents.h"

namespace gridman LU_DOOR {

/// Everything that goes into a point file.
struct PointChoice {
    std::string table;    ///< as the host names it, or "Selection"
    int valueColumn = 0;  ///< as engines take it; with 0 every point has the value 1
    /// For a table without objects; else 0 and empty.
    int xColumn = 0;
    int yColumn = 0;
    std::string coordSys = {};  ///< With `numbersRows` the system to which the points are converted, if any.
    bool ignoresZero = false;
    bool numbersRows = false;  ///< without a column: every point has the number of its row as its value
    QString description = {};
    QString unitName = {};
    gridfile::GridUnitCode unitCode = gridfile::GridUnitCode::UserDefined;

    bool operator==(const PointChoice&) const = default;

    /// Whether another choice takes the same columns, however it describes their values.
    bool takesSamePointsAs(const PointChoice& other) const {
        PointChoice described = other;
        described.description = description;
        described.unitName = unitName;
        described.unitCode = unitCode;
        return described == *this;
    }
};

/// The points of one of the host's tables, in a temporary file that the engines can read.
class PointInput {
public:
    /// What a tool needs at the least: an extent, something to merge, or anything at all.
    enum class Least { TwoPlaces, TwoPoints, OnePoint };

    /// `tooFewPoints` is what the user is told of a table with less.
    explicit PointInput(const char* tooFewPoints = "More than 1 point required", Least least = Least::TwoPlaces)
        : tooFewPoints_(tooFewPoints), least_(least) {}

    /// Has the file written, unless it holds this very choice. False when the choice gives too little or the user has
    /// cancelled; they have then been told, and there is no file.
    bool read(const PointChoice& choice);

    /// A number that changes with the points, so that whatever was made from older ones can tell.
    int revision() const { return revision_; }
    /// The revision in which places or values last changed, and not only their description or unit. What the user has
    /// typed for the points holds as long.
    int valuesRevision() const { return valuesRevision_; }

    // These hold after a successful `read`.
    std::string PointFileName() const { return file_->temporary.path(); }
    const spatial::PointFileHeader& PointHeader() const { return file_->header; }
    DataExtents extents() const { return DataExtents::of(file_->header); }
    double meanValue() const { return file_->mean; }
    /// Whether the values count as directions. The same numbers then have another mean and another variogram.
    bool holdsDirections() const;
    /// The table file that was read. A copy lasts as long as the point file.
    const InputTable& source() const { return file_->source; }
    /// Where outputs are proposed: beside the table, or for a selection after `startFolder`. Ends with "/".
    std::string outputFolder() const;

private:
    struct PointFile {
        PointChoice choice;
        InputTable source;
        platform::TempFile temporary;
        spatial::PointFileHeader header = {};
        double mean = 0;
    };

    static bool write(const PointFile& file);
    bool describe(PointFile& file) const;

    const char* tooFewPoints_;
    Least least_;
    std::optional<PointFile> file_;
    int revision_ = 0;
    int valuesRevision_ = 0;
};

}  // namespace gridman
