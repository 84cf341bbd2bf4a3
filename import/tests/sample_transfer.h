// A small writer of ISO/IEC 8211 files, and of SDTS transfers made of them.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace samplefiles {

struct FieldDeclaration {
    std::string tag;
    std::string name;
    std::string labels;
    std::string formats;
};

/// Subfields with the unit terminator between them.
std::string units(const std::vector<std::string>& subfields);

/// A module with one field besides the record identifier, and a data record for each of `records`. With
/// `oneDirectory` only the first has leader and directory, so all must be equally long.
std::string module8211(const FieldDeclaration& field, const std::vector<std::string>& records,
                       bool oneDirectory = false);

/// Contents by module code.
using Modules = std::map<std::string, std::string>;

struct Transfer {
    std::vector<std::string> corners{"500005.2", "4000015", "500005.2", "4000055", "500084.8", "4000055"};
    std::string referenceField = "Internal Spatial Reference";
    std::string resolution = "30.0";
    std::string zone = "17";
    std::string datum = "NAX";
    std::string unit = "METERS";
    std::vector<std::pair<std::string, std::string>> domain{{"VALUE", "99"}, {"MIN", "0"}, {"MAX", "100"}};
    std::string format = "BI16";
    std::vector<std::vector<double>> rows{{1, 2, 3}, {4, 99, 6}};  ///< From the north
    bool oneDirectory = false;

    Modules modules() const;
};

/// Writes the files "<path>IDEN.DDF" and so on, and returns the path of that one.
std::string writeModules(const std::string& path, const Modules& modules);

}  // namespace samplefiles
