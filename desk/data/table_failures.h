// Sentences for the failures of the table library, which itself has only numbers for them.
#pragma once

#include <string>
#include <string_view>

#include "desk/data/host_error.h"
#include "tables/table_error.h"

namespace desk {

/// Why the table library failed, as a sentence about "it", the user's table.
std::string reasonOf(const tabrix::TableError& failure);

/// The refusal to save a table that somebody else has changed since it was read.
class ChangedMeanwhile : public HostError {
public:
    using HostError::HostError;
};

/// Says what cannot be `done` to the file ("opened", "saved"), and why.
HostError refusal(const std::string& path, std::string_view done, const tabrix::TableError& failure);

/// The result of `work` on the table at `path`. A failure of the table library becomes such a refusal.
template <class Work>
decltype(auto) explainingFailures(const std::string& path, std::string_view done, Work work) {
    try {
        return work();
    } catch (const tabrix::TableError& failure) {
        const HostError refused = refusal(path, done, failure);
        if (failure.id() == tabrix::error::changedMeanwhile) throw ChangedMeanwhile(refused.what());
        throw refused;
    }
}

}  // namespace desk
