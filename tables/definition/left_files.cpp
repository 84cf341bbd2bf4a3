#include "tables/definition/left_files.h"

#include "platform/agreed_loss.h"
#include "platform/file_start.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/errors/cleanup.h"
#include "tables/records/native_data_file.h"
#include "tables/strangers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

std::string beginningOf(const std::string& path) {
    try {
        return platform::startOfFile(path, telltaleSize);
    } catch (const platform::FileError& failure) {
        throw TableError(failure);
    }
}

bool holdsRows(const std::string& path) {
    return attempt([&] {
        FileId file = RegisterFile(path);
        NativeDataFile::open(file, AccessMode::Read);
    });
}

/// Whether the table at `tabPath` has its rows in the file, or the keys of those in a database: any numbers.
bool belongsTo(const std::string& tabPath, const std::string& file) {
    try {
        const TableDefinition definition = ReadDefinition(tabPath);
        const bool isKeyMap = platform::hasExtension(file, FileKindExtension(FileKind::Aid)) &&
                              definition.data.type != TableDataType::Native;
        return isKeyMap || platform::isSameFile(dataPathOf(definition, tabPath), file);
    } catch (const TableError&) {
        return false;
    }
}

}  // namespace

bool isLeftByTable(const std::string& path) {
    const std::string bytes = beginningOf(path);
    if (bytes.empty()) return true;
    const auto is = [&path](FileKind kind) { return platform::hasExtension(path, FileKindExtension(kind)); };
    if (is(FileKind::Tab)) return platform::startsWithNoCase(bytes, "!table");
    return is(FileKind::Dat) ? holdsRows(path) : beginsAsCompanion(path, bytes);
}

void requireNoStranger(const std::string& file, const std::string& tabPath) {
    if (!platform::fileExists(file)) return;
    require(isLeftByTable(file) || platform::isAgreedLoss(file) || belongsTo(tabPath, file), error::fileExists, file);
}

}  // namespace tabrix
