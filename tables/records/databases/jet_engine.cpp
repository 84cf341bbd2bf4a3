// Access files, read through libmdb. Its own conversions round doubles and spoil old dates, so no column is bound:
// values are decoded from the page on which it has found them.
// clang-format off
#include <glib.h>  // first, or the next header doesn't compile as C++
#include <mdbtools.h>
// clang-format on

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "platform/bytes.h"
#include "platform/code_page.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/records/databases/access_engine.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

using platform::get;

// Needs its own case in `typeOf`, because `AccessType` counts this type as 16.
constexpr int largeIntType = 19;
// The catalogue is the one table that is opened by a fixed page; the pages of the others are read
// from its records.
constexpr int cataloguePage = 2;
// Counted in bytes for Jet 3 and in 16-bit units for later files.
constexpr std::size_t passwordLength = 20;
/// Those that are needed of the catalogue.
constexpr std::string_view catalogueColumns[] = {"Id", "Type", "Flags", "Name"};

using Handle = std::unique_ptr<MdbHandle, decltype([](MdbHandle* handle) { mdb_close(handle); })>;
using TableHandle = std::unique_ptr<MdbTableDef, decltype([](MdbTableDef* table) { mdb_free_tabledef(table); })>;

// Stands before each use of a number or pointer that a damaged file could spoil, so that the
// caller gets a `TableError` and not a read outside the page.
void requireSound(bool sound) {
    require(sound, error::databaseFailure, "The database is damaged or cut short.");
}

/// From the file's first page, which the opening has left in the buffer.
std::string storedPassword(const MdbHandle& mdb) {
    constexpr std::size_t passwordAt = 0x42;
    constexpr std::size_t creationDateAt = 0x72;
    const auto* bytes = reinterpret_cast<const char*>(mdb.pg_buf + passwordAt);
    // A password that fills all 20 bytes has no zero behind it; `find` then stops at the end of
    // the field.
    if (mdb.f->jet_version == MDB_VER_JET3) return {bytes, std::find(bytes, bytes + passwordLength, '\0')};

    const auto created = get<double>(mdb.pg_buf + creationDateAt);
    // The mask is the whole number of days in the creation date. The bound keeps the cast within
    // 32 bits, and NaN fails it too, which gives the mask 0.
    const auto mask = static_cast<std::uint32_t>(std::abs(created) < 1e9 ? static_cast<std::int32_t>(created) : 0);
    std::u16string units;
    for (std::size_t index = 0; index < passwordLength; ++index) {
        // Shifting binds tighter than `^`: units at even places are masked with the low half of
        // the mask, those at odd places with the high half. A creation date of 39484.5 gives
        // 39484, or 0x9A3C, so even units are combined with 0x9A3C and odd ones with 0.
        const auto unit = static_cast<char16_t>(platform::get16(bytes + 2 * index) ^ mask >> index % 2 * 16);
        // The end shows only after unmasking, since a stored zero looks like the mask itself.
        if (unit == 0) break;
        units += unit;
    }
    return platform::CodePage::ansi().fromUtf16(units);
}

/// A table with its columns, which the entry must outlive. The library crashes on one without a map of its pages.
TableHandle openDefinition(MdbCatalogEntry& entry) {
    TableHandle table(mdb_read_table(&entry));
    requireSound(table && table->usage_map != nullptr && table->map_sz >= 5);
    // The number of columns is checked before the library reads them, and `&&` keeps that order.
    requireSound(table->num_cols <= MDB_MAX_COLS && mdb_read_columns(table.get()) != nullptr);
    return table;
}

// The macro checks no bounds: the index must be below `table.columns->len`.
const MdbColumn& columnOf(const MdbTableDef& table, std::size_t index) {
    return *static_cast<const MdbColumn*>(g_ptr_array_index(table.columns, index));
}

// The library's numbers from Boolean to Date, and that of Text, equal those of `AccessType`, so a
// cast is enough. Other types become Unsupported, and `valueOf` gives Empty for them.
AccessType typeOf(const MdbColumn& column) {
    if (column.col_type == largeIntType) return AccessType::BigInt;
    const bool isKnown =
        (column.col_type >= MDB_BOOL && column.col_type <= MDB_DATETIME) || column.col_type == MDB_TEXT;
    return isKnown ? static_cast<AccessType>(column.col_type) : AccessType::Unsupported;
}

