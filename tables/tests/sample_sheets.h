// Worksheets that no writer at hand makes, put together record by record.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace tabrix::sheets {

using Byte = std::uint8_t;

/// An int takes 16 bits, any other number its own size, and a text its bytes.
template <class... Parts>
std::string bytes(const Parts&... parts) {
    std::string all;
    [[maybe_unused]] const auto add = [&]<class Part>(const Part& part) {
        if constexpr (std::is_arithmetic_v<Part>) {
            all.append(reinterpret_cast<const char*>(&part), std::is_same_v<Part, int> ? 2 : sizeof part);
        } else {
            all += part;
        }
    };
    (add(parts), ...);
    return all;
}

template <class... Parts>
std::string record(int type, const Parts&... parts) {
    const std::string body = bytes(parts...);
    return bytes(type, static_cast<int>(body.size()), body);
}

inline std::string zeros(std::size_t count) {
    return std::string(count, '\0');
}

/// With its length in one byte in front.
inline std::string counted(std::string_view text) {
    return bytes(static_cast<Byte>(text.size()), text);
}

/// A BIFF3 or BIFF4 worksheet.
inline std::string biff(int level, const std::string& records) {
    return record(level == 3 ? 0x0209 : 0x0409, 0, 0x10, 0) + records + record(0x0A);
}

/// The next format, and the next XF, which uses the format of that number.
inline std::string format(int level, int number, std::string_view text) {
    return (level == 3 ? record(0x1E, counted(text)) : record(0x041E, 0, counted(text))) +
           record(level == 3 ? 0x0243 : 0x0443, Byte{0}, static_cast<Byte>(number), zeros(10));
}

inline std::string number(int row, int column, double value, int xf = 0) {
    return record(0x0203, row, column, xf, value);
}

inline std::string label(int row, int column, std::string_view text) {
    return record(0x0204, row, column, 0, static_cast<int>(text.size()), text);
}

inline std::string name(std::string_view text, const std::string& formula) {
    return record(0x0218, 0, Byte{0}, static_cast<Byte>(text.size()), static_cast<int>(formula.size()), text, formula);
}

/// A BIFF8 workbook with the one sheet "S".
inline std::string biff8(const std::string& globals, const std::string& cells) {
    const std::string start = record(0x0809, 0x0600, 5, zeros(12)) + globals;
    const auto sheetAt = [](std::size_t offset) {
        return record(0x85, static_cast<std::uint32_t>(offset), 0, Byte{1}, Byte{0}, "S") + record(0x0A);
    };
    return start + sheetAt(start.size() + sheetAt(0).size()) + record(0x0809, 0x0600, 0x10, zeros(12)) + cells +
           record(0x0A);
}

inline std::string wks(const std::string& records) {
    return record(0, 0x0404) + records + record(1);
}

/// With the sheets A to C, and the LMBCS group 1.
inline std::string wk3(int lastRow, int lastColumn, const std::string& records) {
    return record(0, 0x1000, 4, zeros(4), lastRow, Byte{2}, static_cast<Byte>(lastColumn), zeros(4), Byte{1},
                  zeros(9)) +
           records + record(1);
}

inline std::string wk3Place(int row, int sheet, int column) {
    return bytes(row, static_cast<Byte>(sheet), static_cast<Byte>(column));
}

/// Names of all kinds over the numbers 11 to 33 in A1:C3, whose digits are row and column.
inline std::string biff3WithNames() {
    const auto area = [](int top, int bottom, Byte left, Byte right) {
        return bytes(Byte{0x25}, top | 0xC000, bottom, left, right);
    };
    const auto cell = [](int row, Byte column) { return bytes(Byte{0x44}, row, column); };
    const auto named = [](int position) { return bytes(Byte{0x23}, position, zeros(8)); };
    std::string records = name("Top", area(0, 1, 0, 2)) + name("Right", area(0, 2, 2, 2)) +
                          name("Both", bytes(Byte{0x29}, 23, named(1), named(2), Byte{0x0F}, Byte{0x15})) +
                          name("Span", bytes(cell(2, 1), cell(1, 0), Byte{0x11})) +
                          name("Joined", bytes(cell(0, 1), named(3), Byte{0x10})) + name("Ping", named(7)) +
                          name("Pong", named(6)) + name("Two", bytes(cell(0, 0), cell(1, 1))) +
                          name("Short", bytes(Byte{0x25}, 0)) +
                          name("Apart", bytes(cell(0, 0), cell(1, 1), Byte{0x0F}));
    for (int place = 8; place >= 0; --place) records += number(place / 3, place % 3, 11 + place / 3 * 10 + place % 3);
    return biff(3, records);
}

/// A frozen row of titles, column widths, a name, and one row with a cell of each kind.
inline std::string wksWithEverything() {
    const auto date = bytes(Byte{5}, 99, Byte{5}, 12, Byte{5}, 31, Byte{0x36}, Byte{3});
    return wks(record(6, 0, 0, 5, 2) + record(7, zeros(6), 9, zeros(10), 1, zeros(11)) + record(8, 4, Byte{12}) +
               record(11, "COSTS", zeros(11), 1, 1, 1, 2) + record(15, Byte{0xFF}, 0, 0, "^Day", Byte{0}) +
               record(14, Byte{0xFF}, 1, 0, 12.5) + record(13, Byte{0xF2}, 0, 1, 59) +
               record(13, Byte{0xFF}, 1, 1, -7) + record(16, Byte{0xFF}, 2, 1, 1.0, 11, date) +
               record(14, Byte{0xFF}, 3, 1, std::uint64_t{0xFFF0} << 48) +
               record(16, Byte{0xFF}, 4, 1, 0.0, 1, Byte{3}) + record(51, Byte{0xFF}, 4, 1, "sum", Byte{0}) +
               record(13, Byte{0xFF}, 5, 1, 1) + record(14, Byte{0x72}, 0, 2, 61.75) +
               record(14, Byte{0x83}, 1, 2, 2.125) + record(15, Byte{0xFF}, 5, 2, "'x", Byte{0}));
}

/// On sheet B: formats in runs, a row that shares them, a name, small and long numbers, and texts.
inline std::string wk3WithEverything() {
    const auto longNumber = [](std::uint64_t mantissa, int top) { return bytes(mantissa, top); };
    return wk3(1, 4,
               record(9, 0, "Days", zeros(12), wk3Place(0, 1, 0), wk3Place(1, 1, 1)) +
                   record(19, Byte{1}, Byte{0}, 0, Byte{0x72}, 0, Byte{0x80}, Byte{1}, Byte{0x31}, zeros(3)) +
                   record(19, Byte{1}, Byte{2}, 1, 1, 0) + record(24, wk3Place(0, 1, 0), 2 * 61) +
                   record(23, wk3Place(0, 1, 1), longNumber(std::uint64_t{36526} << 48, 16383 + 15)) +
                   record(24, wk3Place(0, 1, 2), 1234 << 4 | 2 << 1 | 1) + record(24, wk3Place(0, 1, 3), -6) +
                   record(22, wk3Place(0, 1, 4), "'M\x81hle", Byte{0}) + record(24, wk3Place(1, 1, 0), 2 * 60) +
                   record(23, wk3Place(1, 1, 2), longNumber(std::uint64_t{5} << 61, 0x8000 | (16383 + 1))) +
                   record(25, wk3Place(1, 1, 3), longNumber(std::uint64_t{3} << 62, 0xFFFF)) +
                   record(25, wk3Place(1, 1, 4), longNumber(0, 0)) + record(26, wk3Place(1, 1, 4), "sum", Byte{0}));
}

}  // namespace tabrix::sheets
