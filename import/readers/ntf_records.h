// The National Transfer Format (BS 7567): records of up to 80 characters that begin with a descriptor of two digits.
// The last character of each is "1" when a record "00" continues it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "import/input_stream.h"
#include "import/reader.h"

namespace gridimport::ntf {

constexpr std::uint32_t recordStage = 4;
constexpr LuErrorCode badRecord = inStage(recordStage, message::cannotConvert);

constexpr std::string_view continuation = "00";

/// One record, read by fields whose positions count from 1. A field that does not parse throws badRecord.
class Record {
public:
    explicit Record(std::string text) : text_(std::move(text)) {}

    std::string_view text() const { return text_; }
    bool has(std::size_t position, char character) const;
    bool isContinued() const { return text_.ends_with('1'); }

    std::int64_t integer(std::size_t position, std::size_t width) const;
    /// An integer field that must not be negative.
    int length(std::size_t position, std::size_t width) const;
    /// An integer field that must be above 0.
    int count(std::size_t position, std::size_t width) const;
    /// A real number in ten digits, of which the last three are thousandths.
    double multiplier(std::size_t position) const;

private:
    std::string text_;
};

/// Reads the records of a file in order. Line ends mean nothing, wherever they stand.
class RecordStream {
public:
    /// Reads the volume and database headers; nothing when they are not there.
    static std::optional<RecordStream> open(InputStream& input);

    bool nextIs(std::string_view descriptor) const { return next_.starts_with(descriptor); }
    /// Takes the next record, which must have this descriptor; else it throws badRecord.
    Record take(std::string_view descriptor);
    /// Passes over all that continue the record just taken.
    void skipContinuations(const Record& record);

private:
    explicit RecordStream(InputStream& input) : input_(&input) {}

    std::optional<char> nextCharacter();
    bool readVolumeHeader();
    void readAhead();

    InputStream* input_;
    char endOfRecord_ = '%';
    std::string next_;  ///< Empty when no sound record follows
};

}  // namespace gridimport::ntf
