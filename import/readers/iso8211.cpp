/*
 * Splits a file into records and each record into its fields, guided by the directory in front of
 * it. The constructor reads the descriptive record and keeps a definition for each tag; next()
 * then matches the fields of each data record with these definitions. Both go through
 * readDirectory, which leaves the entries in directory_ and the size of the data behind them in
 * fieldAreaSize_. These two must be set before the field area is taken, and they stay in force
 * while later records come without a directory. Faults in the structure are thrown as Damaged.
 */
#include "import/readers/iso8211.h"

#include <algorithm>

#include "platform/numbers.h"

namespace gridimport::iso8211 {
namespace {

constexpr std::size_t leaderSize = 24;
constexpr std::size_t largestDescription = 99999;
/// Writers for tape fill the last block with it.
constexpr char padding = '^';

/// Offsets in a leader.
namespace at {
constexpr std::size_t recordLength = 0;
constexpr std::size_t identifier = 6;
constexpr std::size_t fieldControlLength = 10;
constexpr std::size_t fieldAreaStart = 12;
// One digit each: the widths of the three parts of a directory entry.
constexpr std::size_t lengthDigits = 20;
constexpr std::size_t positionDigits = 21;
constexpr std::size_t tagSize = 23;
}  // namespace at

void expect(bool condition, const char* fault) {
    if (!condition) throw Damaged(fault);
}

std::size_t numberAt(std::string_view text, std::size_t offset, std::size_t digits) {
    const auto number = platform::parseInteger(text.substr(offset, digits));
    // An empty optional compares less than any number, so this one test covers both unreadable and
    // negative numbers, and the dereference below is valid.
    expect(number >= 0, "A length or position is no number");
    return static_cast<std::size_t>(*number);
}

std::string_view withoutTerminator(std::string_view field) {
    if (field.ends_with(fieldTerminator)) field.remove_suffix(1);
    return field;
}

}  // namespace

RecordReader::RecordReader(std::string_view path, const BinaryFormatMap& binaryTypes) : input_(path) {
    const std::string leader = readDirectory();
    expect(leader[at::identifier] == 'L', "The first record is not descriptive");
    // Needed because a record length of 0 leaves the size to the directory, whose numbers may have
    // more than five digits.
    expect(fieldAreaSize_ <= largestDescription, "The descriptive record is too long");
    const std::size_t controlLength = numberAt(leader, at::fieldControlLength, 2);
    const std::string_view area = takeExactly(fieldAreaSize_);
    for (const auto& [tag, length, position] : directory_) {
        const std::string_view field = withoutTerminator(area.substr(position, length));
        // The field controls stand before the definition. The minimum keeps substr from throwing
        // when a field is shorter than they are.
        definitions_[tag] =
            FieldDefinition::parse(tag, field.substr(std::min(controlLength, field.size())), binaryTypes);
    }
}

bool RecordReader::next(std::vector<Field>& fields) {
    if (directoryRepeats_) {
        // With no leader to look at, a rest shorter than one field area counts as the end.
        if (input_.remaining() < fieldAreaSize_) return false;
    } else {
        if (input_.remaining() < leaderSize || input_.peek(1).starts_with(padding)) return false;
        // After an R the directory just read serves for all later records, and this branch is not
        // entered again.
        directoryRepeats_ = readDirectory()[at::identifier] == 'R';
    }
    const std::string_view area = takeExactly(fieldAreaSize_);
    fields.clear();
    for (const auto& [tag, length, position] : directory_) {
        const auto definition = definitions_.find(tag);
        if (definition == definitions_.end()) continue;
        // The pointer stays valid because a map does not move its elements and definitions_ is not
        // changed after construction. The bytes are copied, so the field does not depend on the
        // input's buffer.
        fields.push_back({&definition->second, std::string(withoutTerminator(area.substr(position, length)))});
    }
    return true;
}

std::string RecordReader::readDirectory() {
    std::string leader(takeExactly(leaderSize));
    const std::size_t recordLength = numberAt(leader, at::recordLength, 5);
    const std::size_t areaStart = numberAt(leader, at::fieldAreaStart, 5);
    const std::size_t lengthDigits = numberAt(leader, at::lengthDigits, 1);
    const std::size_t positionDigits = numberAt(leader, at::positionDigits, 1);
    const std::size_t tagSize = numberAt(leader, at::tagSize, 1);
    // With sizes of 4, 3 and 4 an entry has 11 characters: "ABCD0420010" is the tag ABCD with
    // length 42 at position 10, ending at 52.
    const std::size_t entrySize = tagSize + lengthDigits + positionDigits;
    // The strict comparison leaves room for one entry and the terminator. Since each length is
    // above 0, the field area is then never empty, and next() moves forward even when the
    // directory is not repeated.
    expect(tagSize > 0 && areaStart > leaderSize + entrySize, "A record has no directory");

    directory_.clear();
    std::size_t end = 0;
    std::size_t lengths = 0;
    std::string_view entries = withoutTerminator(takeExactly(areaStart - leaderSize));
    for (; entries.size() >= entrySize; entries.remove_prefix(entrySize)) {
        const std::size_t length = numberAt(entries, tagSize, lengthDigits);
        const std::size_t position = numberAt(entries, tagSize + lengthDigits, positionDigits);
        expect(length > 0, "A field lacks even its terminator");
        directory_.push_back({std::string(entries.substr(0, tagSize)), length, position});
        end = std::max(end, position + length);
        lengths += length;
    }

    // The length 0 stands for one that needs more than five digits.
    expect(recordLength == 0 || recordLength >= areaStart + end, "A field lies outside its record");
    // A record of 120 bytes whose area starts at 61 has 59 bytes of fields. Either way the size is
    // at least end, so the substr calls on the area stay within it.
    fieldAreaSize_ = recordLength == 0 ? end : recordLength - areaStart;
    // This also bounds what next() copies for a record by the size of its field area.
    expect(lengths <= fieldAreaSize_, "Fields overlap");
    return leader;
}

std::string_view RecordReader::takeExactly(std::size_t count) {
    expect(count <= input_.remaining(), "The file ends inside a record");
    return input_.take(count);
}

}  // namespace gridimport::iso8211
