#include "desk/data/table_failures.h"

#include "platform/path.h"

namespace desk {
namespace {

namespace error = tabrix::error;
using platform::FileFailure;

bool isAboutWriting(int id) {
    return id == error::dataNotCreated || id == error::rowNotWritten || id == error::definitionNotWritten ||
           id == error::indexNotCreated || id == error::indexNotAdded || id == error::objectNotInserted ||
           id == error::notRenamed || id == error::notDeleted || id == error::fileNotCopied;
}

/// Whether a file that was refused may not even be read.
bool isUnreadable(const std::string& path) {
    try {
        const platform::File opened(path, platform::OpenMode::Read);
        return false;
    } catch (const platform::FileError& failure) {
        return failure.cause() == FileFailure::Denied;
    }
}

/// Whether it failed for a file that may be read, but neither written nor made.
bool isWriteProtected(const tabrix::TableError& failure) {
    const int id = failure.id();
    const bool isWritten = isAboutWriting(id) || id == error::fileReadOnly || id == error::tableReadOnly;
    return isWritten && failure.fileFailure() == FileFailure::Denied && !isUnreadable(failure.cause()->path);
}

std::string reasonOfFile(const tabrix::TableError& failure) {
    const std::string& file = failure.subject();
    const std::string name = inQuotes(platform::fileNameOf(file));
    if (failure.fileFailure() == FileFailure::Other)
        return "Its file " + name + " cannot be read. The disk or the connection to it may be faulty.";
    const bool isMissing = file.starts_with('/') && !platform::fileExists(platform::resolvePath(file));
    return isMissing ? "Its file " + name + " is missing."
                     : "Its file " + name + ", or one that goes with it, is missing or damaged.";
}

}  // namespace

HostError refusal(const std::string& path, std::string_view done, const tabrix::TableError& failure) {
    // A file of another program opens through a .tab, which has to be made beside it.
    const bool helpsToCopy = done == "opened" && isWriteProtected(failure);
    return HostError(inQuotes(platform::fileNameOf(path)) + " cannot be " + std::string(done) + ". " +
                     reasonOf(failure) + (helpsToCopy ? " Copy it into a folder of your own." : ""));
}

std::string reasonOf(const tabrix::TableError& failure) {
    const std::optional<FileFailure> cause = failure.fileFailure();
    if (cause == FileFailure::DiskFull) return "The disk is full.";
    if (cause == FileFailure::InUse) return "Another program is using it. Try again when that is done.";
    if (cause == FileFailure::Denied && isUnreadable(failure.cause()->path))
        return "Its file " + inQuotes(platform::fileNameOf(failure.cause()->path)) + " may not be read.";
    // Without a file's failure it is the columns that can't be had.
    if (failure.id() == error::dataNotCreated && !cause)
        return "Its rows are too long: together its columns may be 4000 characters wide.";
    if (isWriteProtected(failure)) return "It, or its folder, is write-protected.";
    if (isAboutWriting(failure.id())) return "Its files cannot be written. See that the folder exists and has room.";
    switch (failure.id()) {
        case error::fileNotFound:
        case error::fileNotOpened:
        case error::dataFileUnusable:
        case error::worksheetNotOpened:
        case error::indexFileNotOpened: return reasonOfFile(failure);
        case error::rowUnreadable: return "Its rows are damaged or cut short.";
        case error::dataAccessFailed:
        case error::unknownColumnType:
        case error::dataNotDescribed: return "It is damaged, or its columns are not those that Lumatra can read.";
        case error::notAWorkbook:
            return "It is damaged, or a workbook of Excel 5 or later, which Lumatra doesn't read. Save the sheet as "
                   "CSV.";
        case error::notALotusSheet: return "It is damaged, or no Lotus worksheet of the kinds WKS, WK1 or WK3.";
        case error::worksheetProtected: return "It is protected by a password.";
        case error::emptyRange: return "It has no cells.";
        case error::rangeTooWide: return "It has no cells, or more than 250 columns.";
        case error::emptyText: return "It is empty.";
        case error::noPlainText: return "It is no plain text. Save it as CSV in UTF-8.";
        case error::noTables: return "It has no tables.";
        case error::databaseFailure: return failure.subject();
        case error::indexDamaged: return "Its index is damaged. Delete its .IND file to have the index built anew.";
        case error::alreadyOpen:
        case error::fileInUse:
        case error::fileClaimed:
        case error::fileModeConflict: return "One of its files is in use by another table.";
        case error::fileReadOnly:
        case error::tableReadOnly: return "It is in use, or it or its folder is write-protected.";
        case error::changedMeanwhile:
            return "It has been changed by a tool or another program since it was read. Save a copy under another "
                   "name, "
                   "or close it and open it again.";
        case error::fileExists:
            return inQuotes(platform::fileNameOf(failure.subject())) +
                   " stands in its place and belongs to something else. Move that file, or choose another name.";
        case error::tooManyFiles: return "Too many files are open. Close some tables first.";
        case error::outOfMemory: return "There is not enough memory.";
        case error::emptyFileName:
        case error::fileNameTooLong: return "Its name is empty or too long.";
        case error::newerVersion: return "It was written in a newer format than Lumatra reads.";
        case error::unknownDataType:
        case error::viewTable:
        case error::compressedPoints:
        case error::queryTable:
        case error::rasterTable: return "It is of a kind that Lumatra doesn't read.";
        case error::unknownCharset: return "Its character set is unknown.";
        case error::tooManyFields: return "It has more than 250 columns.";
        case error::reservedColumnName: return "One of its columns has a name that is not allowed.";
        case error::dataNewerThanDefinition:
            return "It has changed since the .tab file beside it was made. Delete that .tab file to read it afresh.";
        case error::badHeader:
        case error::notATable:
        case error::definitionOutsideTable:
        case error::noFields:
        case error::unclosedString:
        case error::statementNotAllowed:
        case error::syntax:
        case error::keywordExpected:
        case error::noTypeName:
        case error::numberOutOfRange:
        case error::expressionTooLong:
        case error::defineWithoutName:
        case error::notANumber:
        case error::notConvertible:
        case error::badName: return "Its .tab file is damaged, or describes no table.";
        default:
            return "Its name, columns or contents are not what a table can have (error " +
                   std::to_string(failure.id()) + ").";
    }
}

}  // namespace desk
