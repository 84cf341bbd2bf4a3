#include "tables/definition/definition.h"

#include "platform/file_stamp.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/syntax/file_names.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

std::string defaultDataPath(const TypeClause& data, const std::string& tabPath) {
    const FileKind kind = data.type == TableDataType::Transient ? FileKind::Dat : DataFileKind(data.type);
    return NormalisePath(ChangeExtensionByKind(tabPath, kind));
}

/// Whether the table that is called like a data file is one for a file of that kind.
bool hasTableOfItsName(const std::string& dataPath) {
    const std::string tabPath = NormalisePath(platform::replaceExtension(dataPath, ".TAB"));
    try {
        return platform::hasExtension(namedDataPath(ReadDefinition(tabPath), tabPath),
                                      platform::splitPath(dataPath).extension);
    } catch (const TableError&) {
        return false;  // none, a raster, a view or something damaged
    }
}

/// Whether a table has the time of this data, and so was last opened with it.
bool knowsData(const std::string& tabPath, const std::string& dataPath) {
    return platform::FileStamp::of(tabPath).changed == platform::FileStamp::of(dataPath).changed;
}

}  // namespace

bool TypeClause::isShapeFile() const {
    const auto* dbase = std::get_if<DbfOptions>(&options);
    return dbase && dbase->shapeFile;
}

bool TypeClause::isForeign() const {
    return isShapeFile() || origin == DataOrigin::Wfs || type == TableDataType::Transient;
}

std::string namedDataPath(const TableDefinition& definition, const std::string& tabPath) {
    // The File clause of a web service names its settings, not its rows.
    if (definition.dataFile.empty() || definition.data.origin == DataOrigin::Wfs) {
        return defaultDataPath(definition.data, tabPath);
    }
    const std::string path = findNamedFile(definition.dataFile, definition.charset, tabPath);
    const bool namesShapes = definition.data.isShapeFile() && platform::hasExtension(path, ".shp");
    return namesShapes ? NormalisePath(ChangeExtensionByKind(path, FileKind::Dbf)) : path;
}

std::string dataPathOf(const TableDefinition& definition, const std::string& tabPath) {
    std::string named = namedDataPath(definition, tabPath);
    if (definition.dataFile.empty()) return named;  // which is called like the table
    std::string namesake = NormalisePath(platform::replaceExtension(tabPath, platform::splitPath(named).extension));
    if (namesake == named || namesake == tabPath || !isRegularFile(namesake)) return named;
    const bool isElsewhere = platform::folderOf(named) != platform::folderOf(namesake);
    if (isElsewhere || definition.fileLayout.hasChosenFile) return named;  // even while its disk is away
    if (!platform::fileExists(named)) return namesake;
    const bool wasOpenedWithNamesake = knowsData(tabPath, namesake) && !knowsData(tabPath, named);
    return hasTableOfItsName(named) || wasOpenedWithNamesake ? namesake : named;
}

std::optional<TableDefinition> definitionOfRowsIn(const std::string& dataPath, const std::string& tabPath) {
    try {
        TableDefinition definition = ReadDefinition(tabPath);
        // Most of a folder's tables neither name the file nor are called like it. That takes no look into the folder.
        const bool mayLead =
            platform::equalsNoCase(platform::splitPath(tabPath).stem, platform::splitPath(dataPath).stem) ||
            platform::isSameFile(namedDataPath(definition, tabPath), dataPath);
        if (mayLead && platform::isSameFile(dataPathOf(definition, tabPath), dataPath)) return definition;
    } catch (const TableError&) {
        // A raster, a view or something damaged
    }
    return std::nullopt;
}

void setDataPath(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath) {
    // Where the disk ignores case, both spellings are one file.
    const std::string usual = defaultDataPath(definition.data, tabPath);
    const bool isDefault = dataPath == usual || platform::isSameFile(dataPath, usual);
    definition.dataFile = isDefault ? std::string() : nameOfFile(dataPath, definition.charset, tabPath);
    definition.fileLayout.hasChosenFile =
        !isDefault && !platform::equalsNoCase(platform::splitPath(dataPath).stem, platform::splitPath(tabPath).stem);
}

}  // namespace tabrix
