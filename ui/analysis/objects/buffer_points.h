#pragma once

#include <QString>
#include <optional>
#include <string>

#include "platform/door.h"
#include "platform/system.h"
#include "spatial/point_file.h"
#include "ui/frame/session/engines.h"

namespace gridman LU_DOOR {

/// The points that stand for a table's objects when the distances to them are measured, in a temporary point file.
class BufferPoints {
public:
    struct Choice {
        std::string table;
        std::optional<double> spacing;  ///< the most that neighbouring points lie apart; without it, the nodes alone

        bool operator==(const Choice&) const = default;
    };

    /// Makes the points. Nothing when there are no two places, or the user has declined or cancelled; they know then.
    static std::optional<BufferPoints> extract(const Choice& choice);

    const Choice& choice() const { return choice_; }
    const spatial::PointFileHeader& header() const { return header_; }
    /// Whether the table has lines or regions, so that the spacing matters.
    bool hasEdges() const { return hasEdges_; }
    /// Whether the table is in longitude and latitude: distances are then metres, else in the coordinates' unit.
    bool isLongLat() const;

    /// Makes the grid of the distances to the nearest point, as far as `reach`.
    RunOutcome writeDistances(const std::string& output, double cellSize, double reach,
                              const QString& description) const;

private:
    explicit BufferPoints(const Choice& choice) : choice_(choice) {}

    bool write(const std::string& tablePath);
    /// Puts into the point file what the engine copies from it into the grid.
    void describeGrid(const QString& description) const;

    Choice choice_;
    platform::TempFile file_;
    spatial::PointFileHeader header_;
    bool hasEdges_ = false;
};

}  // namespace gridman
