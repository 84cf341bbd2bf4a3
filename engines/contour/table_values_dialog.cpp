#include "engines/contour/table_values_dialog.h"

#include "platform/numbers.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"
#include "platform/ui/reported_host.h"

namespace contour {
namespace {

using namespace platform::ui;
using platform::HostLink;

constexpr int helpTopic = 5019;

enum class ColumnKind { Text, Number, Other };

int askCount(const HostLink& host, const std::string& expression) {
    return static_cast<int>(platform::leadingInteger(EvaluateHostExpressionReported(host, expression)));
}

/// Here and below, `table` is a name or a number as the host reads it.
int columnCount(const HostLink& host, const std::string& table) {
    return askCount(host, "TableInfo (" + table + ",4)");
}

std::string columnInfo(const HostLink& host, const std::string& table, int number, int item) {
    return EvaluateHostExpressionReported(
        host, "ColumnInfo (" + table + ",col" + std::to_string(number) + "," + std::to_string(item) + ")");
}

ColumnKind kindOf(const HostLink& host, const std::string& table, int number) {
    const std::string type = columnInfo(host, table, number, 3);
    if (type == "1") return ColumnKind::Text;
    return type == "2" || type == "3" || type == "4" || type == "8" ? ColumnKind::Number : ColumnKind::Other;
}

bool hasTextsAndNumbers(const HostLink& host, const std::string& table) {
    bool hasTexts = false;
    bool hasNumbers = false;
    for (int number = 1, count = columnCount(host, table); number <= count; ++number) {
        const ColumnKind kind = kindOf(host, table, number);
        hasTexts = hasTexts || kind == ColumnKind::Text;
        hasNumbers = hasNumbers || kind == ColumnKind::Number;
        if (hasTexts && hasNumbers) return true;
    }
    return false;
}

}  // namespace

std::vector<std::string> CGRCFromTab::suitableTables(const HostLink& host) {
    std::vector<std::string> names;
    for (int number = 1, count = askCount(host, "numTables()"); number <= count; ++number) {
        const std::string table = std::to_string(number);
        if (hasTextsAndNumbers(host, table))
            names.push_back(EvaluateHostExpressionReported(host, "TableInfo (" + table + ",1)"));
    }
    return names;
}

CGRCFromTab::CGRCFromTab(const HostLink& host, const std::vector<std::string>& tables)
    : Form("Table Values for Classes", helpTopic), host_(host) {
    setContent(column({grow(captioned("&Table:", Table)),
                       fields({{"&Class Column:", ClassColumn}, {"&Value Column:", ValueColumn}}),
                       buttonRow({OkButton, CancelButton})}),
               {360, 0});
    for (const std::string& name : tables) Table->addItem(toQt(name));
    Table->setCurrentRow(0);
    listColumns();
    on(Table, &QListWidget::currentRowChanged, [this] { listColumns(); });
    bindOk(OkButton);
    bindCancel(CancelButton);
}

std::string CGRCFromTab::chosenTable() const {
    return platform::hostName(toUtf8(Table->currentItem()->text()));
}

std::string CGRCFromTab::tablePath() const {
    return EvaluateHostExpressionReported(host_, "TableInfo (" + chosenTable() + ",19)");
}

void CGRCFromTab::listColumns() {
    ClassColumn->clear();
    ValueColumn->clear();
    const std::string table = chosenTable();
    for (int number = 1, count = columnCount(host_, table); number <= count; ++number) {
        const ColumnKind kind = kindOf(host_, table, number);
        if (kind == ColumnKind::Other) continue;
        (kind == ColumnKind::Text ? ClassColumn : ValueColumn)
            ->addItem(toQt(columnInfo(host_, table, number, 1)), number);
    }
}

}  // namespace contour
