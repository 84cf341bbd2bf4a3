#pragma once

#include <QPointF>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// A row of one of the host's tables.
struct HostRow {
    std::string table;
    int row = 0;
};

/// A map object of the host's. Its places are told in the system that was chosen last (coordinates.h). All of it throws
/// when the host refuses.
class HostObject {
public:
    /// `expression` names the object in the host's language.
    explicit HostObject(std::string expression) : expression_(std::move(expression)) {}
    /// The object of a row, which becomes the current one of its table.
    static HostObject ofRow(const HostRow& row);
    static HostObject ofFirstRow(const std::string& table);

    const std::string& expression() const { return expression_; }

    /// "Point", "Line", "Polyline", "Region" ...
    std::string kind() const;
    /// The point itself, or an end of a line: 1 or 2.
    QPointF place(int number = 1) const;
    /// How many polygons a region has, or sections a polyline.
    int partCount() const;
    /// The nodes of the first part.
    int nodeCount() const;
    QPointF node(int number) const;
    double length(std::string_view unit) const;

private:
    std::string expression_;
};

/// An object without a row, which the host keeps in a variable for as long as this lives.
class HostVariable {
public:
    explicit HostVariable(std::string name);
    HostVariable(const HostVariable&) = delete;
    HostVariable& operator=(const HostVariable&) = delete;
    ~HostVariable();

    void set(const std::string& expression) const;
    void setPoint(QPointF place) const;
    HostObject object() const { return HostObject(name_); }

private:
    std::string name_;
};

/// The objects under the click that the user has just made in the map in front, the topmost first.
std::vector<HostRow> objectsUnderClick();
/// The same at a place of that map, given in the system that was chosen last.
std::vector<HostRow> objectsAt(QPointF place);

/// The click itself, and the end of a line that was drawn with a tool.
QPointF clickedPlace();
QPointF endOfDrawnLine();

}  // namespace gridman
