#include "tables/table/work_name.h"

#include <optional>
#include <utility>

#include "platform/path.h"
#include "tables/files/file_paths.h"

namespace tabrix {
namespace {

constexpr const char* reservationEnding = ".new";

/// Holds the file alone. None while somebody else does, and for a name that has gone.
std::optional<platform::File> holdReservation(const std::string& path) {
    try {
        return platform::File(path, platform::OpenMode::Update, platform::Sharing::DenyAll, platform::Naming::Exact);
    } catch (const platform::FileError&) {
        return std::nullopt;
    }
}

/// The reservation goes last: its name is free then.
void removeWorkFiles(const std::string& reservation) {
    for (const std::string& file : platform::findFiles(reservation + ".*")) platform::removeFile(file);
    platform::removeFile(reservation);
}

/// Where a file system has no locks everybody holds everything, and a table may still be in the making.
std::optional<platform::File> holdAbandoned(const std::string& path) {
    auto held = holdReservation(path);
    return held && !holdReservation(path) ? std::move(held) : std::nullopt;
}

/// Clears the folder of the files of makers that were killed, and of the claims that these had on their places: a claim
/// is empty until the commit.
void removeAbandoned(const std::string& folder) {
    for (const std::string& path : platform::findFiles(folder + "~MAP????" + reservationEnding))
        if (const auto held = holdAbandoned(path)) removeWorkFiles(path);
    for (const std::string& claim : platform::findFiles(folder + "*.~new.TAB"))
        if (const auto held = platform::fileSize(claim) == 0U ? holdAbandoned(claim) : std::nullopt)
            platform::removeFile(claim);
}

platform::File makeReservation(const std::string& folder) {
    // Between its making and its lock somebody may take it for abandoned. The name may be another's by then, so that
    // only a file that can be held is ever removed.
    constexpr int attempts = 5;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        removeAbandoned(folder);
        if (auto held = holdReservation(MakeTempFileName(folder, reservationEnding))) return std::move(*held);
    }
    throw TableError(error::dataNotCreated, folder);
}

}  // namespace

WorkName::WorkName(const std::string& folder) : reservation_(makeReservation(folder)) {}

WorkName::~WorkName() {
    if (reservation_.isOpen()) removeWorkFiles(reservation_.path());
}

TableError WorkName::named(const TableError& failure, const std::string& path) {
    const bool isOfWorkFile = failure.subject().find("~MAP") != std::string::npos;
    return isOfWorkFile ? TableError(failure.id(), path, failure.cause()) : failure;
}

}  // namespace tabrix
