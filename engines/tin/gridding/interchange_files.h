#pragma once

#include <string>

#include "engines/tin/gridding/surface.h"
#include "platform/file.h"
#include "platform/file_set.h"
#include "platform/progress.h"

namespace tin {

/// The triangles in the host's interchange format: one region each in the geometry file, and the centre of its circle
/// in the ".kvd" file beside it. Neither file takes its place before `commit`.
class InterchangeFiles {
public:
    struct OpenCodes {
        gridfile::LuErrorCode geometry;
        gridfile::LuErrorCode data;
    };

    /// Begins both files. Throws one of the codes when that file cannot be made.
    InterchangeFiles(const std::string& path, OpenCodes codes);

    /// Writes all triangles; false after a cancel.
    bool write(const Surface& surface, platform::Progress& progress);
    void finishInto(platform::FileSet& files);

private:
    void writeHeading(const Surface& surface);

    platform::NewFile geometry_;
    platform::NewFile data_;
};

}  // namespace tin
