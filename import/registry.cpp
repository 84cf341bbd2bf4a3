// The table of formats, the registry of readers and the walk through it.
#include <algorithm>
#include <array>
#include <bit>
#include <vector>

#include "import/luImp.h"
#include "import/readers/readers.h"

namespace gridimport {
namespace {

// Makes a separate plain function for each reader, since a function pointer cannot carry along
// which reader to run. Only the code is passed on; whether the file was recognised is lost, which
// is why ask goes around it.
template <ImportJob::Reader& Read>
LuErrorCode asImportReader(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                           ImportCallback callback, void* context) {
    return ImportJob::run(Read, {mode, info, inputPath, outputPath, callback, context}).code;
}

// `reader` is the function that callers see and register, `read` the inner one that ask runs
// directly.
struct ImportType {
    int id;
    ImportReader reader;
    ImportJob::Reader* read;
    const char* name;
};

template <ImportJob::Reader& Read>
constexpr ImportType typeRow(int id, const char* name) {
    return {id, asImportReader<Read>, Read, name};
}

// luGetImpTypes gives the ids in this order.
constexpr std::array importTypes{
    typeRow<readUsgsDem>(importType::usgsDem, "USGS DEM"),
    typeRow<readAsciiGrid>(importType::asciiGrid, "ASCII Import"),
    typeRow<readCrc500>(importType::crc500, "CRC 500-metre"),
    typeRow<readMonaText>(importType::monaText, "MONA"),
    typeRow<readDted>(importType::dted, "DTED"),
    typeRow<readGscText>(importType::gscText, "GSC text"),
    typeRow<readSwedishGrid>(importType::swedish, "Swedish"),
    typeRow<readKvgGrid>(importType::kvg, "Kestova KVG"),
    typeRow<readOsNtfDtm>(importType::ordnanceSurvey, "Ordnance Survey"),
    typeRow<readGeosoftGrid>(importType::geosoft, "GeoSoft"),
    typeRow<readSdtsArchive>(importType::sdts, "SDTS"),
};

}  // namespace

// Each of these names is the same function that typeRow puts in the table, so the pointers compare
// equal and ask can find a reader by its address.
constexpr ImportReader ImportAsciiGrid = asImportReader<readAsciiGrid>;
constexpr ImportReader ImportCrc500 = asImportReader<readCrc500>;
constexpr ImportReader ImportDted = asImportReader<readDted>;
constexpr ImportReader ImportGeosoftGrid = asImportReader<readGeosoftGrid>;
constexpr ImportReader ImportGscText = asImportReader<readGscText>;
constexpr ImportReader ImportKvgGrid = asImportReader<readKvgGrid>;
constexpr ImportReader ImportMonaText = asImportReader<readMonaText>;
constexpr ImportReader ImportOsNtfDtm = asImportReader<readOsNtfDtm>;
constexpr ImportReader ImportSdtsArchive = asImportReader<readSdtsArchive>;
constexpr ImportReader ImportSwedishGrid = asImportReader<readSwedishGrid>;
constexpr ImportReader ImportUsgsDem = asImportReader<readUsgsDem>;

namespace {

/// SDTS comes last because it takes any file that lies beside a transfer.
constexpr std::array standardReaders{ImportUsgsDem, ImportAsciiGrid, ImportCrc500,   ImportDted,     ImportGeosoftGrid,
                                     ImportGscText, ImportKvgGrid,   ImportMonaText, ImportOsNtfDtm, ImportSdtsArchive};

constexpr bool takesItsTurn(const ImportType& type) {
    // The Swedish reader is the exception: it has a type, but is not asked until someone adds it
    // with luAddImportFn. The others must stand in the list exactly once.
    return type.id == importType::swedish || std::ranges::count(standardReaders, type.reader) == 1;
}
static_assert(std::ranges::all_of(importTypes, takesItsTurn), "a type of importTypes lacks its reader here");

// The answer that stands until a reader has given one.
constexpr LuErrorCode noReader = withDetail(3, message::otherFormat);

std::vector<ImportReader>& registry() {
    // Built from the standard list at the first call; it then keeps whatever luAddImportFn appends
    // until the program ends.
    static std::vector<ImportReader> readers(standardReaders.begin(), standardReaders.end());
    return readers;
}

/// A reader from outside can tell only by its code whether it knew the file.
ReadResult ask(ImportReader reader, const ReaderCall& call) {
    // A reader from the table is run through ImportJob, which also tells whether it recognised the
    // file. For the rest, only the code is filled in.
    const auto* own = std::ranges::find(importTypes, reader, &ImportType::reader);
    if (own != importTypes.end()) return ImportJob::run(*own->read, call);
    return {reader(call.mode, call.info, call.inputPath, call.outputPath, call.callback, call.context)};
}

bool endsWalk(const ReadResult& result) {
    const std::uint32_t number = gridfile::messageNumber(result.code);
    // A recognised file ends the walk whatever became of it, so no later reader takes it up.
    // Without that, only success, a cancel, a failed conversion or a lack of output ends it.
    return result.recognised || number == 0 || number == message::cancelled || number == message::cannotConvert ||
           number == message::noOutput;
}

struct PlainCallbacks {
    platform::ProgressCallback progress;
    platform::ProgressTextCallback message;
};

std::uint32_t callPlainCallback(void* context, std::uintptr_t value, int kind) {
    const auto [progress, message] = *static_cast<const PlainCallbacks*>(context);
    switch (kind) {
        // A missing callback answers 1, which Reporter takes as leave to go on.
        case percentReport: return progress != nullptr ? progress(static_cast<int>(value)) : 1;
        case textReport: return message != nullptr ? message(std::bit_cast<const char*>(value)) : 1;
        default: return 0;
    }
}

}  // namespace

LuErrorCode luImport(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                     ImportCallback callback, void* context) {
    ReadResult result{noReader};
    try {
        // A copy, since a reader may register another.
        for (const ImportReader reader : std::vector(registry())) {
            // Each answer replaces the one before, so when none ends the walk the caller gets that
            // of the last reader.
            result = ask(reader, {mode, info, inputPath, outputPath, callback, context});
            if (endsWalk(result)) break;
        }
        return result.code;
    } catch (...) {
        // A reader from outside threw. The answer before it stands.
        return result.code;
    }
}

LuErrorCode luImportVarA(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                         platform::ProgressCallback progress, platform::ProgressTextCallback message) {
    // Lives on the stack until luImport returns, so the context pointer must not be used after
    // that.
    PlainCallbacks callbacks{progress, message};
    return luImport(mode, info, inputPath, outputPath, callPlainCallback, &callbacks);
}

int luGetImpTypeCnt() {
    return importTypes.size();
}

int luGetImpTypes(int* ids) {
    // The array must have room for luGetImpTypeCnt() ids; with null nothing is written.
    if (ids != nullptr) std::ranges::transform(importTypes, ids, &ImportType::id);
    return 0;
}

const char* luGetImpTypeName(int id) {
    const auto* type = std::ranges::find(importTypes, id, &ImportType::id);
    return type != importTypes.end() ? type->name : nullptr;
}

std::uint16_t GetImpFns(const ImportReader** readers) {
    // Points at the fixed list itself and not at the registry, so added readers do not show up in
    // it. The caller must not free it.
    if (readers != nullptr) *readers = standardReaders.data();
    return standardReaders.size();
}

int luAddImportFn(ImportReader reader) {
    return gridfile::guardedOr(1, [&] {
        std::vector<ImportReader>& readers = registry();
        // Null and a reader that is already present are passed over, yet the answer is 1 as well.
        // A new one is asked after all the others.
        if (reader != nullptr && std::ranges::find(readers, reader) == readers.end()) readers.push_back(reader);
        return 1;
    });
}

}  // namespace gridimport
