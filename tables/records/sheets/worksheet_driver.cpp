// Tables whose rows are a range of an Excel or Lotus file. They open in either mode, and are never written.
#include <optional>

#include "platform/file.h"
#include "tables/records/sheets/sheet_table.h"
#include "tables/records/table_driver.h"

namespace tabrix {
namespace {

class WorksheetDriver : public TableDriver {
public:
    explicit WorksheetDriver(TableData& data) : TableDriver(data), options_(std::get<WorksheetOptions>(data.options)) {}

    void open(FieldList& fields) override {
        load();
        require(table_->columnCount() == std::ssize(fields), error::rangeHasOtherColumns, options_.range);
    }

    void describe(FieldList& fields) override {
        load();
        fields = table_->describeFields(options_.titles);
        data().neededVersion = table_->tableVersion();
    }

    RowRead read(std::int32_t row, FieldList& fields) override {
        table_->readRow(row, fields);
        return RowRead::Read;
    }

    bool lacksNumber(std::int32_t row, const FieldList&, std::size_t field) override {
        return !table_->hasNumber(row, static_cast<int>(field) + 1);
    }

private:
    void load() {
        const std::string& path = data().file.path();
        std::string bytes;
        try {
            bytes = platform::readWholeFile(path);
        } catch (const platform::FileError& failure) {
            throw TableError(error::worksheetNotOpened, path, FileCause::of(failure));
        }
        table_.emplace(data().type, std::move(bytes), path, options_.range);
        data().rowCount = table_->rowCount();
    }

    const WorksheetOptions options_;
    std::optional<SheetTable> table_;
};

}  // namespace

std::unique_ptr<TableDriver> MakeWorksheetDriver(TableData& data) {
    return std::make_unique<WorksheetDriver>(data);
}

}  // namespace tabrix
