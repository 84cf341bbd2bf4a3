#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tables/records/sheets/biff_texts.h"
#include "tables/records/sheets/cell_range.h"

namespace tabrix {

/// The defined names of an Excel file. Each is a formula; those that come to one rectangle on one sheet name a range.
class BiffNames {
public:
    /// Takes note of a NAME, SUPBOOK or EXTERNSHEET record, and ignores all others.
    void note(const SheetRecord& record, const BiffTextForm& form);

    /// The range of that name, whatever its case. References that name no sheet mean `firstSheet`.
    std::optional<CellRange> find(std::string_view name, int firstSheet);

private:
    struct Name {
        std::string text;
        SheetRecord record;
        std::size_t formulaStart = 0;
        std::size_t formulaSize = 0;
        bool isPlain = false;  ///< Neither built in, hidden nor a macro.
        bool evaluated = false;
        std::optional<CellRange> range{};
    };
    class Formula;

    void addName(const SheetRecord& record, const BiffTextForm& form);
    std::optional<CellRange> EvaluateNameFormula(std::size_t index, int firstSheet, int depth);
    std::optional<int> sheetOfReference(std::size_t entry) const;

    BiffLevel level_ = BiffLevel::Biff2;
    std::vector<Name> names_;
    /// BIFF8 names a sheet by an entry of EXTERNSHEET, which names one of these books.
    std::optional<SheetRecord> externSheet_;
    std::vector<bool> bookIsOwn_;
};

}  // namespace tabrix
