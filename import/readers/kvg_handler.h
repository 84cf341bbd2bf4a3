// The host's library kvg.ghl, which alone knows the host's own grid format.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "platform/module.h"

namespace gridimport {

constexpr int mostKvgStops = 255;

/// The handler's record of an open grid. What has no name here is the handler's own.
struct KvgGridInfo {
    std::uint32_t mark = 0xBBBB;
    std::uint16_t version = 1;
    std::uint32_t columns = 0;
    std::uint32_t rows = 0;
    std::byte reservedA[260]{};
    const char* coordSys = nullptr;
    double west = 0;
    double east = 0;
    double south = 0;
    double north = 0;
    std::int16_t stopCount = 0;
    double stopValues[mostKvgStops]{};
    std::uint32_t stopColours[mostKvgStops]{};  ///< 0x00RRGGBB
    std::byte reservedB[12]{};
    const double* range = nullptr;   ///< The lowest and the highest value
    void* workBlock = nullptr;       ///< From interface version 2 on
    void* firstWorkBlock = nullptr;  ///< Before that
    std::byte reservedC[36]{};
};

/// The handler, loaded, with at most one grid open. The grid is closed and the library freed with the object.
class KvgHandler {
public:
    /// Loads the handler from the host's program folder. Without one there, no grid opens.
    KvgHandler();
    KvgHandler(const KvgHandler&) = delete;
    KvgHandler& operator=(const KvgHandler&) = delete;
    ~KvgHandler();

    /// Whether the handler has all the entries of its version and takes the file.
    bool accepts(const std::string& path) const;
    /// Opens a grid file, which `accepts` must have taken.
    [[nodiscard]] bool open(const std::string& path);
    const KvgGridInfo& grid() const { return grid_; }

    /// Cells are read between these two.
    void startReading();
    void endReading();
    /// The value of a cell: NaN when it has none, nothing when the handler fails.
    std::optional<double> cell(int column, int row);

private:
    using GridEntry = int(KvgGridInfo*);

    struct WorkBlock {
        std::uint32_t mark = 0xAAAA;
        std::byte rest[592]{};
    };

    platform::Module library_;
    bool hasNamedEntries_ = false;
    int (*accepts_)(const char* path);
    int (*open_)(KvgGridInfo*, const char* path, std::uint32_t flags);
    int (*cell_)(KvgGridInfo*, std::uint32_t column, std::uint32_t row, double* value, std::uint8_t* isNull);
    GridEntry* close_;
    GridEntry* startRead_ = nullptr;
    GridEntry* endRead_ = nullptr;

    KvgGridInfo grid_;
    WorkBlock workBlock_;
    bool isOpen_ = false;
    bool isReading_ = false;
};

}  // namespace gridimport