/// Days since 30 December 1899, to the nearest second. Before that day the fraction still counts from midnight on.
TableValue dateOf(double days) {
    constexpr int secondsPerDay = 86400;
    // Written as a negation so that NaN, for which both comparisons are false, also ends as Empty.
    // It also keeps the cast below within range.
    if (!(days > -657435 && days < 2958466)) return {};
    // The cast cuts towards zero, which suits days before the start: -1.25 gives day -1 and the
    // fraction 0.25, hence 29 December 1899 at 6:00.
    const auto whole = static_cast<std::int32_t>(days);
    const auto seconds = static_cast<std::int32_t>(std::lround(std::abs(days - whole) * secondsPerDay));
    // Rounding can yield a full 86400 seconds, which count as one more day at midnight. 1.999999
    // gives day 1 and 86400 seconds, and so 1 January 1900 at 0:00.
    const auto date = AddDaysToDate(whole + seconds / secondsPerDay, {1899, 12, 30});
    const auto time = TimeFromMilliseconds(seconds % secondsPerDay * 1000);
    // The year is tested again because that extra day can lead from the last evening of 9999 into
    // the year 10000.
    return date && time && date->year <= 9999 ? TableValue::ofDateTime({*date, *time}) : TableValue();
}

TableValue realOf(double number) {
    return std::isfinite(number) ? TableValue::ofReal(number) : TableValue();
}

// Keeps a list of where each record lies, sorted by key, and decodes a record only when `read`
// asks for it. `openFile` loads the catalogue, `openTable` picks a table and lists its records,
// and `changedKeys` is where a change of the file is noticed and everything is loaded anew. `read`
// itself doesn't look at the file's time.
class JetEngine : public AccessEngine {
public:
    JetEngine(std::string path, std::string password) : path_(std::move(path)), password_(std::move(password)) {
        openFile();
    }

    std::vector<std::string> tableNames() override {
        std::vector<std::string> names;
        for (const MdbCatalogEntry& entry : entries_) names.emplace_back(entry.object_name);
        return names;
    }

    void createTable(const std::string&, std::span<const AccessColumn>) override { refuseWriting(); }
    void insert(Changes, std::int32_t, const std::function<void(std::int32_t)>&) override { refuseWriting(); }
    bool update(std::int32_t, Changes) override { refuseWriting(); }

    void openTable(const std::string& name) override {
        name_ = name;
        columns_ = readColumns();
        // The first Long column that the database numbers by itself is tried as the key.
        for (std::size_t index = 0; index < columns_.size() && !keyColumn_; ++index) {
            if (columns_[index].type == AccessType::Long && columnAt(index).is_long_auto != 0) keyColumn_ = index;
        }
        // If that column holds a 0 or a number twice, the records are listed again without it and
        // numbered from 1: keys 3, 3, 8 become 1, 2, 3.
        if (listPlaces()) return;
        keyColumn_.reset();
        listPlaces();
    }

    std::optional<std::vector<std::int32_t>> changedKeys() override {
        // `followFile` stands first so that it runs on every call. The first call gives the keys
        // even if the file is unchanged.
        if (!followFile() && keysTold_) return std::nullopt;
        keysTold_ = true;
        std::vector<std::int32_t> keys(places_.size());
        std::ranges::transform(places_, keys.begin(), &Place::key);
        return keys;
    }

    bool read(std::int32_t key, std::vector<TableValue>& values) override {
        // Binary search, which relies on `listPlaces` having sorted by key.
        const auto place = std::ranges::lower_bound(places_, key, {}, &Place::key);
        if (place == places_.end() || place->key != key) return false;
        // The page must be in the handle's buffer before the row is looked up, and stay there
        // until `valueAt` has decoded all columns from it.
        requireSound(mdb_read_pg(mdb_.get(), place->page) == mdb_->fmt->pg_size);
        requireSound(mdb_read_row(table_.get(), place->slot) != 0);
        values.resize(columns_.size());
        for (std::size_t index = 0; index < values.size(); ++index) values[index] = valueAt(index);
        // Another program may have put a different record there.
        requireSound(!keyColumn_ || values[*keyColumn_].integer == key);
        return true;
    }

private:
    // The page and the row within it, counted from 0. Both hold only for the file as it was when
    // `listPlaces` ran.
    struct Place {
        std::int32_t key;
        std::uint32_t page;
        std::uint32_t slot;
    };

    // `[[noreturn]]` is what lets `update` do without a return value.
    [[noreturn]] static void refuseWriting() {
        throw TableError(error::databaseFailure, "Access files can only be read.");
    }

