#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "gridfile/decimal_numbers.h"
#include "platform/file.h"
#include "platform/progress.h"
#include "spatial/region_scan.h"

namespace spatial {

/// Part of a text file. Numbers are written in the C form: a double is a coordinate with 15 digits, a float a value
/// with as many as tell it from others.
class ExportText {
public:
    static constexpr std::string_view lineEnd = "\r\n";

    ExportText& operator<<(std::string_view text);
    ExportText& operator<<(double coordinate);
    ExportText& operator<<(float value);
    ExportText& operator<<(int number);

    std::string& bytes() { return bytes_; }

private:
    std::string bytes_;
};

/// A grid on its way into a file of another format, which takes its place only when it is committed.
class ExportFile {
public:
    /// Begins the file. Throws status::outOfRange when the path is one of the grid's own.
    ExportFile(const gridfile::GridHeader& grid, const std::string& path, double nullValue,
               platform::ProgressCallback progress);

    const gridfile::GridHeader& grid() const { return reader_.header(); }
    const Lattice& lattice() const { return lattice_; }
    float nullValue() const { return nullValue_; }
    platform::Progress& progress() { return progress_; }
    platform::NewFile& file() { return file_; }

    /// Values as they were written into the grid, or class numbers, with nulls as gridfile::isNull knows them. Any
    /// thread may call these.
    std::vector<float> cells(const gridfile::CellBlock& block) const;
    std::vector<float> row(int row) const { return cells(lattice_.wholeRows(row, 1)); }
    float orNullValue(float cell) const { return gridfile::isNull(cell) ? nullValue_ : cell; }

    void write(ExportText& text) { file_.write(text.bytes()); }
    void write(std::string_view bytes) { file_.write(bytes); }
    /// Makes the pieces on all cores and writes them in their order. False after a cancel.
    [[nodiscard]] bool writePieces(int count, const std::function<void(int piece, ExportText&)>& make);

private:
    gridfile::GridReader reader_;
    Lattice lattice_;
    float nullValue_;
    platform::Progress progress_;
    platform::NewFile file_;
    gridfile::DecimalNumbers numbers_;
};

}  // namespace spatial
