#pragma once

#include <QString>
#include <vector>

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

/// The metadata of a grid, which the host keeps with its raster table. Tables go by their numbers in the host.
namespace gridman LU_DOOR {

struct MetadataLine {
    QString key;
    QString value;

    QString text() const { return key + ":  " + value; }
};

/// Reads the lines in the table's order; none unless the host has the table open. After a failure, of which the user
/// is told, those that were read until then.
std::vector<MetadataLine> readMetadata(const GridHeader& grid);

/// These set and delete a key. Both change the table's file at once, and throw when the host refuses.
void setMetadataKey(int table, const MetadataLine& line);
void dropMetadataKey(int table, const QString& key);

}  // namespace gridman
