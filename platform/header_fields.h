// Headers of files whose fields stand at fixed offsets. A format lists its fields once, for reading and writing:
//
//     void forEachField(auto& header, auto field) {
//         field(9, header.xmin);              // a number
//         field(53, 256, header.sourceTable); // a text and its room
//     }
//     forEachField(header, platform::readFields(image));
#pragma once

#include <algorithm>
#include <cstddef>
#include <string>

#include "platform/bytes.h"

namespace platform {

class FieldReader {
public:
    explicit FieldReader(const char* image) : image_(image) {}

    template <class Number>
    void operator()(std::size_t offset, Number& field) const {
        field = get<Number>(image_ + offset);
    }
    void operator()(std::size_t offset, std::size_t size, std::string& field) const {
        const char* start = image_ + offset;
        field.assign(start, std::find(start, start + size, '\0'));
    }

private:
    const char* image_;
};

class FieldWriter {
public:
    FieldWriter(char* image, std::size_t ending) : image_(image), ending_(ending) {}

    template <class Number>
    void operator()(std::size_t offset, Number field) const {
        put<Number>(image_ + offset, field);
    }
    void operator()(std::size_t offset, std::size_t size, const std::string& field) const {
        field.copy(image_ + offset, size - ending_);
    }

private:
    char* image_;
    std::size_t ending_;
};

/// Takes each field from the image of a header. A text ends at its first zero, or with its room.
inline FieldReader readFields(const char* image) {
    return FieldReader(image);
}

/// Puts each field into an image that is zero so far. A text is cut to its room without the last `ending` bytes.
inline FieldWriter writeFields(char* image, std::size_t ending = 0) {
    return {image, ending};
}

}  // namespace platform
