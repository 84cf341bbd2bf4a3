#include "ui/frame/forms/table_list.h"

#include <algorithm>

#include "platform/ui/app.h"

namespace gridman {

QStringList tableNames(const TableFilter& filter) {
    const auto hasWhatIsNeeded = [&](const HostTable& table) {
        return (!filter.needsObjects || table.is(TableInfo::IsMappable)) &&
               (!filter.needsWriting || !table.is(TableInfo::IsReadOnly));
    };
    QStringList names;
    const int count = hostTableCount();
    if (count > 0 && filter.offersSelection && hostHasSelection() && hasWhatIsNeeded(HostTable("Selection"))) {
        names << "Selection";
    }
    for (int number = 1; number <= count; ++number) {
        const HostTable table(number);
        if (std::ranges::count(filter.kinds, table.kind()) > 0 && hasWhatIsNeeded(table)) {
            names << platform::ui::toQt(table.text(TableInfo::Name));
        }
    }
    return names;
}

}  // namespace gridman
