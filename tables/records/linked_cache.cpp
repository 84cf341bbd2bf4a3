#include "tables/records/linked_cache.h"

#include "tables/errors/error_list.h"

namespace tabrix {
namespace {

/// Does `work` within an access of the cache's data, and takes back the errors of both.
template <class Work>
bool withCache(TableData& owner, AccessMode mode, Work work) {
    TableData& cache = owner.link->data;
    cache.textsInOwnCharset = owner.textsInOwnCharset;
    const ErrorMark mark;
    DataAccess access(cache, mode);
    const bool done = access && work(cache);
    const bool ended = access.end();
    mark.dropErrors();
    return done && ended;
}

template <class Read>
bool readFromCache(TableData& owner, Read read) {
    const LinkedCache* link = owner.link.get();
    if (link == nullptr || link->switchedOff || link->extent == geo::IntRect{0, 0, 0, 0}) return false;
    return withCache(owner, AccessMode::Read, [&](TableData& cache) { return read(cache) == RowRead::Read; });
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
    if (!data.link || row != data.link->data.rowCount + 1) return;
    withCache(data, AccessMode::Update, [&](TableData& cache) { return InsertDataRecord(cache, fields); });
}

void updateLinkedRecord(TableData& data, std::int32_t row, const FieldList& fields) {
    if (!data.link || row > data.link->data.rowCount) return;
    if (!withCache(data, AccessMode::Update, [&](TableData& cache) { return UpdateDataRecord(cache, fields, row); })) {
        data.link->switchedOff = true;
    }
}

bool beginLinkedAccess(TableData& data) {
    return !hasCacheFile(data) || BeginDataAccess(data.link->data, AccessMode::Update);
}

void endLinkedAccess(TableData& data) {
    if (!hasCacheFile(data)) return;
    const ErrorMark mark;
    if (!EndDataAccess(data.link->data)) data.link->switchedOff = true;
    mark.dropErrors();
}

}  // namespace tabrix
