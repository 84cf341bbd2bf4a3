/*
 * Lets the user pick a pen or brush by way of the host's current style: the given values are
 * written there as text clauses, the host's dialog runs, and the clauses are read back. The host
 * holds only this one current pen for lines and borders alike, so every choice sets it anew before
 * the dialog and reads it right after.
 */
#include "ui/analysis/contour/style_choice.h"

#include <vector>

#include "platform/numbers.h"
#include "platform/text.h"
#include "ui/frame/forms/style_dialogs.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/host/host_styles.h"

namespace gridman {
namespace {

/// The two or three numbers of an answer such as "Pen (1, 2, 0)".
std::vector<std::int32_t> styleNumbers(const std::string& clause, std::size_t leastCount) {
    // Without a bracket, find gives npos, and npos + 1 wraps to 0, so the whole clause is read.
    std::string_view rest = std::string_view(clause).substr(clause.find('(') + 1);
    rest = rest.substr(0, rest.find(')'));
    std::vector<std::int32_t> numbers;
    for (const std::string_view piece : platform::split(rest, ',')) {
        const std::optional<std::int64_t> number = platform::parseInteger(piece);
        // The first piece that is no integer ends the list; whether enough came before it is
        // checked below.
        if (!number) break;
        numbers.push_back(static_cast<std::int32_t>(*number));
    }
    if (numbers.size() < leastCount) throw std::runtime_error("The chosen style cannot be read: " + clause);
    return numbers;
}

HostPen currentPen() {
    const std::vector<std::int32_t> numbers = styleNumbers(currentPenClause(), 3);
    return {numbers[0], numbers[1], numbers[2]};
}

HostBrush currentBrush() {
    const std::vector<std::int32_t> numbers = styleNumbers(currentBrushClause(), 2);
    // A clause with only two numbers has no background, which stands for transparent; setBrush
    // leaves the third number out likewise.
    return {numbers[0], numbers[1], numbers.size() > 2 ? numbers[2] : contour::ContourLevel::transparent};
}

void setPen(const HostPen& pen) {
    setCurrentStyle(platform::formatted("Pen (%d, %d, %d)", pen.width, pen.pattern, pen.colour));
}

void setBrush(const HostBrush& brush) {
    const std::string back = brush.isTransparent() ? "" : ", " + std::to_string(brush.back);
    setCurrentStyle(platform::formatted("Brush (%d, %d%s)", brush.pattern, brush.fore, back.c_str()));
}

}  // namespace

void chooseLineStyle(QWidget& owner, HostPen& pen) {
    setPen(pen);
    runStyleDialog(owner, HostCommand::LineStyle);
    pen = currentPen();
}

void chooseRegionStyle(QWidget& owner, HostBrush& brush, HostPen& border) {
    setPen(border);
    setBrush(brush);
    givePenToBorders();
    runStyleDialog(owner, HostCommand::RegionStyle);
    takePenOfBorders();
    // Both answers are read before either parameter is assigned, so a pen that cannot be read
    // leaves the brush unchanged too.
    const HostBrush chosenBrush = currentBrush();
    border = currentPen();
    brush = chosenBrush;
}

}  // namespace gridman
