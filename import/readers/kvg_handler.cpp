/*
 * Finds the host's library through the registry, looks up its entries by ordinal or name, and
 * passes calls on to them with one shared grid record. The library's version, read once on
 * construction, decides whether the two named entries exist and which slot of the record gets the
 * work block. Callers go through `accepts`, `open`, `startReading`, `cell` and `endReading` in
 * that order, because the later calls use entry pointers that `accepts` alone tests for null.
 */
#include "import/readers/kvg_handler.h"

#include <array>
#include <limits>
#include <utility>

#include "platform/registry.h"

namespace gridimport {
namespace {

namespace ordinal {
constexpr int version = 101;
constexpr int accepts = 102;
constexpr int required = 108;  ///< Never called
constexpr int open = 201;
constexpr int close = 202;
constexpr int cell = 204;
}  // namespace ordinal

constexpr std::uint32_t openFlags = 0x10000;

std::optional<std::string> ReadRegistryString(platform::RegRoot root, std::string_view path, std::string_view name) {
    const auto key = platform::RegKey::open(root, path);
    return key ? key->text(name) : std::nullopt;
}

platform::Module loadHandler() {
    const auto folder =
        ReadRegistryString(platform::RegRoot::Machine, R"(software\kestova\kestova\professional)", "programdirectory");
    // Without the registry entry the module stays empty.
    if (!folder) return {};
    return platform::loadModule(*folder + "/kvg.ghl");
}

int interfaceVersion(const platform::Module& library) {
    // The entry gets no size, so it is given ample room. The zeros make the version 0 when the
    // entry is missing; otherwise it is the first 16-bit word.
    std::array<std::uint16_t, 2048> buffer{};
    if (auto* tellVersion = library.proc<int(void*)>(ordinal::version)) tellVersion(buffer.data());
    return buffer.front();
}

// The signature is deduced from the member that receives the entry, so lookup and declaration
// cannot drift apart.
template <class Function, class Name>
void bind(const platform::Module& library, Name name, Function*& entry) {
    entry = library.proc<Function>(name);
}

}  // namespace

// `library_` is declared before `hasNamedEntries_` and therefore loaded first; swapping the
// members would ask an unloaded library for its version.
KvgHandler::KvgHandler() : library_(loadHandler()), hasNamedEntries_(interfaceVersion(library_) >= 2) {
    bind(library_, ordinal::accepts, accepts_);
    bind(library_, ordinal::open, open_);
    bind(library_, ordinal::cell, cell_);
    bind(library_, ordinal::close, close_);
    if (!hasNamedEntries_) return;
    bind(library_, "GH_StartRead", startRead_);
    bind(library_, "GH_EndRead", endRead_);
}

KvgHandler::~KvgHandler() {
    // Reading ends before the grid is closed, and the library is freed after this body, when the
    // members go. Both calls still need its code.
    endReading();
    if (isOpen_) close_(&grid_);
}

bool KvgHandler::accepts(const std::string& path) const {
    const bool hasOrdinals = accepts_ != nullptr && open_ != nullptr && cell_ != nullptr && close_ != nullptr &&
                             library_.proc(ordinal::required) != nullptr;
    const bool hasNames = !hasNamedEntries_ || (startRead_ != nullptr && endRead_ != nullptr);
    // The file is handed over last, when the entry pointers are known to be there.
    return hasOrdinals && hasNames && accepts_(path.c_str()) != 0;
}

bool KvgHandler::open(const std::string& path) {
    (hasNamedEntries_ ? grid_.workBlock : grid_.firstWorkBlock) = &workBlock_;
    // The record now points into this object, which is one reason it cannot be copied.
    isOpen_ = open_(&grid_, path.c_str(), openFlags) != 0;
    return isOpen_;
}

void KvgHandler::startReading() {
    if (hasNamedEntries_) startRead_(&grid_);
    isReading_ = true;
}

void KvgHandler::endReading() {
    // The flag is cleared first, so a second call, such as the destructor's after a normal end,
    // does nothing.
    if (std::exchange(isReading_, false) && hasNamedEntries_) endRead_(&grid_);
}

std::optional<double> KvgHandler::cell(int column, int row) {
    double value = 0;
    std::uint8_t isNull = 0;
    if (cell_(&grid_, column, row, &value, &isNull) == 0) return std::nullopt;
    return isNull != 0 ? std::numeric_limits<double>::quiet_NaN() : value;
}

}  // namespace gridimport
