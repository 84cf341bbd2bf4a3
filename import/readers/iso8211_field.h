// The fields of an ISO/IEC 8211 file: how its data descriptive record declares them, and their subfields.
#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

namespace gridimport LU_DOOR {
namespace iso8211 {

constexpr char fieldTerminator = '\x1E';
constexpr char unitTerminator = '\x1F';

/// Thrown when a file doesn't keep to the standard.
class Damaged : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Text, integer and real written in characters; bits of unknown meaning; the big-endian binary types of SDTS.
enum class Type { None, A, I, R, Bits, BI8, BI16, BI24, BI32, BUI8, BUI16, BUI24, BUI32, BFP32, BFP64 };

/// The binary type of a name such as "BI16".
std::optional<Type> binaryTypeNamed(std::string_view name);

/// The types of binary subfields, by label: the file itself tells only their widths.
using BinaryFormatMap = std::map<std::string, Type, std::less<>>;

struct SubfieldFormat {
    std::string label;
    Type type = Type::A;
    std::size_t width = 0;  ///< In bytes; 0 when it runs up to the delimiter
    char delimiter = unitTerminator;
};

struct FieldDefinition {
    std::string tag;
    std::string name;
    std::vector<SubfieldFormat> subfields;  ///< Empty when the format is none that is known here
    std::size_t repeatsFrom = 0;            ///< Where it goes on when data are left behind the last subfield

    /// Reads a field's name, labels and format controls, which follow the field controls in the descriptive record.
    static FieldDefinition parse(std::string_view tag, std::string_view text, const BinaryFormatMap& binaryTypes);
};

/// One value of a field, pointing into the field's data. A read of another type than it has gives nothing.
struct Subfield {
    std::string_view label;
    Type type = Type::None;
    std::string_view bytes;

    /// The text, without blanks around it.
    std::optional<std::string_view> text() const;
    /// The number, whichever numeric type it has.
    std::optional<double> number() const;
};

struct Field {
    const FieldDefinition* definition;
    std::string data;  ///< Without the terminator
};

/// Goes through the subfields of a field in order, those of a repeated group too.
class SubfieldCursor {
public:
    explicit SubfieldCursor(const Field& field) : definition_(*field.definition), rest_(field.data) {}

    /// Gives the next subfield; false behind the last. Throws Damaged when the field ends inside a subfield.
    bool next(Subfield& subfield);

private:
    const FieldDefinition& definition_;
    std::string_view rest_;
    std::size_t index_ = 0;
    bool behindDelimiter_ = false;
};

}  // namespace iso8211
}  // namespace gridimport
