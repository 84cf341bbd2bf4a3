// The readers, one for each format: as functions over a job, and as the ImportReaders that the registry holds.
#pragma once

#include "import/luImp.h"
#include "import/reader.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

ImportJob::Reader readAsciiGrid, readCrc500, readDted, readGeosoftGrid, readGscText, readKvgGrid, readMonaText,
    readOsNtfDtm, readSdtsArchive, readSwedishGrid, readUsgsDem;

extern const ImportReader ImportAsciiGrid, ImportCrc500, ImportDted, ImportGeosoftGrid, ImportGscText, ImportKvgGrid,
    ImportMonaText, ImportOsNtfDtm, ImportSdtsArchive, ImportUsgsDem;

/// The reader of Swedish grids, which is not registered unless a caller does so with luAddImportFn.
extern const ImportReader ImportSwedishGrid;

}  // namespace gridimport
