#include "desk/data/snap.h"
#include "desk/language/statements.h"

namespace desk {
namespace {

std::vector<int> rowsOf(const OpenTable& table, std::optional<int> only = {}) {
    if (only) return table.hasRow(*only) ? std::vector{*only} : std::vector<int>();
    std::vector<int> rows;
    for (int row = 1; row <= table.rowCount(); ++row) {
        if (table.hasRow(row)) rows.push_back(row);
    }
    return rows;
}

/// [Where RowID = row | Where RowID <= row]
std::vector<int> takeRows(Parser& parser, const OpenTable& table) {
    if (!parser.accept("Where")) return rowsOf(table);
    if (!parser.accept("RowID < =")) {
        parser.expect("RowID =");
        return rowsOf(table, parser.expression().integer());
    }
    std::vector<int> rows = rowsOf(table);
    rows.erase(std::ranges::upper_bound(rows, parser.expression().integer()), rows.end());
    return rows;
}

/// Select * | column, ... From table [Where ...] [Into name] [NoSelect]
void select(Parser& parser) {
    std::vector<std::string> names;
    if (!parser.accept("*")) {
        do {
            names.push_back(parser.expression().text());
        } while (parser.accept(","));
    }
    parser.expect("From");
    const TableRef table = parser.table();

    TablePart part{takeRows(parser, *table), {}};
    for (const std::string& name : names) part.columns.push_back(table->columnNumber(name));
    for (int column = 1; names.empty() && column <= table->columnCount(); ++column) part.columns.push_back(column);
    if (parser.accept("Into")) parser.session.tables.addQuery(parser.expression().text(), table, part);
    if (!parser.accept("NoSelect")) parser.session.tables.selectForTool(table, part.rows);
}

void fetch(Parser& parser) {
    std::optional<int> wanted;
    if (!parser.accept("First")) {
        parser.expect("Rec");
        wanted = parser.expression().integer();
    }
    parser.expect("From");
    const TableRef table = parser.table();
    const std::vector<int> rows = rowsOf(*table, wanted);
    if (rows.empty()) throw HostError("Table " + table->name() + " has no such row.");
    table->currentRow = rows.front();
}

void insert(Parser& parser) {
    const TableRef table = parser.table();
    const bool takesObject = parser.accept("( obj )");
    parser.expect("Values");
    const std::vector<Value> values = parser.arguments();
    if (takesObject) {
        if (values.size() != 1) throw HostError("A row takes one object.");
        table->addRow({}, values.front().object());
    } else {
        std::vector<std::string> texts(values.size());
        std::ranges::transform(values, texts.begin(), &Value::text);
        table->addRow(texts, {});
    }
    Q_EMIT parser.session.tables.contentsChanged();
}

void deleteObject(Parser& parser) {
    const TableRef table = parser.table();
    parser.expect("Where RowID =");
    const int row = parser.expression().integer();
    if (table->shapeAt(row).shape.type == ObjectType::None) return;
    table->edit().objects->set(row, {});
    Q_EMIT parser.session.tables.contentsChanged();
}

void snapObjects(Parser& parser) {
    const TableRef table = parser.table();
    snapNodes(table->base() ? *table->base() : *table, table->shownPart().rows);
    Q_EMIT parser.session.tables.contentsChanged();
}

const TableRef& editableTableOf(const Map& map) {
    const auto layer = std::ranges::find_if(map.layers, &Layer::isEditable);
    if (layer == map.layers.end()) throw HostError("The map has no editable layer.");
    return layer->table();
}

/// Create Point | Line | Rect [Into Variable v | Into Window w] (x, y) ... {Pen ... | Brush ...}
void createObject(Parser& parser, ObjectType type) {
    Session& session = parser.session;
    Value* variable = parser.accept("Into Variable") ? &parser.variable() : nullptr;
    std::optional<int> window;
    if (parser.accept("Into Window")) window = parser.expression().integer();

    Path points{parser.point()};
    if (type != ObjectType::Point) points.push_back(parser.point());
    const bool isArea = type == ObjectType::Rectangle;
    Shape shape{type,
                {isArea ? rectangleRing(points[0], points[1]) : points},
                isArea ? session.styles.borderPen : session.styles.linePen,
                session.styles.brush};
    while (parser.sees("Pen") || parser.sees("Brush")) {
        if (parser.sees("Pen")) {
            shape.pen = parser.style().pen();
        } else {
            shape.brush = parser.style().brush();
        }
    }

    PlacedShape object{std::move(shape), session.system};
    if (variable) {
        *variable = std::move(object);
        return;
    }
    editableTableOf(session.map(window))->addRow({}, object);
    Q_EMIT session.tables.contentsChanged();
}

constexpr Statement statements[] = {
    {"Select", select},
    {"Fetch", fetch},
    {"Insert Into", insert},
    {"Delete Object From", deleteObject},
    {"Objects Snap From", snapObjects},
    {"Create Point", [](Parser& parser) { createObject(parser, ObjectType::Point); }},
    {"Create Line", [](Parser& parser) { createObject(parser, ObjectType::Line); }},
    {"Create Rect", [](Parser& parser) { createObject(parser, ObjectType::Rectangle); }},
};

}  // namespace

std::span<const Statement> rowStatements() {
    return statements;
}

}  // namespace desk
