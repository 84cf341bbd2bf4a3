#include "gridfile/format/drape_file.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"

namespace gridfile {
namespace {

constexpr std::string_view magic = "VKTR_DRP_AA_1_10";
constexpr std::size_t shortestEdgesLine = 8;

/// Takes the next line off `text`.
std::string_view takeLine(std::string_view& text) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line;
}

std::optional<CellEdges> parseEdges(std::string_view line) {
    CellEdges edges;
    for (double* edge : {&edges.west, &edges.east, &edges.south, &edges.north}) {
        const std::optional<double> number = platform::takeReal(line);
        if (!number) return std::nullopt;
        *edge = *number;
    }
    return edges;
}

/// With 15 decimals, of which those beyond the 15th significant digit are zeros.
std::string edgeText(double edge) {
    constexpr int digits = 15;
    const std::string rounded = platform::formatExponent(edge, digits - 1);
    const auto exponent = static_cast<int>(platform::leadingInteger(rounded.substr(rounded.find('e') + 1)));
    const int decimals = std::clamp(digits - 1 - exponent, 1, digits);
    return platform::formatFixed(platform::leadingReal(rounded), decimals).append(digits - decimals, '0');
}

}  // namespace

CellEdges CellEdges::of(const Lattice& lattice) {
    const double half = lattice.cellSize() / 2;
    return {lattice.xmin - half, lattice.xmax + half, lattice.ymin - half, lattice.ymax + half};
}

bool CellEdges::overlie(const Lattice& lattice) const {
    const CellEdges wanted = of(lattice);
    const double furthest = std::max({std::abs(west - wanted.west), std::abs(east - wanted.east),
                                      std::abs(south - wanted.south), std::abs(north - wanted.north)});
    return furthest <= lattice.cellSize() * 0.01;
}

DrapeFile DrapeFile::forLattice(std::string bitmapName, std::string_view coordSys, const Lattice& lattice) {
    // The blank before the bounds stays.
    return {std::move(bitmapName), std::string(coordSys.substr(0, coordSys.find("Bounds"))), CellEdges::of(lattice)};
}

std::optional<DrapeFile> DrapeFile::parse(std::string_view text) {
    if (takeLine(text) != magic) return std::nullopt;
    DrapeFile file;
    file.bitmapName = takeLine(text);
    file.coordSys = takeLine(text);
    std::string_view line;
    while (line.size() < shortestEdgesLine && !text.empty()) line = takeLine(text);
    if (line.size() >= shortestEdgesLine) file.edges = parseEdges(line);
    return file;
}

std::string DrapeFile::text() const {
    std::string text = std::string(magic) + "\r\n" + bitmapName + "\r\n" + coordSys + "\r\n";
    if (!edges) return text;
    return text + edgeText(edges->west) + ' ' + edgeText(edges->east) + ' ' + edgeText(edges->south) + ' ' +
           edgeText(edges->north) + "\r\n";
}

}  // namespace gridfile
