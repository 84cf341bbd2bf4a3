// Lines, words and numbers of text files. All are bounded in length, whatever the file holds.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "import/input_stream.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

/// Takes the next run of characters other than white space off the front of `text`; empty when there is none.
std::string_view takeWord(std::string_view& text);

/// Takes a cell's value off the front of `text`, with the blanks before it, rounded correctly to single precision.
/// "nan", "inf" and what is too large give the null value. Without a number `text` stays as it is.
std::optional<float> takeValue(std::string_view& text);

/// Takes the first text in double quotes, in which a doubled quote stands for one; nothing without an opening quote.
std::optional<std::string> ReadQuotedText(std::string_view& text);

/// Reads from a stream. White space, line ends included, separates words and numbers. Views stay valid until the next
/// call.
class TextScanner {
public:
    explicit TextScanner(InputStream& input) : input_(input) {}

    /// The rest of the line without its line feed. Of a longer one only `limit` bytes are taken. Nothing at the end.
    std::optional<std::string_view> line(std::size_t limit);

    /// The next record of a file of card images: up to a line end or `limit` bytes, without trailing white space.
    /// Blank records are passed over, so the result is empty only at the end of the file.
    std::string_view RecordReaderReadLine(std::size_t limit);

    void skipSpace();
    /// Takes the next word if it is this one, whatever its case.
    bool takeKeyword(std::string_view keyword);
    /// The next word; empty at the end of the file.
    std::string_view word();
    std::optional<double> real();
    std::optional<std::int64_t> integer();

    /// Fills `values` as takeValue reads them; false when the file ends or holds something else before all are read, a
    /// number with two points, say.
    [[nodiscard]] bool readValues(std::span<float> values);

    /// Whether the rest of the file is long enough for so many values.
    bool canHold(std::uint64_t values) const { return values <= (input_.remaining() + 1) / 2; }

private:
    template <class Take>
    auto takeItem(const Take& take);

    InputStream& input_;
};

}  // namespace gridimport