    std::filesystem::file_time_type fileTime() const {
        std::error_code ignored;
        // With an error code the call doesn't throw; on failure it yields the smallest time, which
        // is compared like any other.
        return std::filesystem::last_write_time(path_, ignored);
    }

    void openFile() {
        // What was made from the old handle is let go before that handle is closed.
        places_.clear();
        table_.reset();
        // Taken before opening: if another program writes meanwhile, the time differs at the next
        // look and the file is read again.
        openedAt_ = fileTime();
        mdb_.reset(mdb_open(path_.c_str(), MDB_NOFLAGS));
        // The library would fill up half a page with zeros, and find records in them.
        requireSound(mdb_ != nullptr && platform::fileSize(path_).value_or(1) % mdb_->fmt->pg_size == 0);
        // Has to come before `readCatalogue`, which loads other pages into the same buffer.
        const std::string password = storedPassword(*mdb_);
        // A database without a password opens whatever password was given.
        require(password.empty() || password == password_, error::databaseFailure, "Not a valid password.");

        readCatalogue();
    }

    /// As an ordinary table: the library's own function also reads the properties of each table, for which we have no
    /// use, and never ends on damaged ones.
    void readCatalogue() {
        constexpr int pageOfId = 0x00FFFFFF;
        constexpr int kindOfType = 0x7F;
        // No table definition may refer to these entries any more; `openFile` has released it.
        entries_.clear();
        MdbCatalogEntry catalogue{.mdb = mdb_.get(), .object_type = MDB_TABLE, .table_pg = cataloguePage};
        const TableHandle table = openDefinition(catalogue);
        const MdbColumn* columns[4] = {};
        for (guint index = 0; index < table->columns->len; ++index) {
            const MdbColumn& column = columnOf(*table, index);
            const auto* wanted = std::ranges::find(catalogueColumns, column.name);
            // The place in `catalogueColumns` becomes the place in `columns`, whatever order the
            // file has: 0 is Id, 1 Type, 2 Flags, 3 Name.
            if (wanted != std::end(catalogueColumns)) columns[wanted - catalogueColumns] = &column;
        }
        requireSound(std::ranges::find(columns, nullptr) == std::end(columns));
        mdb_rewind_table(table.get());
        while (mdb_fetch_row(table.get()) != 0) {
            const auto numberIn = [&](int column) { return static_cast<int>(valueOf(*columns[column]).integer); };
            // The low 24 bits of the Id are the page of the table's definition: 0x01000123 leads
            // to page 0x123.
            MdbCatalogEntry entry{.mdb = mdb_.get(),
                                  .object_type = numberIn(1) & kindOfType,
                                  .table_pg = static_cast<unsigned long>(numberIn(0) & pageOfId),
                                  .flags = numberIn(2)};
            platform::copyText(entry.object_name, valueOf(*columns[3]).text);
            if (entry.object_type == MDB_TABLE && mdb_is_user_table(&entry) != 0) entries_.push_back(entry);
        }
    }

    /// Lists the records anew when the file has changed, since those that were updated may have moved.
    bool followFile() {
        if (fileTime() == openedAt_) return false;
        try {
            openFile();
            // `readColumns` also makes `table_` anew for the new handle, which `listPlaces` needs.
            // Only the types are compared, and `columns_` stays as it was.
            const bool isSame =
                std::ranges::equal(readColumns(), columns_, {}, &AccessColumn::type, &AccessColumn::type);
            require(isSame && listPlaces(), error::databaseFailure, "The table's columns or keys have changed.");
        } catch (const TableError&) {
            // Forgets the time, so that the next call tries again and doesn't take the file for
            // unchanged.
            openedAt_ = {};
            throw;
        }
        return true;
    }

    const MdbColumn& columnAt(std::size_t index) const { return columnOf(*table_, index); }

    std::vector<AccessColumn> readColumns() {
        // `table_` will refer to the entry found here, so `entries_` must not change while that
        // table is open.
        const auto entry = std::ranges::find_if(entries_, [&](const auto& each) { return each.object_name == name_; });
        require(entry != entries_.end(), error::databaseFailure, "There is no table " + name_ + '.');
        table_ = openDefinition(*entry);

        // The library gives sizes in bytes: 100 bytes are 100 characters in Jet 3 and 50 in later
        // files.
        const int characterSize = IS_JET3(mdb_) ? 1 : 2;
        std::vector<AccessColumn> columns;
        for (std::size_t index = 0; index < table_->columns->len; ++index) {
            const MdbColumn& column = columnAt(index);
            columns.push_back({column.name, typeOf(column), column.col_size / characterSize});
        }
        return columns;
    }

