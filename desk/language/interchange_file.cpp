#include "desk/language/interchange_file.h"

#include <array>

#include "desk/data/host_error.h"
#include "desk/language/parser.h"
#include "platform/file.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "tables/reading_watch.h"

namespace desk {
namespace {

/// Tells a `tabrix::ReadingWatch` how far a file has been read, and ends the reading after a cancel.
class WatchedReading {
public:
    void reach(std::uint64_t position) {
        constexpr std::uint64_t step = 1 << 16;
        if (position < told_ + step) return;
        if (!tabrix::ReadingWatch::goesOnAfter(static_cast<std::int64_t>(position - told_)))
            throw HostError("The import was cancelled.");
        told_ = position;
    }

private:
    std::uint64_t told_ = 0;
};

struct Head {
    TableContents layout;
    CoordSys system = longLatSystem();
    char delimiter = '\t';
};

int takeCount(TokenStream& tokens) {
    const int count = Value(tokens.takeNumber()).integer();
    if (count < 1) throw HostError("A count must be above zero.");
    return count;
}

Head takeHead(TokenStream& tokens) {
    Head head;
    tokens.expect("Version");
    tokens.takeNumber();
    if (tokens.accept("Charset")) {
        const std::string name = tokens.takeText();
        const auto charset = tabrix::FindCharsetByName(name);
        if (!charset) throw HostError(inQuotes(name) + " is not a character set.");
        head.layout.charset = *charset;
    }
    if (tokens.accept("Delimiter")) head.delimiter = tokens.takeText()[0];
    if (tokens.sees("CoordSys")) head.system = parseCoordSys(tokens.takeCoordSysClause());
    tokens.expect("Columns");
    for (int left = takeCount(tokens); left > 0; --left) head.layout.addColumn(takeColumnDefinition(tokens));
    tokens.expect("Data");
    return head;
}

Path takePoints(TokenStream& tokens, int count) {
    Path points;
    while (std::ssize(points) < count) points.push_back({tokens.takeNumber(), tokens.takeNumber()});
    return points;
}

std::vector<Path> takeSections(TokenStream& tokens, int count) {
    std::vector<Path> sections;
    while (std::ssize(sections) < count) sections.push_back(takePoints(tokens, takeCount(tokens)));
    return sections;
}

Shape takeGeometry(TokenStream& tokens) {
    if (tokens.accept("None")) return {};
    if (tokens.accept("Point")) return {ObjectType::Point, {takePoints(tokens, 1)}};
    if (tokens.accept("Line")) return {ObjectType::Line, {takePoints(tokens, 2)}};
    if (tokens.accept("Pline")) {
        return {ObjectType::Polyline, takeSections(tokens, tokens.accept("Multiple") ? takeCount(tokens) : 1)};
    }
    if (!tokens.accept("Region")) tokens.refuse("an object");
    Shape region{ObjectType::Region, takeSections(tokens, takeCount(tokens))};
    for (Path& ring : region.sections) {
        if (ring.size() > 1 && ring.front() == ring.back()) ring.pop_back();
    }
    return region;
}

/// "(a, b, c)", of which the third is -1 when it is missing.
std::array<int, 3> takeStyleNumbers(TokenStream& tokens) {
    std::array<int, 3> numbers{-1, -1, -1};
    tokens.expect("(");
    for (int& number : numbers) {
        number = Value(tokens.takeNumber()).integer();
        if (!tokens.accept(",")) break;
    }
    tokens.expect(")");
    return numbers;
}

Shape takeObject(TokenStream& tokens) {
    const auto word = [](int number) { return static_cast<std::uint32_t>(number) & geo::white; };
    Shape shape = takeGeometry(tokens);
    while (true) {
        if (tokens.accept("Pen")) {
            const auto [width, pattern, colour] = takeStyleNumbers(tokens);
            shape.pen = {static_cast<std::int16_t>(width), word(pattern), 0, word(colour)};
        } else if (tokens.accept("Brush")) {
            const auto [pattern, foreground, background] = takeStyleNumbers(tokens);
            shape.brush = {word(pattern), word(foreground), word(background), background < 0};
        } else if (tokens.accept("Symbol")) {
            const auto [figure, colour, size] = takeStyleNumbers(tokens);
            shape.symbol.shape = static_cast<std::int16_t>(figure);
            shape.symbol.colour = word(colour);
            shape.symbol.size = static_cast<std::int16_t>(size);
        } else {
            return shape;
        }
    }
}

/// A value in quotes may hold the delimiter, and its own quotes doubled.
std::vector<std::string> valuesOf(std::string_view line, char delimiter) {
    std::vector<std::string> values(1);
    bool isQuoted = false;
    char before = 0;
    for (const char c : line) {
        if (c == '"') {
            if (!isQuoted && before == '"') values.back() += c;
            isQuoted = !isQuoted;
        } else if (c == delimiter && !isQuoted) {
            values.emplace_back();
        } else {
            values.back() += c;
        }
        before = c;
    }
    return values;
}

/// Writers round the bounds, which may then leave objects out.
void widenToHold(CoordSys& system, const std::vector<Shape>& shapes) {
    Extent all{system.bounds.xMin, system.bounds.yMin, system.bounds.xMax, system.bounds.yMax};
    for (const Shape& shape : shapes) all.include(shape.extent());
    geo::SetCoordSysBounds(system, {all.xMin, all.yMin, all.xMax, all.yMax});
}

}  // namespace

TableContents readInterchangeFile(const std::string& path) {
    platform::settleFiles(path);
    const std::string text = platform::readWholeFile(path);
    TokenStream tokens(text);
    Head head;
    std::vector<Shape> shapes;
    try {
        head = takeHead(tokens);
        for (WatchedReading reading; !tokens.atEnd(); reading.reach(tokens.spelling().data() - text.data()))
            shapes.push_back(takeObject(tokens));
    } catch (const HostError& error) {
        throw HostError(path + ", line " + std::to_string(tokens.line()) + ": " + error.what());
    }

    TableContents contents = std::move(head.layout);
    widenToHold(head.system, shapes);
    contents.objects.emplace(head.system);
    platform::TextFile data(platform::replaceExtension(path, ".kvd"));
    std::string line;
    WatchedReading reading;
    for (const Shape& shape : shapes) {
        if (!data.readLine(line))
            throw HostError(inQuotes(data.file().path()) + " has fewer rows than there are objects.");
        const std::string utf8 = tabrix::CharsetTextToUtf8(line, contents.charset).value_or(line);
        contents.addRow(valuesOf(utf8, head.delimiter), objectOf(shape, head.system));
        reading.reach(data.position());
    }
    return contents;
}

}  // namespace desk
