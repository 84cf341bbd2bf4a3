#include "tables/definition/left_files.h"

#include "platform/agreed_loss.h"
#include "platform/bytes.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/errors/errors.h"
#include "tables/files/strangers.h"
#include "tables/records/native_data_file.h"

namespace tabrix {
namespace {

bool holdsRows(const std::string& path) {
    const ErrorMark mark;
    FileId file = RegisterFile(path);
    const bool opened = file && NativeDataFile::open(file, AccessMode::Read);
    mark.dropErrors();
    return opened;
}

/// An .AID is nothing but the keys of rows, which are seldom as high as the numbers that letters make.
bool holdsKeys(std::string_view bytes) {
    constexpr std::uint32_t lowestOfText = 0x20000000;
    for (; bytes.size() >= sizeof lowestOfText; bytes.remove_prefix(sizeof lowestOfText)) {
        if (platform::get32(bytes.data()) >= lowestOfText) return false;
    }
    return bytes.empty();
}

/// Whether the file is one of those that the table at `tabPath` names or finds.
bool belongsTo(const std::string& tabPath, const std::string& file) {
    const ErrorMark mark;
    try {
        const TableDefinition definition = ReadDefinition(tabPath);
        const auto isCompanion = [&](FileKind kind) { return platform::hasExtension(file, FileKindExtension(kind)); };
        return isCompanion(FileKind::Map) || isCompanion(FileKind::Id) || isCompanion(FileKind::Ind) ||
               isCompanion(FileKind::Aid) || dataPathOf(definition, tabPath) == file;
    } catch (const TableError&) {
        mark.dropErrors();
        return false;
    }
}

}  // namespace

bool isLeftByTable(const std::string& path) {
    constexpr std::size_t looked = 64;
    std::string bytes(looked, '\0');
    bytes.resize(platform::File(path, platform::OpenMode::Read).readSomeAt(0, bytes.data(), bytes.size()));
    if (bytes.empty()) return true;
    const auto is = [&path](FileKind kind) { return platform::hasExtension(path, FileKindExtension(kind)); };
    if (is(FileKind::Tab)) return platform::startsWithNoCase(bytes, "!table");
    if (is(FileKind::Dat)) return holdsRows(path);
    if (is(FileKind::Map)) return bytes.starts_with("TBXLMAP");
    if (is(FileKind::Id)) return bytes.starts_with("TBXLIDX");
    if (is(FileKind::Aid)) return holdsKeys(bytes);
    constexpr std::uint32_t indexMark = 24242424;  // or 0 while the index is being changed
    return is(FileKind::Ind) && bytes.size() == looked &&
           (platform::get32(bytes.data()) == indexMark || platform::get32(bytes.data()) == 0);
}

void requireNoStranger(const std::string& file, const std::string& tabPath) {
    if (!platform::fileExists(file)) return;
    require(isLeftByTable(file) || platform::isAgreedLoss(file) || belongsTo(tabPath, file), error::fileExists, file);
}

}  // namespace tabrix
