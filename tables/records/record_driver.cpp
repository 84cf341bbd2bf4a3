/*
 * Maps a table's fields to the columns of a record file and moves values between the two. Opening
 * reads the header once, closes the file and works out where each column lies; each access opens
 * the file anew and requires the same columns. Reads decode straight from the file's buffer, while
 * inserts and updates build a whole record in record_ before handing it over. What differs between
 * formats comes from descriptorsFor and attach.
 */
#include "tables/records/record_driver.h"

namespace tabrix {
namespace {

constexpr std::size_t maxFields = 250;
constexpr int hostOnlyWidth = 25;
constexpr int floatDecimals = 9;
/// A memo column of this width holds a block number in binary, 0 for none; a wider one holds digits or blanks.
constexpr std::uint32_t binaryMemoWidth = 4;

/// A numeric column says itself how many decimals it has; a number in a character column keeps those of its field.
int decimalsOf(const NativeFieldDesc& descriptor, const FieldRecord& field) {
    // The descriptor's own decimals say nothing for binary numbers in character columns.
    if (descriptor.type != 'C') return descriptor.decimals;
    return field.type == FieldType::Float ? floatDecimals : field.decimals;
}

}  // namespace

// Changes the fields it is given: a HostOnly field becomes Char of width 25. On creation the
// caller's list is changed in this way.
std::vector<NativeFieldDesc> RecordDriver::plannedDescriptors(FieldList& fields) const {
    require(fields.size() <= maxFields, error::tooManyFields, std::to_string(maxFields));
    for (FieldRecord& field : fields) {
        if (field.type != FieldType::HostOnly) continue;
        field.type = FieldType::Char;
        field.width = hostOnlyWidth;
    }
    return descriptorsFor(fields);
}

void RecordDriver::requireCreatable(const FieldList& fields) const {
    // A copy, because planning may alter the fields and this is only a question.
    FieldList trial = fields;
    if (!NativeDataFile::canCreate(plannedDescriptors(trial))) refuse(error::dataNotCreated);
}

void RecordDriver::create(FieldList& fields) {
    NativeDataFile::create(data().file, plannedDescriptors(fields));
}

void RecordDriver::open(FieldList& fields) {
    readHeader();
    if (!attachAll(fields)) refuse(error::dataAccessFailed);
}

void RecordDriver::readHeader() {
    const auto file = NativeDataFile::open(data().file, AccessMode::Read);
    descriptors_ = file->fields();
    data().rowCount = file->recordCount();
}

bool RecordDriver::attachAll(FieldList& fields) {
    columns_.clear();
    // The first column starts behind the mark. Hidden columns move the offset too: widths 4, 4 and
    // 10 start at 1, 5 and 9, whether or not the middle one is shown.
    std::uint32_t offset = sizeof NativeDataFile::liveMark;
    emptyRecord_.assign(offset, NativeDataFile::liveMark);
    for (const NativeFieldDesc& descriptor : descriptors_) {
        const auto width = static_cast<std::uint32_t>(descriptor.length);
        // A hidden column of 4 bytes starts as binary zero, which means no block; blanks there
        // would read as a block number.
        emptyRecord_.append(width, !isShown(descriptor) && width == binaryMemoWidth ? '\0' : ' ');
        if (isShown(descriptor)) {
            if (columns_.size() == fields.size() || width == 0) return false;
            // Fields pair with shown columns in order, so the number of columns attached so far is
            // the index of the next field.
            FieldRecord& field = fields[columns_.size()];
            const int decimals = decimalsOf(descriptor, field);
            const auto coding = attach(descriptor, field);
            if (!coding) return false;
            columns_.push_back({*coding, field.type, offset, width, decimals});
            hasMemoField_ = hasMemoField_ || descriptor.type == 'M';
        }
        offset += width;
    }
    // Fields left without a column are refused, just like columns without a field.
    return columns_.size() == fields.size();
}

void RecordDriver::begin(AccessMode mode) {
    auto file = NativeDataFile::open(data().file, mode);
    // Between two accesses the file is open to others.
    if (file->fields() != descriptors_) refuse(error::dataAccessFailed);
    // Kept only after the check; on a refusal the newly opened file is closed again.
    file_ = std::move(file);
    // Taken anew, as the number of records may have changed since the last access.
    data().rowCount = file_->recordCount();
    callerSets_ = {DataCharset(data().options), CurrentCharset()};
    noteUtf8(callerSets_);
}

/// The bytes of a record; null for a deleted one.
const char* RecordDriver::fetch(std::int32_t row) {
    // One shown memo column bars every row, including reads of its other columns.
    if (hasMemoField_) refuse(error::dataAccessFailed);
    const char* record = file_->read(row);
    return *record == NativeDataFile::deletedMark ? nullptr : record;
}

RowRead RecordDriver::read(std::int32_t row, FieldList& fields) {
    if (fields.size() != columns_.size()) refuse(error::dataAccessFailed);
    const char* record = fetch(row);
    if (record == nullptr) return RowRead::Deleted;
    const TextSets sets = textSets();
    for (std::size_t i = 0; i < fields.size(); ++i) DecodeColumn(columns_[i], record, sets, fields[i].value);
    return RowRead::Read;
}

RowRead RecordDriver::readValue(std::int32_t row, const FieldList&, std::size_t field, TableValue& value) {
    const char* record = fetch(row);
    if (record == nullptr) return RowRead::Deleted;
    // Always uses the sets noted when the access began. An index beyond the columns throws.
    DecodeColumn(columns_.at(field), record, callerSets_, value);
    return RowRead::Read;
}

bool RecordDriver::lacksNumber(std::int32_t row, const FieldList&, std::size_t field) {
    const char* record = fetch(row);
    // A deleted row gives false, as if nothing were lacking.
    return record != nullptr && HoldsNoNumber(columns_.at(field), record);
}

/// Puts the values of a new row, or the changed ones of an old, into `record_`.
void RecordDriver::encode(const FieldList& fields, bool isNew) {
    const TextSets sets = textSets();
    for (std::size_t i = 0; i < fields.size(); ++i) {
        // In an update the unchanged columns keep their stored bytes exactly, without a round trip
        // through decoding.
        if (!isNew && !fields[i].changed) continue;
        if (!EncodeColumn(columns_[i], fields[i].value, sets, isNew, record_.data())) refuse(error::rowNotWritten);
    }
}

void RecordDriver::insert(const FieldList& fields) {
    if (fields.size() != columns_.size()) refuse(error::rowNotWritten);
    // Hidden columns keep these blanks or zeros, since encode fills the shown ones only.
    record_ = emptyRecord_;
    record_.resize(file_->recordLength(), ' ');
    encode(fields, true);
    // Called when all values are in place and before the file takes the record, so its changes are
    // stored too.
    if (data().finishRecord) data().finishRecord(record_);
    file_->append(record_.data());
}

void RecordDriver::update(std::int32_t row, const FieldList& fields) {
    // A deleted row comes back as null and is refused like a wrong number of fields.
    const char* stored = fields.size() == columns_.size() ? fetch(row) : nullptr;
    if (stored == nullptr) refuse(error::rowNotWritten);
    // Starts from the stored bytes, so that hidden columns survive. If encoding is refused
    // halfway, only this copy is affected and the file keeps its row.
    record_.assign(stored, file_->recordLength());
    encode(fields, false);
    file_->write(row, record_.data(), data().changesMayWait);
}

}  // namespace tabrix
