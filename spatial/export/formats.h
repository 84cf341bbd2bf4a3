// The writers of the formats that fit one file. Each returns false after a cancel; the caller commits.
#pragma once

#include "spatial/export/export_file.h"

namespace spatial {

[[nodiscard]] bool writeXyz(ExportFile& out);
[[nodiscard]] bool writeTextGrid(ExportFile& out);
[[nodiscard]] bool writeDxfPoints(ExportFile& out);
[[nodiscard]] bool writeDxfMeshes(ExportFile& out);
[[nodiscard]] bool writeDxfFaces(ExportFile& out);
[[nodiscard]] bool writeVrml(ExportFile& out);
[[nodiscard]] bool writeBitmap(ExportFile& out);
[[nodiscard]] bool writeTiff(ExportFile& out);
[[nodiscard]] bool writeUsgsDem(ExportFile& out);

}  // namespace spatial
