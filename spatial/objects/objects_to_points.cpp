#include <cmath>
#include <limits>
#include <vector>

#include "spatial/grids/output_names.h"
#include "spatial/objects/table_input.h"
#include "spatial/operation.h"
#include "tables/copied_fields.h"
#include "tables/row_writer.h"

namespace spatial {
namespace {

using tabrix::Table;
using tabrix::TbxlObject;
using tabrix::TbxlObjectType;

/// An edge that rounding made a little longer than a whole number of pieces gets no piece more.
constexpr double pieceTolerance = 1e-9;

tabrix::TableLayout layoutLike(Table& table) {
    table.useOwnCharset();
    return {.fields = tabrix::fieldsForCopy(table), .coordSys = systemOf(table), .charset = table.charset()};
}

void deliver(std::int32_t* counter, int count) {
    if (counter != nullptr) *counter = count;
}

class NodeExtraction {
public:
    NodeExtraction(const Poly2PntParams& parameters, Table& input, const std::string& output)
        : parameters_(parameters), input_(input), writer_(output, layoutLike(input)), progress_(parameters.progress) {}

    LuErrorCode run() {
        if (!forEachRow(input_, progress_, [&](int /*row*/) { addObject(input_.object()); })) return status::cancelled;
        require(written_ > 0, status::noPoints, input_.path());
        writer_.finish();
        deliver(parameters_.pointCount, points_);
        deliver(parameters_.regionCount, regions_);
        deliver(parameters_.polylineCount, polylines_);
        deliver(parameters_.lineCount, lines_);
        deliver(parameters_.totalPointCount, written_);
        return status::ok;
    }

private:
    void addObject(const TbxlObject& object) {
        values_.clear();
        for (int field = 1; field <= input_.fieldCount(); ++field) values_.push_back(input_.cell(field));
        const bool isPolyline = object.type == TbxlObjectType::Polyline || object.type == TbxlObjectType::MultiPolyline;
        if (object.type == TbxlObjectType::Region && parameters_.useRegions != 0) {
            ++regions_;
            for (const Ring& ring : regionRings(object)) addEdges(ring);
        } else if (isPolyline && parameters_.usePolylines != 0) {
            ++polylines_;
            addSections(lineSections(object));
        } else if (object.type == TbxlObjectType::Line && parameters_.useLines != 0) {
            ++lines_;
            addSections(lineSections(object));
        } else if (object.type == TbxlObjectType::Multipoint && parameters_.usePoints != 0) {
            ++points_;
            const Ring members(object.multipoint.points, object.multipoint.points + object.multipoint.pointCount);
            for (const Point point : members) addPoint(point);
        } else if (object.isPoint() && parameters_.usePoints != 0) {
            ++points_;
            addPoint(object.point.position);
        }
    }

    void addSections(const Rings& sections) {
        for (const Ring& section : sections) {
            addEdges(section);
            addPoint(section.back());
        }
    }

    /// Every node but the last, and the points between the nodes.
    void addEdges(const Ring& nodes) {
        for (std::size_t i = 0; i + 1 < nodes.size(); ++i) {
            const int pieces = piecesOf(distanceBetween(nodes[i], nodes[i + 1]));
            for (int piece = 0; piece < pieces && progress_.keepAlive(); ++piece) {
                addPoint(pointBetween(nodes[i], nodes[i + 1], static_cast<double>(piece) / pieces));
            }
        }
    }

    int piecesOf(double length) const {
        if (parameters_.useMaximumDistance == 0) return 1;
        const double pieces = std::max(std::ceil(length / parameters_.maximumDistance - pieceTolerance), 1.0);
        require(pieces + written_ < std::numeric_limits<std::int32_t>::max(), status::outOfRange, "too many points");
        return static_cast<int>(pieces);
    }

    void addPoint(Point place) {
        const TbxlObject point = pointObject(place);
        writer_.add(values_, &point);
        ++written_;
    }

    const Poly2PntParams& parameters_;
    Table& input_;
    tabrix::RowWriter writer_;
    Progress progress_;
    std::vector<tabrix::Cell> values_;  ///< of the current row
    int points_ = 0;
    int regions_ = 0;
    int polylines_ = 0;
    int lines_ = 0;
    int written_ = 0;
};

}  // namespace

LuErrorCode luPoly2PntVarA(Poly2PntParams parameters) {
    return runOperation([&] {
        for (std::int32_t* counter : {parameters.pointCount, parameters.regionCount, parameters.polylineCount,
                                      parameters.lineCount, parameters.totalPointCount}) {
            deliver(counter, 0);
        }
        require(parameters.useMaximumDistance == 0 || parameters.maximumDistance > 0, status::outOfRange,
                "the maximum distance must be above 0");
        Table input = Table::open(tablePathOf(parameters.inputPath));
        const std::string output = tablePathOf(parameters.outputPath);
        refuseToReplace(output, input.path());
        return NodeExtraction(parameters, input, output).run();
    });
}

}  // namespace spatial