    /// False when the key column doesn't tell all records apart.
    bool listPlaces() {
        places_.clear();
        mdb_rewind_table(table_.get());
        while (mdb_fetch_row(table_.get()) != 0) {
            const std::int64_t key = keyColumn_ ? valueAt(*keyColumn_).integer : std::ssize(places_) + 1;
            // `mdb_fetch_row` has already moved `cur_row` on to the next row, hence the 1 less.
            places_.push_back({static_cast<std::int32_t>(key), table_->cur_phys_pg, table_->cur_row - 1});
        }
        // A file that is cut short just yields fewer records.
        requireSound(places_.size() >= table_->num_rows);
        std::ranges::sort(places_, {}, &Place::key);
        // After sorting, equal keys are neighbours. Zero is refused too, as no record may have the
        // key 0.
        return std::ranges::adjacent_find(places_, {}, &Place::key) == places_.end() &&
               !std::ranges::binary_search(places_, 0, {}, &Place::key);
    }

    TableValue valueAt(std::size_t index) const { return valueOf(columnAt(index)); }

    /// Of the record that was read last.
    TableValue valueOf(const MdbColumn& column) const {
        const AccessType type = typeOf(column);
        const int start = column.cur_value_start;
        const int length = column.cur_value_len;
        // A truth is kept in the bit that tells other columns to be null.
        if (type == AccessType::Boolean) return TableValue::ofLogical(length == 0);
        // A length of 0 means null here. Boolean had to be dealt with before, since its length is
        // its value.
        if (type == AccessType::Unsupported || length == 0) return {};
        // Subtracting from the page size can't overflow, while adding a damaged start and length
        // could.
        requireSound(start >= 0 && length > 0 && length <= mdb_->fmt->pg_size - start);

        const unsigned char* bytes = mdb_->pg_buf + start;
        // The argument only names the type to read. A field longer than the type is accepted, a
        // shorter one counts as damage.
        const auto number = [&]<class Number>(Number) {
            requireSound(length >= static_cast<int>(sizeof(Number)));
            return get<Number>(bytes);
        };
        switch (type) {
            case AccessType::Byte: return TableValue::ofInteger(number(std::uint8_t{}));
            case AccessType::Integer: return TableValue::ofInteger(number(std::int16_t{}));
            case AccessType::Long: return TableValue::ofInteger(number(std::int32_t{}));
            case AccessType::BigInt: return TableValue::ofInteger(number(std::int64_t{}));
            // Kept as a whole number of ten-thousandths: 125000 is 12.5.
            case AccessType::Currency: return realOf(static_cast<double>(number(std::int64_t{})) / 10000);
            case AccessType::Single: return realOf(number(float{}));
            case AccessType::Double: return realOf(number(double{}));
            case AccessType::Date: return dateOf(number(double{}));
            // Only Text comes here; Boolean and Unsupported have returned above, and `typeOf`
            // never gives Any.
            default: return textOf(reinterpret_cast<const char*>(bytes), length);
        }
    }

    TableValue textOf(const char* bytes, std::size_t length) const {
        constexpr std::size_t longestUtf8 = 4;
        // Room for four bytes of UTF-8 per stored byte and a closing zero: 10 bytes get 41.
        // `c_str()` then cuts the text at its first zero.
        std::string text(longestUtf8 * length + 1, '\0');
        mdb_unicode2ascii(mdb_.get(), bytes, length, text.data(), text.size());
        return TableValue::ofText(text.c_str());
    }

    std::string path_;
    std::string password_;
    // Kept so that the table can be found again after the file was reopened.
    std::string name_;
    std::filesystem::file_time_type openedAt_;
    // Declared before `entries_` and `table_`, so that it is destroyed after them.
    Handle mdb_;
    std::vector<MdbCatalogEntry> entries_;  ///< The user's tables.
    TableHandle table_;
    std::vector<Place> places_;  ///< By key.
    bool keysTold_ = false;
};

}  // namespace

std::unique_ptr<AccessEngine> openJetEngine(const std::string& path, const std::string& password) {
    return std::make_unique<JetEngine>(path, password.size() < passwordLength ? password : "");
}

}  // namespace tabrix
