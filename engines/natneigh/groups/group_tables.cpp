/*
 * Writes groups as rows of the point table and, if the header asks for it, of the key table. In
 * both, the table's own fields come first, then the key, then the extra value if the records have
 * one. `layoutOf` fixes that order and the cells given to `addRow` must follow it, so a change to
 * one needs the same in the other. Without a key table `centres_` stays empty and is passed over.
 */
#include "engines/natneigh/groups/group_tables.h"

#include "engines/natneigh/map_objects.h"
#include "spatial/vkSpatial.h"

namespace natneigh {
namespace {

namespace text = spatial::text;
using tabrix::FieldType;
using tabrix::makeFieldInfo;

/// The given fields, the key and perhaps the extra value.
tabrix::TableLayout layoutOf(std::vector<tabrix::TbxlFieldInfo> fields, const AttributeHeader& header,
                             const Box& reach) {
    fields.push_back(makeFieldInfo(header.keyColumn, FieldType::Char, header.keyLength));
    if (header.hasExtras) fields.push_back(makeFieldInfo(header.extraColumn, FieldType::Float));
    return {std::move(fields), coordSysHolding(header.coordSys, reach)};
}

tabrix::TbxlFieldInfo valueField(const AttributeHeader& header) {
    return makeFieldInfo(header.valueColumn, FieldType::Float);
}

}  // namespace

GroupTables::GroupTables(const AttributePoints& content, const Box& reach)
    : content_(content),
      points_(content.header.pointTablePath, layoutOf({valueField(content.header)}, content.header, reach)) {
    const AttributeHeader& header = content.header;
    if (!header.wantsKeyTable) return;
    const std::vector fields{namedField(text::XCentreField), namedField(text::YCentreField), valueField(header),
                             namedField(text::SamplesField, FieldType::Integer)};
    centres_.emplace(header.keyTablePath, layoutOf(fields, header, reach));
}

void GroupTables::addPoints(const KeyGroup& group) {
    const AttributeHeader& header = content_.header;
    // Records hold the null value in single precision, so a match is replaced by the header's own
    // number instead of being rounded.
    const auto shown = [&](float value) { return header.isNull(value) ? header.nullValue : withoutFalseDigits(value); };
    const std::string key = rightAlignedKey(group);
    // The rows show the points as read, including those that were merged for the mean and those
    // without a value.
    for (const KeyedPoint& point : group.points) {
        addRow(points_, {shown(point.value), key}, shown(point.extra), pointObject(point.place));
    }
}

void GroupTables::addCentre(const KeyGroup& group) {
    // Without samples the group's place is void, so there is nothing to draw.
    if (!centres_ || group.samples == 0) return;
    const double extra = group.extra ? withoutFalseDigits(*group.extra) : content_.header.nullValue;
    addRow(*centres_,
           {group.place.x, group.place.y, withoutFalseDigits(group.value), group.samples, rightAlignedKey(group)},
           extra, pointObject(group.place, Symbol::Centre));
}

void GroupTables::finishInto(platform::FileSet& files) {
    points_.finishInto(files);
    if (centres_) centres_->finishInto(files);
}

// A run has at least one point and its points share one key, so the first speaks for the group.
// Keys were cut to `keyLength` when read, so the subtraction cannot wrap: at a length of 6, "A12"
// gets three blanks in front.
std::string GroupTables::rightAlignedKey(const KeyGroup& group) const {
    const std::string& key = content_.keys[group.points.front().key];
    return std::string(content_.header.keyLength - key.size(), ' ') + key;
}

void GroupTables::addRow(tabrix::RowWriter& table, std::vector<tabrix::Cell> cells, double extra,
                         const tabrix::TbxlObject& object) const {
    if (content_.header.hasExtras) cells.emplace_back(extra);
    table.add(cells, &object);
}

}  // namespace natneigh
