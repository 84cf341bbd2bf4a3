#include "tables/records/sheets/lotus_numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tabrix {
namespace {

constexpr int maxRuns = 31998;

}  // namespace

std::optional<double> decodeExtended(std::string_view bytes) {
    constexpr int bias = 16383;
    constexpr int signBit = 0x8000;
    const std::uint64_t mantissa = platform::get64(bytes.data());
    const int top = platform::get16(bytes.data() + sizeof mantissa);
    const int exponent = (top & ~signBit) - bias;
    if (mantissa == 0 && exponent == -bias) return 0.0;

    const double size = std::ldexp(static_cast<double>(mantissa), exponent - 63);
    if (mantissa >> 63 == 0 || !std::isnormal(size)) return std::nullopt;
    return (top & signBit) != 0 ? -size : size;
}

TableValue decodeSmallNumber(std::int16_t word) {
    if ((word & 1) == 0) return TableValue::ofInteger(word / 2, FieldType::Smallint);
    // A division gives the nearest double of 61.7, where a multiplication by 0.05 need not.
    constexpr double multipliers[] = {5000, 500, 1, 1, 1, 1, 1, 1};
    constexpr double divisors[] = {1, 1, 20, 200, 2000, 20000, 16, 64};
    const int step = word >> 1 & 7;
    return TableValue::ofReal((word >> 4) * multipliers[step] / divisors[step]);
}

LotusFormat::LotusFormat(int formatByte) {
    enum Family { Scientific = 1, Percent = 3, Special = 7 };
    const int family = formatByte >> 4 & 7;
    const int detail = formatByte & 0x0F;
    if (family == Special) {
        if ((detail >= 2 && detail <= 4) || detail == 9 || detail == 10) type = FieldType::Date;
        if (detail == 5 || detail == 13) type = FieldType::Char;
    } else if (family != Scientific) {
        type = FieldType::Decimal;
        decimals = family == Percent ? detail + 2 : detail;
    }
}

bool SheetFormats::add(const SheetRecord& record) {
    enum Content { Runs = 0, Default = 1, SharedRow = 2 };
    constexpr std::size_t start = 4;
    constexpr std::size_t formatSize = 4;
    constexpr int repeatMark = 0x80;
    if (record.size() < start + formatSize) return true;

    const int row = record.word(2);
    if (record.byte(1) == Default) defaultFormat_ = record.byte(start);
    if (record.byte(1) == SharedRow) rowSharedBy_[row] = record.word(6);
    if (record.byte(1) != Runs) return true;

    std::vector<Run>& runs = runsOfRow_[row];
    for (std::size_t at = start; at + formatSize <= record.size(); ++runCount_) {
        const int format = record.byte(at);
        at += formatSize;
        const int length = (record.byte(at - 1) & repeatMark) != 0 ? record.byte(at++) + 1 : 1;
        runs.push_back({(runs.empty() ? 0 : runs.back().columnsEnd) + length, format});
    }
    return runCount_ <= maxRuns;
}

LotusFormat SheetFormats::at(CellAddress cell) const {
    const auto shared = rowSharedBy_.find(cell.row);
    const auto row = runsOfRow_.find(shared == rowSharedBy_.end() ? cell.row : shared->second);
    if (row == runsOfRow_.end()) return LotusFormat(defaultFormat_);
    const auto run = std::ranges::upper_bound(row->second, cell.column, {}, &Run::columnsEnd);
    return LotusFormat(run == row->second.end() ? defaultFormat_ : run->format);
}

}  // namespace tabrix
