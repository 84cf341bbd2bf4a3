/*
 * Loads a descriptive module whole and looks up its subfields by field name, tag and label. The
 * constructor gathers the fields of all records in one list, in file order, which the lookups then
 * search from the front. The reader is kept beside that list because the fields refer to
 * definitions it owns. A file that can't be opened and an entry that isn't there end in
 * sio_Exception, while damage shows only as missing entries.
 */
#include "import/readers/sdts_module.h"

#include <algorithm>
#include <iterator>

namespace gridimport {
namespace {

using iso8211::Field;
using iso8211::Subfield;
using iso8211::SubfieldCursor;

/// A thousand times what such modules hold. In memory they take far more room than in their files.
constexpr std::uint64_t largestModule = 4 << 20;

sio_Exception fieldNotFound(const SdtsModule& module, const std::string& fieldName) {
    return {sio_Exception::NotFound, "Field " + fieldName + " is not found in the file " + module.path()};
}

/// Those with that label. A field that is cut short has none, lest a part be taken for the whole.
std::vector<Subfield> subfieldsOf(const Field& field, std::string_view label) {
    try {
        std::vector<Subfield> found;
        SubfieldCursor cursor(field);
        for (Subfield subfield; cursor.next(subfield);) {
            if (subfield.label == label) found.push_back(subfield);
        }
        return found;
    } catch (const iso8211::Damaged&) {
        return {};
    }
}

}  // namespace

SdtsModule::SdtsModule(std::string path) : path_(std::move(path)) {
    try {
        // A larger file leaves the field list empty, so lookups report their entries as not found.
        // The limit is 4194304 bytes, and a file of just that size is still read.
        if (reader_.emplace(path_).fileSize() > largestModule) return;
        for (std::vector<Field> record; reader_->next(record);) std::ranges::move(record, std::back_inserter(fields_));
    } catch (const platform::FileError&) {
        throw sio_Exception(sio_Exception::CannotOpen, "Couldn't open file " + path_);
    } catch (const iso8211::Damaged&) {
        // Drops the fields of the records before the damage too: lookups then fail instead of
        // answering from half a module.
        fields_.clear();
    }
}

Subfield GetModuleSubfield(const SdtsModule& module, const std::string& fieldName, const std::string& label) {
    // Only the first field of that name is searched, so a label that occurs just in a later one
    // counts as not found.
    const auto field =
        std::ranges::find_if(module.fields(), [&](const Field& each) { return each.definition->name == fieldName; });
    if (field == module.fields().end()) throw fieldNotFound(module, fieldName);
    const Subfield subfield = FindFieldSubfield(*field, label);
    if (subfield.type == iso8211::Type::None) {
        throw sio_Exception(sio_Exception::NotFound, "Field " + fieldName + " does not contain a subfield " + label);
    }
    return subfield;
}

std::vector<Subfield> CollectModuleSubfields(const SdtsModule& module, const std::string& fieldName,
                                             std::string_view label) {
    std::vector<Subfield> found;
    for (const Field& field : module.fields()) {
        if (field.definition->name == fieldName)
            std::ranges::copy(subfieldsOf(field, label), std::back_inserter(found));
    }
    // Reached both when no field has that name and when those that have it lack the label.
    if (found.empty()) throw fieldNotFound(module, fieldName);
    return found;
}

std::vector<const Field*> CollectModuleFields(const SdtsModule& module, const std::string& tag) {
    std::vector<const Field*> found;
    for (const Field& field : module.fields()) {
        if (field.definition->tag == tag) found.push_back(&field);
    }
    if (found.empty()) {
        throw sio_Exception(sio_Exception::NotFound, "No subfields " + tag + " are found in the file " + module.path());
    }
    return found;
}

Subfield FindFieldSubfield(const Field& field, std::string_view label) {
    const std::vector<Subfield> found = subfieldsOf(field, label);
    return found.empty() ? Subfield{} : found.front();
}

}  // namespace gridimport
