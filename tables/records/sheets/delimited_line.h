#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/text/charset.h"

namespace tabrix LU_DOOR {

/// Splits one line of a delimited text into its columns. Spaces in front of a column are skipped, and a column that
/// begins with a double quote reaches to its closing quote, whatever stands between.
///
///     DelimitedLine columns(line, ',');
///     while (const auto column = columns.NextDelimitedToken()) use(UnquoteText(*column));
class DelimitedLine {
public:
    DelimitedLine(std::string_view line, char delimiter, CharsetId charset = CurrentCharset())
        : rest_(line), delimiter_(delimiter), charset_(charset), multiByte_(IsMultiByteCharset(charset)) {}

    /// The next column with its quotes, valid until the next call; none behind the last. A TAB in it reads as a space.
    std::optional<std::string_view> NextDelimitedToken();
    /// The quick way past a column that is just a number such as "-12.5". Takes nothing from any other column.
    std::optional<double> takePlainNumber();

private:
    std::string_view rest_;
    char delimiter_;
    CharsetId charset_;
    bool multiByte_;
    bool endedAtDelimiter_ = false;
    std::string withoutTabs_;
};

/// Whether a line ends inside a quoted column, as where the cell of a spreadsheet holds a line break. `begunBefore`: it
/// also begins inside one. None when the quote that would close that one doesn't end its column: then the earlier quote
/// was just a character.
std::optional<bool> endsInsideQuotes(std::string_view line, char delimiter, bool begunBefore);

}  // namespace tabrix
