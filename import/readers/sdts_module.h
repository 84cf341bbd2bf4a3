// Values out of the small, descriptive modules of a transfer in the Spatial Data Transfer Standard (FIPS 173).
// Names, tags and labels are compared exactly. What a lookup returns serves as long as its module lives.
#pragma once

#include <exception>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "import/readers/iso8211.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

class sio_Exception : public std::exception {
public:
    enum Code { NotFound = 0, CannotOpen = 1, UnknownFormat = 4 };

    sio_Exception(Code code, std::string message) : code_(code), message_(std::move(message)) {}

    Code code() const { return code_; }
    const char* what() const noexcept override { return message_.c_str(); }

private:
    Code code_;
    std::string message_;
};

/// All fields of one module, read once. Throws sio_Exception; in a damaged module nothing is found.
class SdtsModule {
public:
    explicit SdtsModule(std::string path);

    const std::string& path() const { return path_; }
    const std::vector<iso8211::Field>& fields() const { return fields_; }

private:
    std::string path_;
    std::optional<iso8211::RecordReader> reader_;  ///< Owns the definitions of the fields.
    std::vector<iso8211::Field> fields_;
};

/// The first subfield with that label in the first field of that name. Throws sio_Exception.
iso8211::Subfield GetModuleSubfield(const SdtsModule& module, const std::string& fieldName, const std::string& label);

/// Every subfield with that label in every field of that name. Throws sio_Exception when there is none.
std::vector<iso8211::Subfield> CollectModuleSubfields(const SdtsModule& module, const std::string& fieldName,
                                                      std::string_view label);

/// Every field with that tag. Throws sio_Exception when there is none.
std::vector<const iso8211::Field*> CollectModuleFields(const SdtsModule& module, const std::string& tag);

/// The first subfield with that label; else one without a type, of which no read succeeds.
iso8211::Subfield FindFieldSubfield(const iso8211::Field& field, std::string_view label);

}  // namespace gridimport
