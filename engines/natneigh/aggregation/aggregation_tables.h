#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engines/natneigh/aggregation/group_statistics.h"
#include "engines/natneigh/aggregation/passes.h"
#include "tables/row_writer.h"

namespace natneigh {

/// The tables of points, regions and ellipses, as far as a header asks for them. Nothing is left of them without
/// `finish`. Failures are thrown as StatusError or TableError.
class AggregationTables {
public:
    AggregationTables(const std::string& baseName, const AggPointFileHeader& header);

    /// Appends the rows of a group, or of a point that stays single.
    void add(const Cloud& cloud, Group group);

    /// Hands the tables to `files`. The point table inherits the metadata of `metadataSource`, if that can be opened.
    void finishInto(platform::FileSet& files, const std::string& metadataSource);

private:
    std::vector<tabrix::TbxlFieldInfo> groupFields(int xName, int yName) const;
    void addRegion(Point2 centre);
    void addEllipse(const Cloud& cloud, Group group);

    Squares squares_;
    bool hasSquareRegions_;
    std::vector<int> columns_;  ///< numbers of Statistic
    GroupStatistics statistics_;
    std::vector<tabrix::Cell> cells_;
    std::size_t circleCount_ = 0;
    std::optional<tabrix::RowWriter> points_;
    std::optional<tabrix::RowWriter> regions_;
    std::optional<tabrix::RowWriter> ellipses_;
};

}  // namespace natneigh
