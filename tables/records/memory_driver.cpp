/*
 * Serves a table from rows in memory, by handing each call on to the memory store. Opening makes
 * the holder, which the other calls need; texts are converted between the caller's character set
 * and the data's on the way in and out.
 */
#include "tables/records/memory_driver.h"

#include "tables/records/memory_store.h"

namespace tabrix {
namespace {

/// Texts are kept in the data's own character set, as they would be in a file.
class MemoryDriver : public TableDriver {
public:
    using TableDriver::TableDriver;

    void requireCreatable(const FieldList&) const override {}
    void create(FieldList&) override {}
    void describe(FieldList&) override {}

    void open(FieldList&) override {
        // The store function also empties an object store, so it gets a throwaway one here.
        geo::ObjectStore noObjects;
        CreateMemoryStore(rows_, noObjects, nullptr);
    }

    void begin(AccessMode) override {
        // Reads and writes dereference the holder unchecked, so an access can't begin before open
        // has made it.
        if (!rows_) refuse(error::dataAccessFailed);
    }

    RowRead read(std::int32_t row, FieldList& fields) override {
        if (!ReadMemoryRow(*rows_, row, fields)) return RowRead::Failed;
        convertTexts(fields, DataCharset(data().options), valueCharset());
        return RowRead::Read;
    }

    void insert(const FieldList& fields) override { InsertMemoryRow(*rows_, data().rowCount + 1, asStored(fields)); }

    void update(std::int32_t row, const FieldList& fields) override {
        if (!UpdateMemoryRow(*rows_, row, asStored(fields))) refuse(error::rowNotWritten);
    }

private:
    static void convertTexts(FieldList& fields, CharsetId from, CharsetId to) {
        for (FieldRecord& field : fields) ConvertStringInPlace(field.value.text, from, to);
    }

    // Gives back either the argument or the member copy, which the next call overwrites. The copy
    // keeps the marks of changed fields, which an update depends on.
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
