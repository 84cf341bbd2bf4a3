#pragma once

#include <cstdint>
#include <functional>

#include "platform/door.h"

namespace tabrix LU_DOOR {

/// While it lives, tells a listener how many bytes of texts this thread has read, for a long delimited text is read
/// several times before it is a table. Once the listener has answered false, reading fails as on a faulty disk, so that
/// whatever goes on ends without a result. Watches may lie inside each other: a cancel of the outer is one of the
/// inner.
///
///     ReadingWatch watch([&](std::int64_t bytes) { return progress.report(bytes, total); });
///     Table table = Table::open(path);  // throws after a cancel
class ReadingWatch {
public:
    explicit ReadingWatch(std::function<bool(std::int64_t bytes)> listener);
    ~ReadingWatch();
    ReadingWatch(const ReadingWatch&) = delete;
    ReadingWatch& operator=(const ReadingWatch&) = delete;

    bool isCancelled() const { return isCancelled_; }

    /// For whoever reads a text, after some thousand bytes each: false when it is to fail.
    [[nodiscard]] static bool goesOnAfter(std::int64_t bytes);

private:
    bool tell(std::int64_t bytes);

    std::function<bool(std::int64_t)> listener_;
    std::int64_t bytes_ = 0;
    bool isCancelled_ = false;
    ReadingWatch* outer_;
};

}  // namespace tabrix
