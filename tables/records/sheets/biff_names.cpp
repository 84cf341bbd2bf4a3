#include "tables/records/sheets/biff_names.h"

#include <algorithm>
#include <utility>

namespace tabrix {
namespace {

enum RecordType { ExternSheet = 0x0017, NameRecord = 0x0018, SupBook = 0x01AE, Name3 = 0x0218 };

enum Token {
    tIsect = 0x0F,
    tUnion = 0x10,
    tRange = 0x11,
    tParen = 0x15,
    tName = 0x23,
    tRef = 0x24,
    tArea = 0x25,
    tMemFunc = 0x29,
    tRefN = 0x2C,
    tAreaN = 0x2D,
    tRef3d = 0x3A,
    tArea3d = 0x3B,
};

constexpr std::size_t longestFormula = 255;
constexpr std::size_t maxOperands = 20;
/// How deep names may use names.
constexpr int maxDepth = 50;
constexpr int ownBookMark = 0x0401;
/// The two bits above a row, in BIFF8 above a column, tell whether the reference is relative.
constexpr int placeBits = 0x3FFF;

}  // namespace

/// Runs the tokens of one name on a stack of rectangles.
class BiffNames::Formula {
public:
    Formula(BiffNames& names, const Name& name, int firstSheet, int depth)
        : names_(names), name_(name), firstSheet_(firstSheet), depth_(depth) {}

    std::optional<CellRange> run() {
        while (at_ < name_.formulaSize) {
            if (!step() || stack_.size() > maxOperands) return std::nullopt;
        }
        return at_ == name_.formulaSize && stack_.size() == 1 ? std::optional(stack_.back()) : std::nullopt;
    }

private:
    bool isBiff8() const { return names_.level_ == BiffLevel::Biff8; }

    /// Behind the formula's end all bytes are 0; `run` then finds it too short.
    int takeByte() { return at_++ < name_.formulaSize ? name_.record.byte(name_.formulaStart + at_ - 1) : 0; }
    int takeWord() {
        const int low = takeByte();
        return low | takeByte() << 8;
    }
    int takeRow() { return isBiff8() ? takeWord() : takeWord() & placeBits; }
    int takeColumn() { return isBiff8() ? takeWord() & placeBits : takeByte(); }

    bool step() {
        // Operands come in three classes, which differ in two bits and mean the same here.
        const int code = takeByte();
        const int token = code < 0x20 ? code : (code & 0x1F) | 0x20;
        switch (token) {
            case tRef:
            case tRefN: return pushReference(firstSheet_, false);
            case tArea:
            case tAreaN: return pushReference(firstSheet_, true);
            case tRef3d:
            case tArea3d: return pushReference(takeSheet(), token == tArea3d);
            case tName: return pushName();
            case tIsect:
            case tUnion:
            case tRange: return combine(token);
            case tMemFunc: at_ += names_.level_ == BiffLevel::Biff2 ? 1 : 2; return true;
            default: return token == tParen;
        }
    }

    std::optional<int> takeSheet() {
        const int entry = takeWord();
        if (isBiff8()) return names_.sheetOfReference(entry);
        at_ += 8;
        const int first = takeWord();
        const bool isOwn = static_cast<std::int16_t>(entry) < 0;
        return takeWord() == first && isOwn ? std::optional(first) : std::nullopt;
    }

    bool pushReference(std::optional<int> sheet, bool isArea) {
        if (!sheet) return false;
        CellRange& range = stack_.emplace_back(CellRange{.sheet = *sheet});
        range.first.row = takeRow();
        range.last.row = isArea ? takeRow() : range.first.row;
        range.first.column = takeColumn();
        range.last.column = isArea ? takeColumn() : range.first.column;
        return true;
    }

    bool pushName() {
        constexpr std::size_t unusedBytes[] = {5, 8, 8, 12, 2};  // by level
        const std::size_t number = takeWord();
        at_ += unusedBytes[static_cast<std::size_t>(names_.level_)];
        const std::optional<CellRange> range = names_.EvaluateNameFormula(number - 1, firstSheet_, depth_ + 1);
        if (range) stack_.push_back(*range);
        return range.has_value();
    }

    bool combine(int token) {
        if (stack_.size() < 2) return false;
        const CellRange right = stack_.back();
        stack_.pop_back();
        CellRange& left = stack_.back();
        if (left.sheet != right.sheet) return false;
        if (token == tRange && (left.first != left.last || right.first != right.last)) return false;
        if (token == tIsect) {
            left.first = {std::max(left.first.row, right.first.row), std::max(left.first.column, right.first.column)};
            left.last = {std::min(left.last.row, right.last.row), std::min(left.last.column, right.last.column)};
        } else if (!right.isEmpty()) {
            left.include(right.first);
            left.include(right.last);
        }
        return true;
    }

    BiffNames& names_;
    const Name& name_;
    int firstSheet_;
    int depth_;
    std::size_t at_ = 0;
    std::vector<CellRange> stack_;
};

void BiffNames::note(const SheetRecord& record, const BiffTextForm& form) {
    level_ = form.level;
    if (record.type() == NameRecord || record.type() == Name3) addName(record, form);
    if (record.type() == SupBook) bookIsOwn_.push_back(record.size() == 4 && record.word(2) == ownBookMark);
    if (record.type() == ExternSheet) externSheet_ = record;
}

void BiffNames::addName(const SheetRecord& record, const BiffTextForm& form) {
    const bool isOldest = level_ == BiffLevel::Biff2;
    const std::size_t textStart = isOldest ? 5 : level_ < BiffLevel::Biff5 ? 6 : 14;
    const std::size_t length = record.byte(3);
    Name name{form.read(record, textStart, length), record};
    name.formulaStart = textStart + form.sizeOf(record, textStart, length);
    name.formulaSize = isOldest ? record.byte(4) : record.word(4);
    name.isPlain = (isOldest ? record.byte(0) : record.word(0)) == 0 && name.formulaSize <= longestFormula;
    names_.push_back(std::move(name));
}

std::optional<CellRange> BiffNames::find(std::string_view name, int firstSheet) {
    const auto found = std::ranges::find_if(
        names_, [&](const Name& each) { return each.isPlain && EqualTextNoCase(each.text, name); });
    return EvaluateNameFormula(found - names_.begin(), firstSheet, 0);
}

std::optional<CellRange> BiffNames::EvaluateNameFormula(std::size_t index, int firstSheet, int depth) {
    if (index >= names_.size() || depth > maxDepth) return std::nullopt;
    Name& name = names_[index];
    // A name that comes back to itself finds itself without a range.
    if (name.isPlain && !std::exchange(name.evaluated, true))
        name.range = Formula(*this, name, firstSheet, depth).run();
    return name.range;
}

std::optional<int> BiffNames::sheetOfReference(std::size_t entry) const {
    constexpr std::size_t entrySize = 6;
    const std::size_t at = 2 + entry * entrySize;
    if (!externSheet_ || at + entrySize > externSheet_->size()) return std::nullopt;
    const std::size_t book = externSheet_->word(at);
    const int first = externSheet_->word(at + 2);
    const bool isOneOwnSheet = book < bookIsOwn_.size() && bookIsOwn_[book] && externSheet_->word(at + 4) == first;
    return isOneOwnSheet ? std::optional(first) : std::nullopt;
}

}  // namespace tabrix
