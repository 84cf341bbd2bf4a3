#include "tables/reading_watch.h"

#include <utility>

namespace tabrix {
namespace {

thread_local ReadingWatch* current = nullptr;

}  // namespace

ReadingWatch::ReadingWatch(std::function<bool(std::int64_t)> listener)
    : listener_(std::move(listener)), outer_(std::exchange(current, this)) {}

ReadingWatch::~ReadingWatch() {
    current = outer_;
}

bool ReadingWatch::goesOnAfter(std::int64_t bytes) {
    return !current || current->tell(bytes);
}

bool ReadingWatch::tell(std::int64_t bytes) {
    bytes_ += bytes;
    isCancelled_ = isCancelled_ || (outer_ && !outer_->tell(bytes)) || !listener_(bytes_);
    return !isCancelled_;
}

}  // namespace tabrix
