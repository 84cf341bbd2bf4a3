/*
 * Runs import readers over arbitrary bytes and names the rule that the outcome breaks. A table
 * pairs each reader with sound seed files, and a Trial is tied to one entry of it. faultWith
 * writes the bytes to the input folder, has the reader describe them and then import them with the
 * same info record, and holds the resulting grid against that record. Old input goes before the
 * next is written and output goes after it is judged, so that a fault belongs to the bytes just
 * given.
 */
#include "import/tests/hostile_input.h"

#include <algorithm>

#include "gridfile/format/class_dictionary.h"
#include "gridfile/format/header_image.h"
#include "gridfile/format/raster_table.h"
#include "import/readers/readers.h"
#include "import/tests/sample_files.h"
#include "import/tests/sample_transfer.h"
#include "platform/text.h"

namespace hostile {
namespace {

using namespace gridimport;
using namespace samplefiles;

constexpr std::string_view moduleMark = "\n--next module--\n";

/// A small file may rightly ask for a large grid of null cells. It meets a full disk instead.
constexpr std::uint64_t largestGrid = 1 << 20;

// The codes are not written down. splitIntoModules names the parts by position alone, so
// transfer.modules() must run in the order of the list there.
std::string joined(const Transfer& transfer) {
    std::string bytes;
    for (const auto& [code, content] : transfer.modules()) bytes.append(content).append(moduleMark);
    return bytes;
}

// Gives all eight modules whatever the bytes are. From "a", a mark and "b", CEL0 gets "a", DDOM
// gets "b" and the other six are empty. What follows an eighth mark is dropped.
Modules splitIntoModules(std::string_view bytes) {
    Modules modules;
    for (const char* code : {"CEL0", "DDOM", "DDSH", "IDEN", "IREF", "LDEF", "SPDM", "XREF"}) {
        const std::string& content = modules[code] = bytes.substr(0, bytes.find(moduleMark));
        // The last part may have no mark behind it, and remove_prefix must not go past the end.
        bytes.remove_prefix(std::min(bytes.size(), content.size() + moduleMark.size()));
    }
    return modules;
}

std::vector<std::string> demSeeds() {
    const Dem unequalSteps{
        .east = -359998, .xStep = 2, .profiles = {{-360000, 144000, {1, 2}}, {-359998, 144000, {3}}}};
    const Dem farNorth{.east = -359997,
                       .south = 216000,
                       .north = 216001,
                       .xStep = 2,
                       .yStep = 1,
                       .profiles = {{-360000, 216000, {1, -32767}}, {-359998, 216000, {3, 9}}},
                       .lineEnd = "\n"};
    return {Dem{}.bytes(), Dem::onUtm().bytes(), unequalSteps.bytes(), farNorth.bytes()};
}

}  // namespace

// Built at the first call and constant from then on, so the pointers from findTarget and the
// reference in a Trial stay valid.
const std::vector<Target>& targets() {
    static const std::vector<Target> all{
        {"ascii", ImportAsciiGrid, {asciiGrid, asciiClasses}},
        {"crc", ImportCrc500, {Crc{}.bytes(), Crc{.blocks = {{0, 0, 8}, {1, 1, 7}}}.bytes()}},
        {"dem", ImportUsgsDem, demSeeds()},
        {"dted", ImportDted, {Dted{}.bytes(), Dted{.longitudeInterval = 9000, .hasAccuracy = false}.bytes()}},
        {"geosoft", ImportGeosoftGrid, {Geosoft{}.bytes(), Geosoft{2, 1, 3, 2, -3}.bytes()}},
        {"gsc", ImportGscText, {gscText}},
        {"kvg", ImportKvgGrid, {kvgGrid}},
        {"mona", ImportMonaText, {monaText}},
        {"ntf", ImportOsNtfDtm, {Ntf{}.bytes(), Ntf{.planeLayout = true}.bytes()}},
        {"sdts",
         ImportSdtsArchive,
         {joined({}), joined({.domain = {{"MIN", "1"}}, .format = "BFP32", .oneDirectory = true})}},
        {"swedish", ImportSwedishGrid, {swedishText}},
    };
    return all;
}

const Target* findTarget(std::string_view name) {
    const auto found = std::ranges::find(targets(), name, &Target::name);
    return found != targets().end() ? &*found : nullptr;
}

Trial::Trial(const Target& target) : target_(target) {
    // The registry must name the handler's folder before the reader is first called.
    if (target.reader == ImportKvgGrid) installKvgHandler(2);
}

// The first complaint wins: an import of what could not be described, then files left by a
// failure, then the three codes that no input may cause, and last what faultOfOutput found.
std::string Trial::faultWith(std::string_view bytes) {
    const std::string path = writeInput(bytes);
    IMPORTINFO info{};
    // A refusal here does not end the trial. The import is tried all the same, to see that it
    // fails too.
    const LuErrorCode described = target_.reader(describeMode, &info, path.c_str(), "", nullptr, nullptr);
    if (info.coordSys[0] == '\0') platform::copyText(info.coordSys, "CoordSys NonEarth Units \"m\"");
    {
        const harness::FileSizeLimit limit(largestGrid);
        result_ = target_.reader(importMode, &info, path.c_str(), output_.path("out.tab").c_str(), nullptr, nullptr);
    }

    const std::vector<std::string> written = output_.names();
    // This must come before the loop below, which removes the files that it reads.
    std::string fault = result_ == 0 ? faultOfOutput(info) : "";
    // Files go after a failure as well, or the next input would be blamed for them.
    for (const std::string& name : written) platform::removeFile(output_.path(name));
    if (result_ == 0 && described != 0) return "What cannot be described was imported";
    if (result_ != 0 && !written.empty()) return "A failed import left " + written.front();
    for (const LuErrorCode code : {described, result_}) {
        const auto isNumberOf = [code](LuErrorCode status) {
            return gridfile::messageNumber(code) == gridfile::messageNumber(status);
        };
        if (isNumberOf(gridfile::status::stepFailed)) return "An unforeseen exception was thrown";
        if (isNumberOf(gridfile::status::outOfMemory)) return "Memory ran out";
        if (isNumberOf(gridfile::status::noTemporarySpace)) return "More room was asked for than the file can fill";
    }
    return fault;
}

std::string Trial::writeInput(std::string_view bytes) const {
    // Some file systems wait for the disk when a file is written over.
    for (const std::string& name : input_.names()) platform::removeFile(input_.path(name));
    if (target_.reader == ImportSdtsArchive) return writeModules(input_.path("7001"), splitIntoModules(bytes));
    // CRC sheets are known by such a name, and the other readers don't mind it.
    const std::string path = input_.path("nm17.dat");
    platform::File(path, platform::OpenMode::Create).write(bytes);
    return path;
}

// The header must decode and pass its check before its type, storage and lattice are used.
std::string Trial::faultOfOutput(const IMPORTINFO& info) const {
    const std::string tablePath = output_.path("out.tab");
    if (!gridfile::RasterTable::read(tablePath)) return "The raster table does not read";
    const platform::File file(gridfile::GridPathFromRasterTable(tablePath), platform::OpenMode::Read);
    const auto header = gridfile::decodeHeader(gridfile::readHeaderImage(file));
    if (!header || checkHeader(*header, file.size()) != gridfile::GridFault::None) return "The grid is not sound";
    if (header->type == gridfile::GridType::Classified &&
        checkDictionary(readDictionary(file, *header), header->storage) != gridfile::GridFault::None) {
        return "The classes are not sound";
    }
    const gridfile::Lattice described{
        info.west, info.east, info.south, info.north, static_cast<int>(info.columns), static_cast<int>(info.rows)};
    return header->lattice == described ? "" : "The grid lies elsewhere than was described";
}

}  // namespace hostile
