#include "import/tests/sample_transfer.h"

#include <bit>
#include <cstdint>

#include "platform/file.h"
#include "platform/text.h"

namespace samplefiles {
namespace {

using platform::formatted;

constexpr char fieldEnd = '\x1E';

struct TaggedField {
    std::string tag;
    std::string data;
};

std::string fieldArea(const std::vector<TaggedField>& fields) {
    std::string area;
    for (const TaggedField& field : fields) area += field.data + fieldEnd;
    return area;
}

/// `kind` is the part of the leader between the record's length and the start of its field area.
std::string record8211(const char* kind, const std::vector<TaggedField>& fields) {
    std::string directory;
    std::size_t position = 0;
    for (const TaggedField& field : fields) {
        directory += formatted("%s%06zu%06zu", field.tag.c_str(), field.data.size() + 1, position);
        position += field.data.size() + 1;
    }
    const std::size_t areaStart = 24 + directory.size() + 1;
    const std::size_t length = areaStart + position;
    return formatted("%05zu%s%05zu   6604", length > 99999 ? 0 : length, kind, areaStart) + directory + fieldEnd +
           fieldArea(fields);
}

std::string cellBytes(double value, const std::string& format, int bits) {
    std::uint64_t pattern = format == "BFP64" ? std::bit_cast<std::uint64_t>(value) : static_cast<std::int64_t>(value);
    if (format == "BFP32") pattern = std::bit_cast<std::uint32_t>(static_cast<float>(value));
    std::string bytes;
    for (int shift = bits - 8; shift >= 0; shift -= 8) bytes += static_cast<char>(pattern >> shift);
    return bytes;
}

}  // namespace

std::string units(const std::vector<std::string>& subfields) {
    std::string text;
    for (const std::string& subfield : subfields) text += subfield + '\x1F';
    text.pop_back();
    return text;
}

std::string module8211(const FieldDeclaration& field, const std::vector<std::string>& records, bool oneDirectory) {
    std::string file =
        record8211("2L   06", {{"0000", "0000;&sample"},
                               {"0001", "0100;&DDF RECORD IDENTIFIER"},
                               {field.tag, units({"1600;&" + field.name, field.labels, field.formats})}});
    for (std::size_t i = 0; i < records.size(); ++i) {
        const std::vector<TaggedField> fields{{"0001", formatted("%06zu", i + 1)}, {field.tag, records[i]}};
        file += oneDirectory && i > 0 ? fieldArea(fields) : record8211(oneDirectory ? " R     " : " D     ", fields);
    }
    return file;
}

Modules Transfer::modules() const {
    std::vector<std::string> entries;
    for (const auto& [meaning, value] : domain) {
        entries.push_back(units({"DDOM", "1", meaning == "VALUE" ? "" : unit, meaning, value}));
    }
    const int bits = std::stoi(format.substr(format.find_first_of("123456789")));
    std::vector<std::string> cells;
    for (const std::vector<double>& row : rows) {
        std::string& record = cells.emplace_back();
        for (const double value : row) record += cellBytes(value, format, bits);
    }
    return {
        {"IDEN", module8211({"IDEN", "Identification", "MODN!RCID!TITL!DAID", "(A,I,2A)"},
                            {units({"IDEN", "1", "BALD MOUNTAIN", "7.5 MINUTE DEM"})})},
        {"LDEF", module8211({"LDEF", "Layer Definition", "MODN!NROW!NCOL", "(A(4),2I(3))"}, {"LDEF002003"})},
        {"SPDM", module8211({"DMSA", "Domain Spatial Address", "*X!Y", "((2R))"}, {units(corners)})},
        {"IREF", module8211({"IREF", referenceField, "MODN!XHRS!YHRS", "(A,2R)"}, {units({"IREF", resolution, "30"})})},
        {"XREF",
         module8211({"XREF", "External Spatial Reference", "RSNM!HDAT!ZONE", "(3A)"}, {units({"UTM", datum, zone})})},
        {"DDOM", module8211({"DDOM", "Data Dictionary/Domain", "MODN!RCID!ADMU!RAVA!DVAL", "(A,I,2A,R)"}, entries)},
        {"DDSH", module8211({"DDSH", "Data Dictionary/Schema", "ATLB!FMT", "(2A)"}, {units({"ELEVATION", format})})},
        {"CEL0", module8211({"CVLS", "Cell Values", "*ELEVATION", formatted("(B(%d))", bits)}, cells, oneDirectory)},
    };
}

std::string writeModules(const std::string& path, const Modules& modules) {
    for (const auto& [code, content] : modules) {
        platform::File(path + code + ".DDF", platform::OpenMode::Create).write(content);
    }
    return path + "IDEN.DDF";
}

}  // namespace samplefiles
