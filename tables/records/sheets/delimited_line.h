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
        : rest_(line),
          delimiter_(delimiter),
          charset_(charset),
          multiByte_(IsMultiByteCharset(charset)),
          hasTabs_(delimiter != '\t' && line.find('\t') != line.npos) {}

    /// The next column with its quotes, valid until the next call; none behind the last. A TAB in it reads as a space.
    std::optional<std::string_view> NextDelimitedToken();
    /// The last column as it stands in the line, with its TABs and what follows its closing quote.
    std::string_view asWritten() const { return written_; }
    /// The quick way past a column that is just a number such as "-12.5". Takes nothing from any other column.
    std::optional<double> takePlainNumber();

private:
    std::string_view rest_;
    char delimiter_;
    CharsetId charset_;
    bool multiByte_;
    bool hasTabs_;  ///< That read as spaces.
    bool endedAtDelimiter_ = false;
    std::string_view written_;
    std::string withoutTabs_;
};

/// Tells which lines of a text are one, since a quoted column may hold line breaks, as a spreadsheet's cells do.
class QuotedBreaks {
public:
    explicit QuotedBreaks(char delimiter) : delimiter_(delimiter) {}

    /// Takes the next line. Mostly 0; where it closes a quote that an earlier line has opened, the number of line
    /// breaks since, which belong to the column.
    int endedBy(std::string_view line);

private:
    char delimiter_;
    int breaks_ = 0;  ///< Since a quote was opened; 0 outside quotes.
};

}  // namespace tabrix
