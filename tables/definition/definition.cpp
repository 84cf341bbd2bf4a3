#include "tables/definition/definition.h"

#include "platform/path.h"
#include "tables/syntax/file_names.h"

namespace tabrix {
namespace {

std::string defaultDataPath(const TypeClause& data, const std::string& tabPath) {
    const FileKind kind = data.type == TableDataType::Transient ? FileKind::Dat : DataFileKind(data.type);
    return NormalisePath(ChangeExtensionByKind(tabPath, kind));
}

}  // namespace

bool TypeClause::isShapeFile() const {
    const auto* dbase = std::get_if<DbfOptions>(&options);
    return dbase && dbase->shapeFile;
}

bool TypeClause::isForeign() const {
    return isShapeFile() || origin == DataOrigin::Wfs || type == TableDataType::Transient;
}

std::string dataPathOf(const TableDefinition& definition, const std::string& tabPath) {
    // The File clause of a web service names its settings, not its rows.
    if (definition.dataFile.empty() || definition.data.origin == DataOrigin::Wfs) {
        return defaultDataPath(definition.data, tabPath);
    }
    const std::string path = findNamedFile(definition.dataFile, definition.charset, tabPath);
    const bool namesShapes = definition.data.isShapeFile() && platform::hasExtension(path, ".shp");
    return namesShapes ? NormalisePath(ChangeExtensionByKind(path, FileKind::Dbf)) : path;
}

void setDataPath(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath) {
    // Where the disk ignores case, both spellings are one file.
    const std::string usual = defaultDataPath(definition.data, tabPath);
    const bool isDefault = dataPath == usual || platform::isSameFile(dataPath, usual);
    definition.dataFile = isDefault ? std::string() : nameOfFile(dataPath, definition.charset, tabPath);
}

}  // namespace tabrix
