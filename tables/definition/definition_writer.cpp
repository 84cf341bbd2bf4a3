/*
 * Composes the text of a .TAB file from a `TableDefinition` and puts it in place. The versions are
 * raised first, because the resulting version chooses between the legacy and the statement form. A
 * remote table takes a shorter path, on which its type clause writer supplies all that follows the
 * description. The text is built with plain "\n" and gets the line ends of its character set at
 * the very end. It then goes into a new file, which is committed together with the files that come
 * or go with it.
 */
#include "platform/file_set.h"
#include "platform/patience.h"
#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/definition/field_types.h"
#include "tables/definition/metadata_block.h"
#include "tables/definition/remote_clause.h"
#include "tables/definition/type_clause.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

using platform::formatted;

// A version line is left out when the reader would fill in the same number. Versions 450, 300, 300
// need only the readentire line besides the first. Versions 450, 300, 450 need both, as edit is
// compared with readentire and not with the version itself.
std::string headerText(const TableVersions& versions, CharsetId charset) {
    std::string text = formatted("!table\n!version %d\n", versions.version);
    if (versions.version >= statementVersion) text.append("!charset ").append(GetCharsetName(charset)) += '\n';
    if (versions.readEntire != versions.version) text += formatted("!readentire_version %d\n", versions.readEntire);
    if (versions.edit != versions.readEntire) text += formatted("!edit_version %d\n", versions.edit);
    return text;
}

// A type without a text throws, so no definition is written with a field missing. "Autokey" takes
// the place of "ReadOnly" and needs the field to be read-only: a unique key may give "    Id
// Integer Index 1 Unique Autokey".
std::string fieldText(const FieldRecord& field) {
    const std::optional<std::string> type = FieldTypeText(field);
    require(type.has_value(), error::definitionNotWritten, field.name);

    std::string text = "    " + field.name + ' ' + *type;
    if (field.link) text += formatted(" Index %d%s", field.link->number, field.link->unique ? " Unique" : "");
    if (field.readOnly) text += field.autokey ? " Autokey" : " ReadOnly";
    return text;
}

/// Such a text is read without its quotes, so one that has any of its own in front, or blanks around it, needs them.
std::string legacyValue(const std::string& text) {
    return text.starts_with('"') || TrimBlanks(text) != text ? QuoteText(text) : text;
}

// `typeLine` must bring its own line end, since the number of fields follows it directly. The
// fields have no semicolon here, and the file layout is not written.
std::string legacyBody(const TableDefinition& definition, const std::string& typeLine) {
    std::string text;
    if (!definition.description.empty()) text += "DESCRIPTION: " + legacyValue(definition.description) + '\n';
    if (!definition.dataFile.empty()) text += "FILE: " + legacyValue(definition.dataFile) + '\n';
    text += typeLine + formatted("FIELDS: %zu\n", definition.fields.size());
    for (const FieldRecord& field : definition.fields) text += fieldText(field) + '\n';
    return text;
}

// Shared by local and remote tables, whose texts part after the description.
std::string statementStart(const TableDefinition& definition) {
    std::string text = "\nDefinition Table\n";
    if (!definition.description.empty()) text += "  Description " + QuoteText(definition.description) + '\n';
    return text;
}

// As in the legacy form, `typeLine` must end its own line. Texts are always quoted here, and each
// field ends with " ;".
std::string statementBody(const TableDefinition& definition, const std::string& typeLine) {
    std::string text = statementStart(definition);
    if (!definition.dataFile.empty()) text += "  File " + QuoteText(definition.dataFile) + '\n';
    text += typeLine + formatted("  Fields %zu\n", definition.fields.size());
    for (const FieldRecord& field : definition.fields) text += fieldText(field) + " ;\n";
    return text + fileLayoutText(definition.fileLayout);
}

/// Programs up to version 300 would drop the metadata when they save, so "ReadOnly" keeps them off. In front of
/// metadata that is not writable it would lock the table for everyone.
std::string metadataText(const TableDefinition& definition, int version) {
    // A foreign table gets a block even when it has no metadata.
    const bool hasBlock = !definition.metadata.empty() || definition.data.isForeign();
    // Above `statementVersion`, or without a block, only the definition's own `readOnly` brings
    // the word.
    const bool guardsBlock = hasBlock && version <= statementVersion && !definition.metadata.isReadOnly();
    std::string text = definition.readOnly || guardsBlock ? "ReadOnly\n" : "";
    return hasBlock ? text + WriteMetadataBlock(definition.metadata) : text;
}

// Expects bare "\n". Text that already had "\r\n" would get "\r\r\n" from a second pass, so each
// path converts once, when the text is complete.
std::string withLineEnds(std::string_view text, std::string_view lineEnd) {
    std::string result;
    for (const char& c : text) result += c == '\n' ? lineEnd : std::string_view(&c, 1);
    return result;
}

}  // namespace

std::string definitionText(const TableDefinition& definition) {
    // The raised versions go into the text only; the caller's definition keeps its own.
    const TableVersions versions =
        TableFeatureVersion(definition.versions, definition.fields, definition.data.origin == DataOrigin::Wfs);
    // Returns before `metadataText`, so the metadata is handed to the clause writer instead, and
    // no "ReadOnly" line is added here.
    if (const auto* remote = std::get_if<RemoteOptions>(&definition.data.options)) {
        const std::string body = statementStart(definition) + WriteOdbcTypeClause(*remote, definition.metadata);
        return withLineEnds(headerText(versions, definition.charset) + body, GetCharsetLineEnd(definition.charset));
    }
    const std::string typeLine = typeClauseText(definition.data, versions.version);
    std::string text = headerText(versions, definition.charset);
    text +=
        versions.version < statementVersion ? legacyBody(definition, typeLine) : statementBody(definition, typeLine);
    text += metadataText(definition, versions.version);
    return withLineEnds(text, GetCharsetLineEnd(definition.charset));
}

// A name with a line break is refused before the file is created.
platform::NewFile newDefinitionFile(const TableDefinition& definition, const std::string& tabPath,
                                    platform::Naming naming) {
    // No clause can hold a line end.
    require(definition.dataFile.find_first_of("\r\n") == std::string::npos, error::definitionNotWritten, tabPath);
    platform::NewFile file = platform::patiently([&] { return platform::NewFile(tabPath, naming); });
    file.write(definitionText(definition));
    return file;
}

void WriteTableDefinition(const TableDefinition& definition, const std::string& tabPath,
                          std::span<const std::string> outdated, std::optional<platform::NewFile> companion) {
    try {
        // Everything joins one set before the single commit. A removal left until after it would
        // no longer be undone with the rest if it failed.
        platform::FileSet changes;
        if (companion) changes.add(std::move(*companion));
        changes.add(newDefinitionFile(definition, tabPath, platform::Naming::Resolved));
        for (const std::string& path : outdated) changes.remove(path);
        changes.commit();
    } catch (const platform::FileError& failure) {
        // Only a read-only file keeps its own error; other file errors become the general one,
        // with the cause attached.
        const bool isReadOnly = errorIdOf(failure) == error::fileReadOnly;
        throw TableError(isReadOnly ? error::fileReadOnly : error::definitionNotWritten, tabPath,
                         FileCause::of(failure));
    }
}

}  // namespace tabrix
