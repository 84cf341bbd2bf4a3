/*
 * Offers the importer's functions at global scope, each passing its arguments on unchanged and
 * returning the result as it is.
 */
#include <cstdint>

#include "import/luImp.h"

using gridimport::IMPORTINFO;
using gridimport::ImportReader;
using gridimport::LuErrorCode;

LU_EXPORT LuErrorCode luImport(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                               gridimport::ImportCallback callback, void* context) {
    // The namespace has to be spelled out here and in the functions below: these share their names
    // with the ones they call, and an unqualified call could find the wrapper itself.
    return gridimport::luImport(mode, info, inputPath, outputPath, callback, context);
}

LU_EXPORT LuErrorCode luImportVarA(std::uint16_t mode, IMPORTINFO* info, const char* inputPath, const char* outputPath,
                                   platform::ProgressCallback progress, platform::ProgressTextCallback message) {
    return gridimport::luImportVarA(mode, info, inputPath, outputPath, progress, message);
}
LU_ALIAS(luImportVarAStdCall, luImportVarA);

LU_EXPORT int luGetImpTypeCnt() {
    return gridimport::luGetImpTypeCnt();
}

LU_EXPORT int luGetImpTypes(int* ids) {
    return gridimport::luGetImpTypes(ids);
}

LU_EXPORT const char* luGetImpTypeName(int id) {
    return gridimport::luGetImpTypeName(id);
}

LU_EXPORT std::uint16_t GetImpFns(const ImportReader** readers) {
    // The list of readers comes back through the pointer, and the return value is passed on as it
    // is.
    return gridimport::GetImpFns(readers);
}

LU_EXPORT int luAddImportFn(ImportReader reader) {
    return gridimport::luAddImportFn(reader);
}

LU_EXPORT int GetName(const char* inputPath, const char* outputPath, const char* const* endings,
                      std::uint16_t endingCount, const char** result, std::uint32_t gridKind) {
    // The name comes back through `result`; the int is the return value of the inner function.
    return gridimport::GetName(inputPath, outputPath, endings, endingCount, result, gridKind);
}
