#include "tables/records/memory_driver.h"

#include "tables/records/memory_store.h"

namespace tabrix {
namespace {

/// Texts are kept in the data's own character set, as they would be in a file.
class MemoryDriver : public TableDriver {
public:
    using TableDriver::TableDriver;

    bool canCreate(const FieldList&) const override { return true; }
    bool create(FieldList&) override { return true; }
    bool describe(FieldList&) override { return true; }

    bool open(FieldList&) override {
        geo::ObjectStore noObjects;
        return CreateMemoryStore(rows_, noObjects, nullptr);
    }

    bool begin(AccessMode) override { return rows_ != nullptr; }

    RowRead read(std::int32_t row, FieldList& fields) override {
        if (!ReadMemoryRow(*rows_, row, fields)) return RowRead::Failed;
        convertTexts(fields, DataCharset(data().options), valueCharset());
        return RowRead::Read;
    }

    bool insert(const FieldList& fields) override {
        return InsertMemoryRow(*rows_, data().rowCount + 1, asStored(fields));
    }

    bool update(std::int32_t row, const FieldList& fields) override {
        return UpdateMemoryRow(*rows_, row, asStored(fields));
    }

private:
    static void convertTexts(FieldList& fields, CharsetId from, CharsetId to) {
        for (FieldRecord& field : fields) ConvertStringInPlace(field.value.text, from, to);
    }

    const FieldList& asStored(const FieldList& fields) {
        if (valueCharset() == DataCharset(data().options)) return fields;
        converted_ = fields;
        convertTexts(converted_, valueCharset(), DataCharset(data().options));
        return converted_;
    }

    std::unique_ptr<RowListHolder> rows_;
    FieldList converted_;
};

}  // namespace

std::unique_ptr<TableDriver> MakeMemoryDriver(TableData& data) {
    return std::make_unique<MemoryDriver>(data);
}

}  // namespace tabrix
