#include "desk/script.h"

#include "desk/data/host_error.h"
#include "desk/language/interpreter.h"
#include "desk/stand_in_user.h"

namespace desk {
namespace {

void takeSteps(Parser& parser, StandInUser& user) {
    using platform::ui::toQt;
    while (true) {
        if (parser.accept("Press")) {
            user.willPress(toQt(parser.expression().text()));
        } else if (parser.accept("Enter")) {
            const std::string text = parser.expression().text();
            parser.expect("Into");
            user.willEnter(toQt(text), toQt(parser.expression().text()));
        } else {
            return;
        }
    }
}

/// Only the catalogue tells what an entry takes, so no other may be called.
void call(Desk& desk, Parser& parser, StandInUser& user) {
    const std::string entry = parser.takeWord();
    const MenuTool* tool = findMenuTool(entry);
    if (!tool) throw HostError(entry + " is not a tool of the menus.");
    std::optional<std::string> path;
    if (tool->operand == Operand::IgnoredPath) path = "";
    if (tool->needsGrid() && tool->operand != Operand::CurrentGrid) path = parser.expression().text();
    if (tool->needsProfile()) path = parser.expression().text();
    takeSteps(parser, user);
    const bool takesCurrentGrid = tool->operand == Operand::CurrentGrid || tool->beginsWithCurrentGrid;
    if (!path && takesCurrentGrid) desk.tools.chooseTopmostGrid(tool->operand);
    desk.tools.call(tool->entry, path);
}

void useTool(Desk& desk, Parser& parser, StandInUser& user) {
    Path points{parser.point()};
    while (parser.sees("(")) points.push_back(parser.point());
    takeSteps(parser, user);
    const Gesture gesture = desk.session.controls.activeTool().gesture;
    desk.tools.useMapTool(gesture == Gesture::Polyline ? ObjectType::Polyline : ObjectType::Line, points);
}

}  // namespace

void runScript(Desk& desk, std::string_view text, const std::function<void(const std::string&)>& output) {
    StandInUser user(output);
    Parser parser(desk.session, text);
    while (!parser.atEnd()) {
        const TokenStream start = parser;
        try {
            if (parser.accept("Print")) {
                output(parser.expression().text());
            } else if (parser.accept("Start Lumatra")) {
                desk.tools.start();
            } else if (parser.accept("End Lumatra")) {
                desk.tools.end();
            } else if (parser.accept("Call")) {
                call(desk, parser, user);
            } else if (parser.accept("Use Tool")) {
                useTool(desk, parser, user);
            } else {
                runStatement(parser);
            }
            user.requireAllWentWell();
        } catch (const std::exception& error) {
            throw HostError("Line " + std::to_string(start.line()) + ": " + error.what());
        }
    }
}

}  // namespace desk
