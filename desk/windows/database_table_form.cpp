#include "desk/windows/database_table_form.h"

#include <QListWidget>
#include <QPushButton>

#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/form.h"
#include "platform/ui/layout.h"

namespace desk {
namespace {

using namespace platform::ui;

class DatabaseTableForm : public Form {
public:
    DatabaseTableForm(const std::string& path, const std::vector<std::string>& names) : Form("Open Database Table") {
        for (const std::string& name : names) tables->addItem(toQt(name));
        tables->setCurrentRow(0);
        auto* open = control<QPushButton>("Open", "Open");
        auto* cancel = control<QPushButton>("Cancel", "Cancel");
        const QString fileName = toQt(platform::fileNameOf(path)).replace('&', "&&");
        setContent(column({grow(captioned("&Tables in " + fileName + ":", tables)), buttonRow({open, cancel})}),
                   {320, 260});
        bindOk(open);
        bindCancel(cancel);
        connect(tables, &QListWidget::itemDoubleClicked, open, &QPushButton::click);
    }

    QListWidget* tables = control<QListWidget>("Tables");
};

}  // namespace

std::optional<std::string> chooseDatabaseTable(const std::string& path, const std::vector<std::string>& tables) {
    DatabaseTableForm form(path, tables);
    if (form.showModal() != ModalResult::Ok) return std::nullopt;
    return tables.at(form.tables->currentRow());
}

}  // namespace desk
