#pragma once

#include <QStringList>
#include <vector>

#include "platform/door.h"
#include "ui/frame/session/host_tables.h"

namespace gridman LU_DOOR {

/// Which of the host's open tables a list offers. As it stands: all that hold rows.
struct TableFilter {
    std::vector<TableKind> kinds{TableKind::Base, TableKind::Query, TableKind::Linked};
    bool needsObjects = false;    ///< only mappable tables
    bool needsWriting = false;    ///< no read-only tables
    bool offersSelection = true;  ///< "Selection" comes first while something is selected
};

/// The names of those tables, in the host's order.
QStringList tableNames(const TableFilter& filter = {});

}  // namespace gridman
