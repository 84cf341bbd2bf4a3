/*
 * Turns the description of a field into a list of subfield formats and uses that list to cut the
 * field's bytes into values. FieldDefinition::parse separates the labels from the format controls,
 * lets FormatParser expand the controls, and pairs the two. SubfieldCursor then walks the data
 * with these formats and hands out views, which Subfield::text and Subfield::number interpret by
 * type. Bit fields get a numeric type only if the caller's map names one for their label and the
 * widths agree.
 */
#include "import/readers/iso8211_field.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

#include "platform/numbers.h"
#include "platform/text.h"

namespace gridimport::iso8211 {
namespace {

struct BinaryType {
    std::string_view name;
    Type type;
    std::size_t width;
};

// typeOfBits searches this by type and binaryTypeNamed by name. The widths are in bytes.
constexpr auto binaryTypes = std::to_array<BinaryType>({{"BI8", Type::BI8, 1},
                                                        {"BI16", Type::BI16, 2},
                                                        {"BI24", Type::BI24, 3},
                                                        {"BI32", Type::BI32, 4},
                                                        {"BUI8", Type::BUI8, 1},
                                                        {"BUI16", Type::BUI16, 2},
                                                        {"BUI24", Type::BUI24, 3},
                                                        {"BUI32", Type::BUI32, 4},
                                                        {"BFP32", Type::BFP32, 4},
                                                        {"BFP64", Type::BFP64, 8}});

/// Expands format controls such as "(A,2I(6),3(R,B(32)))" into one format for each subfield. It stops at the number
/// that is wanted, so no repeat count makes it run long.
class FormatParser {
public:
    FormatParser(std::string_view controls, std::size_t wanted) : rest_(controls), wanted_(wanted) {}

    /// Empty when the controls are malformed.
    std::vector<SubfieldFormat> parse() && {
        // The outer brackets are parsed as an ordinary group. "(A,2I(6),3(R,B(32)))" gives 1 + 2 +
        // 3 * 2 = 9 formats if at least that many are wanted.
        if (!parseItem(0)) formats_.clear();
        return std::move(formats_);
    }

private:
    // Bounds the recursion of parseItem and parseGroup, whose depth the file decides.
    static constexpr int deepestNesting = 16;

    bool isFull() const { return formats_.size() >= wanted_; }

    // Leading blanks are dropped even when the sign does not match; the sign itself is consumed
    // only on a match.
    bool take(char sign) {
        while (rest_.starts_with(' ')) rest_.remove_prefix(1);
        if (!rest_.starts_with(sign)) return false;
        rest_.remove_prefix(1);
        return true;
    }

    // Parses the item once and makes the repeats by copying its formats. The list may end up
    // longer than wanted_, as isFull is asked only between whole copies.
    bool parseItem(int depth) {
        const std::int64_t repeats = platform::takeInteger(rest_).value_or(1);
        const std::size_t first = formats_.size();
        if (repeats < 1 || !(take('(') ? parseGroup(depth + 1) : parseFormat())) return false;
        // Fixed before the copying, so that only the formats of the first pass are repeated and
        // not the copies as well.
        const std::size_t end = formats_.size();
        for (std::int64_t made = 1; made < repeats && !isFull(); ++made) {
            for (std::size_t i = first; i < end; ++i) formats_.push_back(SubfieldFormat(formats_[i]));
        }
        return true;
    }

    bool parseGroup(int depth) {
        if (depth > deepestNesting) return false;
        do {
            if (!parseItem(depth)) return false;
        } while (!isFull() && take(','));
        // Once enough formats are there the rest stays unread, so the closing bracket is required
        // only of a group that was parsed to its end.
        return isFull() || take(')');
    }

    std::optional<Type> takeType() {
        if (take('A') || take('C')) return Type::A;
        if (take('I')) return Type::I;
        if (take('R') || take('S')) return Type::R;
        if (take('B')) return Type::Bits;
        return std::nullopt;
    }

    /// In brackets behind the type stands a width, or a delimiter of the writer's choice.
    bool parseFormat() {
        const auto type = takeType();
        if (!type) return false;
        SubfieldFormat& format = formats_.emplace_back(SubfieldFormat{.type = *type});
        if (take('(')) {
            // "I(6)" sets a width of 6, while "A(,)" makes the comma the delimiter.
            if (const auto width = platform::takeInteger(rest_)) {
                if (*width < 1) return false;
                format.width = static_cast<std::size_t>(*width);
            } else if (!rest_.empty()) {
                format.delimiter = rest_.front();
                rest_.remove_prefix(1);
            }
            if (!take(')')) return false;
        }
        if (type != Type::Bits) return true;
        const std::size_t bits = format.width;
        // Widths are counted in bytes from here on: B(32) becomes 4. B(12) is no whole number of
        // bytes and makes the controls malformed.
        format.width = bits / 8;
        return bits > 0 && bits % 8 == 0;
    }

