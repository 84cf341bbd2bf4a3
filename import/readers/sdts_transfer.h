// An SDTS transfer is a set of module files in one folder, whose names share a prefix.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "import/description.h"
#include "import/readers/iso8211_field.h"

namespace gridimport {

struct SdtsTransfer {
    std::string path;  ///< Folder and prefix

    /// The file of a module such as "IDEN".
    std::string module(std::string_view code) const { return path + std::string(code) + ".DDF"; }
};

/// The complete transfer in the folder of a file. Of several it is the one that the file is named after.
std::optional<SdtsTransfer> LocateSdtsTransfer(const std::string& inputPath);

/// What the data dictionary tells of the cells' values.
struct SdtsDomain {
    std::vector<float> voids;  ///< Ascending
    std::optional<float> lowest;
    std::optional<float> highest;
    std::string unit;
};

struct SdtsContent {
    Description description;
    SdtsDomain domain;
};

/// Reads the descriptive modules. Throws a StatusError whose stage tells the module at fault.
SdtsContent describeSdtsTransfer(const SdtsTransfer& transfer);

/// How the cell module is to be read, as the schema tells. Throws a StatusError.
iso8211::BinaryFormatMap readSdtsCellFormat(const SdtsTransfer& transfer);

}  // namespace gridimport
