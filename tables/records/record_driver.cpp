#include "tables/records/record_driver.h"

#include "tables/errors/error_list.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::size_t maxFields = 250;
constexpr int hostOnlyWidth = 25;
constexpr int floatDecimals = 9;
/// A memo column of this width holds a block number in binary, 0 for none; a wider one holds digits or blanks.
constexpr std::uint32_t binaryMemoWidth = 4;

/// A numeric column says itself how many decimals it has; a number in a character column keeps those of its field.
int decimalsOf(const NativeFieldDesc& descriptor, const FieldRecord& field) {
    if (descriptor.type != 'C') return descriptor.decimals;
    return field.type == FieldType::Float ? floatDecimals : field.decimals;
}

}  // namespace

std::optional<std::vector<NativeFieldDesc>> RecordDriver::plannedDescriptors(FieldList& fields) const {
    if (fields.size() > maxFields) {
        PushError(error::tooManyFields, std::to_string(maxFields));
        return std::nullopt;
    }
    for (FieldRecord& field : fields) {
        if (field.type != FieldType::HostOnly) continue;
        field.type = FieldType::Char;
        field.width = hostOnlyWidth;
    }
    auto planned = descriptorsFor(fields);
    return NativeDataFile::canCreate(planned) ? std::optional(std::move(planned)) : std::nullopt;
}

bool RecordDriver::canCreate(const FieldList& fields) const {
    FieldList trial = fields;
    return plannedDescriptors(trial).has_value();
}

bool RecordDriver::create(FieldList& fields) {
    const auto planned = plannedDescriptors(fields);
    return planned && NativeDataFile::create(data().file, *planned);
}

bool RecordDriver::readHeader() {
    const auto file = NativeDataFile::open(data().file, AccessMode::Read);
    if (!file) return false;
    descriptors_ = file->fields();
    data().rowCount = file->recordCount();
    return true;
}

bool RecordDriver::attachAll(FieldList& fields) {
    columns_.clear();
    std::uint32_t offset = sizeof NativeDataFile::liveMark;
    emptyRecord_.assign(offset, NativeDataFile::liveMark);
    for (const NativeFieldDesc& descriptor : descriptors_) {
        const auto width = static_cast<std::uint32_t>(descriptor.length);
        emptyRecord_.append(width, !isShown(descriptor) && width == binaryMemoWidth ? '\0' : ' ');
        if (isShown(descriptor)) {
            if (columns_.size() == fields.size() || width == 0) return false;
            FieldRecord& field = fields[columns_.size()];
            const int decimals = decimalsOf(descriptor, field);
            const auto coding = attach(descriptor, field);
            if (!coding) return false;
            columns_.push_back({*coding, field.type, offset, width, decimals});
            hasMemoField_ = hasMemoField_ || descriptor.type == 'M';
        }
        offset += width;
    }
    return columns_.size() == fields.size();
}

bool RecordDriver::begin(AccessMode mode) {
    file_ = NativeDataFile::open(data().file, mode);
    // Between two accesses the file is open to others.
    if (file_ && file_->fields() != descriptors_) file_.reset();
    if (!file_) return false;
    data().rowCount = file_->recordCount();
    fileCharset_ = DataCharset(data().options);
    callerCharset_ = CurrentCharset();
    readsUtf8_ = mayHoldUtf8();
    writesUtf8_ = readsUtf8_ && mode != AccessMode::Read && isKeptInUtf8();
    return true;
}

bool RecordDriver::commit() {
    return file_->commit();
}

bool RecordDriver::end() {
    const bool written = file_->close();
    file_.reset();
    return written;
}

RowRead RecordDriver::fetch(std::int32_t row, const char*& record) {
    record = file_->read(row);
    if (record == nullptr || hasMemoField_) return RowRead::Failed;
    return *record == NativeDataFile::deletedMark ? RowRead::Deleted : RowRead::Read;
}

RowRead RecordDriver::read(std::int32_t row, FieldList& fields) {
    const char* record = nullptr;
    const RowRead outcome = fields.size() == columns_.size() ? fetch(row, record) : RowRead::Failed;
    if (outcome != RowRead::Read) return outcome;
    const TextSets sets = textSets();
    for (std::size_t i = 0; i < fields.size(); ++i) DecodeColumn(columns_[i], record, sets, fields[i].value);
    return outcome;
}

RowRead RecordDriver::readValue(std::int32_t row, const FieldList&, std::size_t field, TableValue& value) {
    const char* record = nullptr;
    const RowRead outcome = field < columns_.size() ? fetch(row, record) : RowRead::Failed;
    if (outcome == RowRead::Read)
        DecodeColumn(columns_[field], record, {fileCharset_, callerCharset_, readsUtf8_}, value);
    return outcome;
}

bool RecordDriver::lacksNumber(std::int32_t row, const FieldList&, std::size_t field) {
    const char* record = nullptr;
    return fetch(row, record) == RowRead::Read && HoldsNoNumber(columns_.at(field), record);
}

bool RecordDriver::insert(const FieldList& fields) {
    if (fields.size() != columns_.size()) return false;
    record_ = emptyRecord_;
    record_.resize(file_->recordLength(), ' ');
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (!EncodeColumn(columns_[i], fields[i].value, textSets(), true, record_.data())) return false;
    }
    if (data().finishRecord) data().finishRecord(record_);
    return file_->append(record_.data());
}

bool RecordDriver::update(std::int32_t row, const FieldList& fields) {
    const char* stored = nullptr;
    if (fields.size() != columns_.size() || fetch(row, stored) != RowRead::Read) return false;
    record_.assign(stored, file_->recordLength());
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (fields[i].changed && !EncodeColumn(columns_[i], fields[i].value, textSets(), false, record_.data())) {
            return false;
        }
    }
    return file_->write(row, record_.data(), data().changesMayWait);
}

}  // namespace tabrix