    std::string_view rest_;
    std::size_t wanted_;
    std::vector<SubfieldFormat> formats_;
};

// Needs the label and the width in bytes to be set already. A label mapped to BI16 whose format is
// B(32) has 4 bytes and not 2, so it stays Bits and number() yields nothing for it.
Type typeOfBits(const SubfieldFormat& format, const BinaryFormatMap& map) {
    const auto mapped = map.find(format.label);
    if (mapped == map.end()) return Type::Bits;
    const auto* known = std::ranges::find(binaryTypes, mapped->second, &BinaryType::type);
    return known != binaryTypes.end() && known->width == format.width ? known->type : Type::Bits;
}

std::uint64_t bigEndian(std::string_view bytes) {
    std::uint64_t bits = 0;
    for (const char byte : bytes) bits = bits << 8 | static_cast<std::uint8_t>(byte);
    return bits;
}

std::int64_t signedBigEndian(std::string_view bytes) {
    // Moves the sign bit of the value to the top, so that the shift back fills with it: FF FE is
    // 65534, and shifted by 48 bits each way it becomes -2. There must be 1 to 8 bytes, as a shift
    // by 64 is undefined.
    const std::size_t unusedBits = 64 - 8 * bytes.size();
    return static_cast<std::int64_t>(bigEndian(bytes) << unusedBits) >> unusedBits;
}

}  // namespace

std::optional<Type> binaryTypeNamed(std::string_view name) {
    const auto* known = std::ranges::find(binaryTypes, name, &BinaryType::name);
    if (known == binaryTypes.end()) return std::nullopt;
    return known->type;
}

FieldDefinition FieldDefinition::parse(std::string_view tag, std::string_view text,
                                       const BinaryFormatMap& binaryTypes) {
    std::vector<std::string_view> units = platform::split(text, unitTerminator);
    // The units are name, labels and controls. Missing ones become empty, and further ones are
    // dropped.
    units.resize(3);
    FieldDefinition definition{std::string(tag), std::string(platform::trimmed(units[0]))};

    // An asterisk stands before the first label of the group that repeats.
    const std::vector<std::string_view> labels = platform::split(units[1], '!');
    const std::string_view controls = platform::trimmed(units[2]);
    // Without controls every label gets delimited text. Malformed controls give no formats, so the
    // definition has no subfields and the cursor yields none.
    const auto formats = FormatParser(controls.empty() ? "(A)" : controls, labels.size()).parse();
    for (std::size_t i = 0; i < labels.size() && !formats.empty(); ++i) {
        // If there are fewer formats than labels, they are used again from the first: two formats
        // serve four labels as 0, 1, 0, 1.
        SubfieldFormat& format = definition.subfields.emplace_back(formats[i % formats.size()]);
        const std::size_t asterisk = labels[i].rfind('*');
        if (asterisk != std::string_view::npos) definition.repeatsFrom = i;
        // Without an asterisk rfind gives npos, and npos + 1 wraps to 0, so the whole label is
        // taken.
        format.label = platform::trimmed(labels[i].substr(asterisk + 1));
        // Must follow the assignment of the label, by which typeOfBits searches the map.
        if (format.type == Type::Bits) format.type = typeOfBits(format, binaryTypes);
    }
    return definition;
}

std::optional<std::string_view> Subfield::text() const {
    if (type != Type::A) return std::nullopt;
    return platform::trimmed(bytes);
}

// The binary cases rely on typeOfBits, which gives such a type only to formats of the matching
// width, and on the cursor, which delivers that width in full. Text and unmapped bits have no
// number.
std::optional<double> Subfield::number() const {
    switch (type) {
        case Type::I:
        case Type::R: return platform::parseReal(bytes);
        case Type::BI8:
        case Type::BI16:
        case Type::BI24:
        case Type::BI32: return static_cast<double>(signedBigEndian(bytes));
        case Type::BUI8:
        case Type::BUI16:
        case Type::BUI24:
        case Type::BUI32: return static_cast<double>(bigEndian(bytes));
        case Type::BFP32: return std::bit_cast<float>(static_cast<std::uint32_t>(bigEndian(bytes)));
        case Type::BFP64: return std::bit_cast<double>(bigEndian(bytes));
        default: return std::nullopt;
    }
}

bool SubfieldCursor::next(Subfield& subfield) {
    const std::vector<SubfieldFormat>& formats = definition_.subfields;
    // A delimiter at the very end stands before an empty subfield, unless the last one is read.
    const bool emptyOneLeft = behindDelimiter_ && index_ < formats.size() && formats[index_].width == 0;
    if (formats.empty() || (rest_.empty() && !emptyOneLeft)) return false;
    // With three formats and repeatsFrom 1 the order is 0, 1, 2, 1, 2 and so on, until the data
    // ends.
    if (index_ == formats.size()) index_ = definition_.repeatsFrom;

    const SubfieldFormat& format = formats[index_++];
    if (rest_.size() < format.width) throw Damaged("The field " + definition_.tag + " is cut short");
    // Without a delimiter find returns npos, and the minimum makes the subfield reach to the end
    // of the field.
    const std::size_t length = format.width != 0 ? format.width : std::min(rest_.find(format.delimiter), rest_.size());
    // The bytes are a view into the field's data and not a copy, so they must not outlive it.
    subfield = {format.label, format.type, rest_.substr(0, length)};
    behindDelimiter_ = format.width == 0 && length < rest_.size();
    // The delimiter is passed over as well, since it belongs to neither neighbour. Subfields of
    // fixed width have none.
    rest_.remove_prefix(length + (behindDelimiter_ ? 1 : 0));
    return true;
}

}  // namespace gridimport::iso8211
