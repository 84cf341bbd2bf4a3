#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "import/input_stream.h"
#include "import/readers/iso8211_field.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {
namespace iso8211 {

/// Reads the data records of an ISO/IEC 8211 file in order. Every length and position is checked against its record
/// and the file. Throws Damaged, or platform::FileError.
///
///     RecordReader module(path, {{"ELEVATION", Type::BI16}});
///     for (std::vector<Field> record; module.next(record);) ...
class RecordReader {
public:
    /// Opens the file and reads its data descriptive record.
    explicit RecordReader(std::string_view path, const BinaryFormatMap& binaryTypes = {});

    std::uint64_t fileSize() const { return input_.size(); }

    /// The declared fields of the next record, which serve as long as the reader lives. False behind the last.
    bool next(std::vector<Field>& fields);

private:
    struct DirectoryEntry {
        std::string tag;
        std::size_t length;
        std::size_t position;
    };

    /// Reads leader and directory; returns the leader.
    std::string readDirectory();
    std::string_view takeExactly(std::size_t count);

    InputStream input_;
    std::map<std::string, FieldDefinition, std::less<>> definitions_;
    std::vector<DirectoryEntry> directory_;
    std::size_t fieldAreaSize_ = 0;
    bool directoryRepeats_ = false;  ///< The records that follow consist of their field areas alone.
};

}  // namespace iso8211
}  // namespace gridimport
