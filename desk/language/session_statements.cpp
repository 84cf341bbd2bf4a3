#include "desk/language/statements.h"
#include "platform/text.h"

namespace desk {
namespace {

Value takeEmptyValue(Parser& parser) {
    if (parser.accept("Object")) return PlacedShape{{}, parser.session.system};
    if (parser.accept("Integer") || parser.accept("Float")) return 0;
    if (parser.accept("String")) return "";
    parser.refuse("Object, Integer, Float or String");
}

void dim(Parser& parser) {
    const std::string name = parser.takeWord();
    parser.expect("As");
    if (!parser.session.variables.emplace(platform::lowerAscii(name), takeEmptyValue(parser)).second) {
        throw HostError("The variable " + name + " is declared already.");
    }
}

void unDim(Parser& parser) {
    const std::string name = parser.takeWord();
    if (parser.session.variables.erase(platform::lowerAscii(name)) == 0) {
        throw HostError("The variable " + name + " is not declared.");
    }
}

/// A pen counts for lines and borders alike; only the dialogs tell the two apart.
void setStyle(Parser& parser) {
    CurrentStyles& styles = parser.session.styles;
    if (parser.sees("Pen")) {
        styles.linePen = styles.borderPen = parser.style().pen();
    } else if (parser.sees("Brush")) {
        styles.brush = parser.style().brush();
    } else {
        styles.font = parser.style().font();
    }
}

/// The desk has no progress bars of its own to hide.
void setProgressBars(Parser& parser) {
    if (!parser.accept("Off")) parser.expect("On");
}

/// Around a tool's work on the files of tables, which it closes meanwhile.
void setReopening(Parser& parser) {
    const bool begins = parser.accept("On");
    if (!begins) parser.expect("Off");
    parser.session.tables.expectReopening(begins);
}

void setCoordSys(Parser& parser) {
    if (!parser.sees("CoordSys")) parser.refuse("what to set");
    parser.session.system = parser.coordSys();
}

void alterButtonPad(Parser& parser) {
    const std::string name = parser.expression().text();
    if (!platform::equalsNoCase(name, "LU")) throw HostError("There is no button pad " + inQuotes(name) + ".");
    PadPlace pad = parser.session.controls.pad();
    while (true) {
        if (parser.accept("Width")) {
            pad.width = parser.expression().integer();
        } else if (parser.accept("Position")) {
            const Point place = parser.point();
            pad.x = place.x;
            pad.y = place.y;
        } else if (parser.accept("ToolbarPosition")) {
            const Point rowAndPlace = parser.point();
            pad.y = rowAndPlace.x;
            pad.x = rowAndPlace.y;
        } else if (parser.sees("Float") || parser.sees("Fixed")) {
            pad.isFloating = platform::equalsNoCase(parser.takeWord(), "Float");
        } else if (parser.sees("Show") || parser.sees("Hide")) {
            pad.isShown = platform::equalsNoCase(parser.takeWord(), "Show");
        } else {
            return parser.session.controls.setPad(pad);
        }
    }
}

void alterButton(Parser& parser) {
    const int id = parser.expression().integer();
    const bool enables = parser.accept("Enable");
    if (!enables) parser.expect("Disable");
    parser.session.controls.setEnabled(id, enables);
}

void alterMenuItem(Parser& parser) {
    const int id = parser.expression().integer();
    parser.expect("Text");
    parser.session.controls.setMenuText(id, parser.expression().text());
}

void runMenuCommand(Parser& parser) {
    parser.accept("ID");
    parser.session.controls.runCommand(parser.expression().integer());
}

constexpr Statement statements[] = {
    {"Dim", dim},
    {"UnDim", unDim},
    {"Alter ButtonPad", alterButtonPad},
    {"Alter Button ID", alterButton},
    {"Alter Menu Item ID", alterMenuItem},
    {"Run Menu Command", runMenuCommand},
    {"Set Style", setStyle},
    {"Set ProgressBars", setProgressBars},
    {"Set Reopening", setReopening},
    {"Set Application Window", [](Parser& parser) { parser.session.dialogOwner = parser.expression().integer(); }},
    {"Set", setCoordSys},  // the last of all that begin so
};

}  // namespace

std::span<const Statement> sessionStatements() {
    return statements;
}

}  // namespace desk
