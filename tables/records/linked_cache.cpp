/*
 * Answers reads of a table from a copy of its rows and repeats the table's inserts and updates
 * there. Each of these runs through withCache, which opens an access on the copy, does the work
 * and turns a failure into false. A copy that fails an update or the end of its access is switched
 * off, and reads then return false.
 */
#include "tables/records/linked_cache.h"

#include "tables/errors/cleanup.h"

namespace tabrix {
namespace {

/// Whether `work`, done within an access of the cache's data, and that access go through.
template <class Work>
bool withCache(TableData& owner, AccessMode mode, Work work) {
    TableData& cache = owner.link->data;
    cache.textsInOwnCharset = owner.textsInOwnCharset;
    return attempt([&] {
        DataAccess access(cache, mode);
        work(cache);
        // Ended within the attempt, so that a failure to end also gives false.
        access.end();
    });
}

template <class Read>
bool readFromCache(TableData& owner, Read read) {
    const LinkedCache* link = owner.link.get();
    if (link == nullptr || link->switchedOff || link->extent == geo::IntRect{0, 0, 0, 0}) return false;
    // Only an outcome of Read counts: a row that the cache holds as deleted gives false too.
    RowRead outcome = RowRead::Failed;
    return withCache(owner, AccessMode::Read, [&](TableData& cache) { outcome = read(cache); }) &&
           outcome == RowRead::Read;
}

bool hasCacheFile(const TableData& data) {
    return data.link && data.link->data.file;
}

}  // namespace

bool GetRemoteCacheFlag(const TableData& data) {
    const auto* remote = std::get_if<RemoteOptions>(&data.options);
    return remote == nullptr || remote->cache;
}

bool ReadLinkedRecord(TableData& data, std::int32_t row, FieldList& fields) {
    return readFromCache(data, [&](TableData& cache) { return ReadDataRecord(cache, fields, row); });
}

bool readLinkedValue(TableData& data, std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value) {
    return readFromCache(data, [&](TableData& cache) { return ReadDataValue(cache, fields, row, field, value); });
}

void insertLinkedRecord(TableData& data, std::int32_t row, const FieldList& fields) {
    // The insert carries no row number, so the row must be the cache's next one: with 5 rows held,
    // only row 6 is taken.
    if (!data.link || row != data.link->data.rowCount + 1) return;
    withCache(data, AccessMode::Update, [&](TableData& cache) { InsertDataRecord(cache, fields); });
}

void updateLinkedRecord(TableData& data, std::int32_t row, const FieldList& fields) {
    if (!data.link || row > data.link->data.rowCount) return;
    const auto update = [&](TableData& cache) { UpdateDataRecord(cache, fields, row); };
    if (!withCache(data, AccessMode::Update, update)) data.link->switchedOff = true;
}

void beginLinkedAccess(TableData& data) {
    // A failure to begin reaches the caller, while one at the end only switches the cache off.
    if (hasCacheFile(data)) BeginDataAccess(data.link->data, AccessMode::Update);
}

void endLinkedAccess(TableData& data) {
    if (hasCacheFile(data) && !attempt([&] { EndDataAccess(data.link->data); })) data.link->switchedOff = true;
}

}  // namespace tabrix
