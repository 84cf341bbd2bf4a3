// Starting and ending the library, and what holds for all of its tables.
#include "tables/errors/error_trap.h"
#include "tables/errors/export_frame.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/operations.h"
#include "tables/table/table_slots.h"

namespace tabrix {
namespace {

constexpr int majorVersion = 9;
constexpr int minorVersion = 5;
constexpr int currentCharsetIndex = -1;

int users = 0;
bool startRefused = false;

}  // namespace

bool isLibraryStarted() {
    return users > 0;
}

TbxlFlag TbxlInitialize(std::int32_t agreedValue) {
    startRefused = agreedValue != agreedStartValue;
    if (startRefused) return 0;
    if (users++ == 0) lastFailure().reset();
    return 1;
}

TbxlFlag TbxlTerminate() {
    const bool written = users != 1 || runStep(closeAllTables);
    if (users == 1) geo::sharedObjectBuffers() = {};
    if (users > 0) --users;
    return written;
}

int TbxlGetLastError() {
    if (isLibraryStarted()) return lastFailure() ? lastFailure()->id() : 0;
    return startRefused ? error::startRefused : error::notStarted;
}

TbxlFlag TbxlGetVersion(int* major, int* minor, int* patch) {
    if (major) *major = majorVersion;
    if (minor) *minor = minorVersion;
    if (patch) *patch = 0;
    return 1;
}

std::int16_t TbxlToggleErrorTrap(std::int16_t toggle) {
    if (toggle != 0) setErrorTrap(!isErrorTrapOn());
    return isErrorTrapOn();
}

int TbxlGetCharsetName(int index, char* name) {
    if (!isLibraryStarted()) return -1;
    const auto charset = index == currentCharsetIndex ? CurrentCharset() : CharsetFromNumber(index);
    if (name) CopyStringBounded(name, charset ? GetCharsetName(*charset) : "", charsetNameSize);
    return static_cast<int>(CurrentCharset());
}

int TbxlSetCharset(int charset) {
    return runExport(0, [&] {
        const std::optional<CharsetId> id = CharsetFromNumber(charset);
        require(id.has_value(), error::unknownCharset);
        require(!isAnyTableOpen(), error::tablesOpen);
        SetCurrentCharset(*id);
        return 1;
    });
}

}  // namespace tabrix
