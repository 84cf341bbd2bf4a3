#pragma once

#include <optional>
#include <string>

#include "engines/natneigh/groups/key_groups.h"
#include "tables/row_writer.h"

namespace natneigh {

/// The point table and, if it is wanted, the key table of an attribute point file. Nothing is left of them without
/// `finish`. Failures are thrown as StatusError or TableError.
class GroupTables {
public:
    /// Begins the tables; `reach` holds all points.
    GroupTables(const AttributePoints& content, const Box& reach);

    /// Appends a row of the point table for each of the group's points.
    void addPoints(const KeyGroup& group);
    /// Appends a row of the key table, if the group has a place.
    void addCentre(const KeyGroup& group);

    void finishInto(platform::FileSet& files);

private:
    std::string rightAlignedKey(const KeyGroup& group) const;
    void addRow(tabrix::RowWriter& table, std::vector<tabrix::Cell> cells, double extra,
                const tabrix::TbxlObject& object) const;

    const AttributePoints& content_;
    tabrix::RowWriter points_;
    std::optional<tabrix::RowWriter> centres_;
};

}  // namespace natneigh
