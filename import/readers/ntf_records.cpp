/*
 * Cuts the input into records at an end character that the volume header may declare, and reads
 * numbers from fixed positions in them. The stream holds one record ahead, so callers can test its
 * descriptor before taking it. An unsound record leaves that place empty, which matches no
 * descriptor, so the next `take` throws `badRecord`. `open` must come first, since it learns the
 * end character and fills the place.
 */
#include "import/readers/ntf_records.h"

#include "import/fields.h"

namespace gridimport::ntf {
namespace {

using gridfile::require;

constexpr std::size_t longestRecord = 80;

}  // namespace

bool Record::has(std::size_t position, char character) const {
    return fieldAt(text_, position, 1).starts_with(character);
}

std::int64_t Record::integer(std::size_t position, std::size_t width) const {
    const auto number = ParseFieldInt(fieldAt(text_, position, width));
    require(number.has_value(), badRecord, text_);
    return *number;
}

int Record::length(std::size_t position, std::size_t width) const {
    const auto number = ParseFieldUnsigned(fieldAt(text_, position, width));
    require(number.has_value(), badRecord, text_);
    return *number;
}

int Record::count(std::size_t position, std::size_t width) const {
    // Goes through `length`, so a field that does not parse throws there and zero throws here.
    const int number = length(position, width);
    require(number > 0, badRecord, text_);
    return number;
}

double Record::multiplier(std::size_t position) const {
    constexpr std::size_t wholeDigits = 7;
    // Seven digits are whole and three are thousandths: "0000001500" gives 1.5.
    return static_cast<double>(integer(position, wholeDigits)) + length(position + wholeDigits, 3) * 0.001;
}

std::optional<RecordStream> RecordStream::open(InputStream& input) {
    constexpr std::size_t databaseHeaderSize = 79;
    constexpr std::size_t itsContinuationSize = 61;
    RecordStream records(input);
    if (!records.readVolumeHeader()) return std::nullopt;
    // The volume header is read character by character, so the first look ahead has to wait until
    // the end character is known.
    records.readAhead();
    // Each record is tested before it is taken, so a foreign file gives nothing instead of
    // throwing. On success the stream stands behind both headers.
    if (!records.nextIs("02") || records.next_.size() != databaseHeaderSize || !records.take("02").isContinued() ||
        !records.nextIs(continuation) || records.take(continuation).text().size() != itsContinuationSize) {
        return std::nullopt;
    }
    return records;
}

/// It has a fixed length, since it is the one that tells how records end.
bool RecordStream::readVolumeHeader() {
    constexpr std::size_t declarationAt = 63;
    constexpr std::size_t markAt = 65;
    constexpr std::size_t size = 66;
    // A file that ends early is filled up with null characters, so the loop ends and the tests
    // below find all 66 positions.
    std::string text;
    while (text.size() < size) text += nextCharacter().value_or('\0');
    const Record header(text);
    // A blank keeps the default "%"; any other character becomes the end of record. The header
    // itself must then end with it.
    if (!header.has(declarationAt, ' ')) endOfRecord_ = text[declarationAt - 1];
    return text.starts_with("01") && header.has(markAt, '0') && text.ends_with(endOfRecord_);
}

Record RecordStream::take(std::string_view descriptor) {
    require(nextIs(descriptor), badRecord, next_);
    // The copy is made before `readAhead` overwrites the place.
    Record record(next_);
    readAhead();
    return record;
}

void RecordStream::skipContinuations(const Record& record) {
    for (bool continued = record.isContinued(); continued;) continued = take(continuation).isContinued();
}

std::optional<char> RecordStream::nextCharacter() {
    for (std::string_view byte = input_->take(1); !byte.empty(); byte = input_->take(1)) {
        if (byte.front() != '\r' && byte.front() != '\n') return byte.front();
    }
    return std::nullopt;
}

void RecordStream::readAhead() {
    next_.clear();
    // At the end of the file there is no character, which differs from any end character, so the
    // loop is entered and the half-read record dropped.
    for (auto character = nextCharacter(); character != endOfRecord_; character = nextCharacter()) {
        // Exactly 80 characters pass if the end character follows; an 81st empties the record.
        if (!character || next_.size() == longestRecord) return next_.clear();
        next_ += *character;
    }
}

}  // namespace gridimport::ntf
