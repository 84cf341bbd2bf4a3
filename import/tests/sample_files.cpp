/*
 * Builds small input files in memory, byte by byte, from structs whose fields the tests set. Text
 * goes into fixed columns with padded and formatted, binary numbers through word and elementBytes.
 * Counts, extents and checksums are mostly worked out from the data, so that a sample agrees with
 * itself until a test damages it with patched or replaced. The KVG reader also needs a handler,
 * which is entered in the registry here.
 */
#include "import/tests/sample_files.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/bytes.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "platform/text.h"

namespace samplefiles {
namespace {

using platform::formatted;

// Text longer than the size is not cut: the result grows, and the fields behind it shift.
std::string padded(std::string_view text, std::size_t size, char fill = ' ') {
    return patched(std::string(size, fill), 1, text);
}

// Two bytes, the high one first: 258 gives 1 and 2. Higher bits are dropped, which the checksum of
// Dted::bytes relies on.
std::string word(int value) {
    return {static_cast<char>(value >> 8), static_cast<char>(value)};
}

// Always 24 characters for a finite number with a two-digit exponent: 1.5 gives three blanks and
// 1.500000000000000D+00. Infinity has no E to replace and would throw.
std::string fortranReal(double value) {
    return replaced(formatted("%24.15E", value), "E", "D");
}

std::string demHeader(const Dem& dem) {
    std::string record = padded("BALD MOUNTAIN EAST - A NAME THAT IS LONG", 144);
    record += formatted("%6d%6d%6d%6d", 1, 1, dem.system, dem.zone);
    for (int i = 0; i < 15; ++i) record += fortranReal(0);
    record += formatted("%6d%6d%6d", dem.system == 0 ? 3 : 2, dem.elevationUnit, 4);
    // The corners go clockwise from the south-west, x before y.
    for (const double real : {dem.west, dem.south, dem.west, dem.north, dem.east, dem.north, dem.east, dem.south}) {
        record += fortranReal(real);
    }
    record += fortranReal(0) + fortranReal(9999) + fortranReal(0);
    // A test can let the header claim another number of profiles; 0 stands for the true one.
    const int profiles = dem.toldProfiles != 0 ? dem.toldProfiles : static_cast<int>(dem.profiles.size());
    record += formatted("%6d%12.5E%12.5E%12.5E%6d%6d", 0, dem.xStep, dem.yStep, dem.zStep, 1, profiles);
    return padded(record, 888) + dem.datums;
}

/// The records before the first column, without their ends.
std::vector<std::string> ntfHeaders(const Ntf& ntf) {
    // Nodes lie on both edges, so three columns, 50 apart, are 100 wide.
    const int width = 50 * (static_cast<int>(ntf.columns.size()) - 1);
    const int height = 50 * (ntf.rows - 1);
    // A record ends in 1 when a "00" record carries it on, and in 0 when it is complete. The
    // end-of-record character is declared at position 63, where a blank stands for the percent
    // sign.
    std::vector<std::string> records{
        padded("01ORDNANCE SURVEY", 62) + (ntf.endOfRecord == '%' ? ' ' : ntf.endOfRecord) + " 0",
        padded("02TERRAIN", 78) + '1', padded("00", 60) + '0'};
    // Without this record the heights are zLength wide, and addNtfColumn must choose the same
    // width.
    if (ntf.heightWidth != 0) records.push_back(formatted("03GRIDVAL   %03dheights 0", ntf.heightWidth));
    records.insert(records.end(), {"03X_COORD   008easting 1", "00of a node 0", "040001terrain 1", "00model 0"});
    // In the plane layout the multiplier and datum here are neutral, because addNtfColumn writes
    // the real ones with each column.
    records.push_back(formatted("07SU12      21%05d2%s%05d2%s%010d%010d%010d1", 6, "0000001000", ntf.zLength,
                                ntf.planeLayout ? "0000001000" : ntf.multiplier.c_str(), 400000, 120000,
                                ntf.planeLayout ? 0 : ntf.datum));
    records.push_back(padded(formatted("00%010d%010d%010d%010d", 0, 0, width, height), 76) +
                      (ntf.planeLayout ? '0' : '1'));
    if (ntf.planeLayout) {
        const auto corners = [&](int x1, int x2, int y) {
            return formatted("%06d%06d%0*d%06d%06d1", 400000 + x1, 120000 + y, ntf.zLength, 0, 400000 + x2, 120000 + y);
        };
        records.push_back(formatted("50%010d%04zu%04d0001", 1, ntf.columns.size(), ntf.rows) + corners(0, width, 0));
        records.insert(records.end(), {"00" + corners(width, 0, height), "00 1", "00 0"});
    } else {
        records.insert(records.end(), {"00more 1", "00and more 0"});
        records.push_back(
            formatted("50%010d%06d%06d%08zu%08d%04d%04d0", 1, 0, 0, ntf.columns.size(), ntf.rows, 50, 50));
    }
    return records;
}

void addNtfColumn(const Ntf& ntf, const std::vector<int>& heights, std::vector<std::string>& records) {
    const int width = ntf.heightWidth != 0 ? ntf.heightWidth : ntf.zLength;
    std::string record = padded("51", 18, '0');
    if (ntf.planeLayout) {
        records.push_back(padded("51", 55, '0') + formatted("%010d%s1", ntf.datum, ntf.multiplier.c_str()));
        records.push_back(padded("00", 10, '0') + '1');
        record = "00";
    }
    for (const int height : heights) {
        // A full record is closed with 1 and carried on in a new "00" record. With heights of four
        // characters, 15 fit after the 18 of the first record and 19 after the 2 of a later one.
        if (record.size() + width > 78) records.push_back(std::exchange(record, "00") + '1');
        record += formatted("%0*d", width, height);
    }
    records.push_back(record + '0');
}

template <class Element>
std::string elementBytes(double value) {
    std::string bytes(sizeof(Element), '\0');
    platform::put<Element>(bytes.data(), static_cast<Element>(value));
    return bytes;
}

}  // namespace

// Positions count from 1. The length stays the same unless the text runs past the end.
std::string patched(std::string file, std::size_t position, std::string_view text) {
    return file.replace(position - 1, text.size(), text);
}

// Changes the first occurrence. If there is none, string::replace throws, so a test cannot go on
// with an undamaged file by mistake.
std::string replaced(std::string file, std::string_view from, std::string_view to) {
    return file.replace(file.find(from), from.size(), to);
}

// The first profile starts one step further north than the others, at 4000050 against 4000020, so
// its heights must be placed by their y and not by their index.
Dem Dem::onUtm() {
    return {.system = 1,
            .zone = 17,
            .west = 499990,
            .east = 500075,
            .south = 4000005,
            .north = 4000090,
            .xStep = 30,
            .yStep = 30,
            .profiles = {{500010, 4000050, {1, 2}}, {500040, 4000020, {3, 4, 5}}, {500070, 4000020, {6}}}};
}

std::string Dem::bytes() const {
    const auto record = [this](const std::string& text) { return padded(text, 1024) + lineEnd; };
    std::string file = record(demHeader(*this));
    int column = 0;
    for (const DemProfile& profile : profiles) {
        std::string text = formatted("%6d%6d%6zu%6d", 1, ++column, profile.elevations.size(), 1);
        for (const double real : {profile.x, profile.y, profile.localDatum, 0.0, 9999.0}) text += fortranReal(real);
        for (const int elevation : profile.elevations) {
            // The profile's head takes 144 characters, which leaves room for 146 elevations; later
            // records hold 170. An elevation is never split between two records.
            if (text.size() + 6 > 1024) {
                file += record(text);
                text.clear();
            }
            text += formatted("%6d", elevation);
        }
        file += record(text);
    }
    return file;
}

std::string Dted::bytes() const {
    std::string file;
    for (const std::string& label : labels) file += padded(label + '1', 80);
    const std::string identification = patched(padded("DSIU", 648), 186, origin);
    file += patched(identification, 265, formatted("0000000.0%04d%04d", latitudeInterval, longitudeInterval));
    if (hasAccuracy) file += padded("ACC", 2700);
    // The intervals divide 36000 and both edges are written: an interval of 9000 gives five
    // meridians, 0 to 4.
    for (int meridian = 0; meridian <= 36000 / longitudeInterval; ++meridian) {
        std::string record = word(0xAA00) + word(meridian) + word(meridian) + word(0);
        for (int post = 0; post <= 36000 / latitudeInterval; ++post) {
            const int value = height(meridian, post);
            // Heights are stored as sign and magnitude, not as two's complement: -5 becomes
            // 0x8005.
            record += word(std::abs(value) | (value < 0 ? 0x8000 : 0));
        }
        int checksum = 0;
        // Bytes are summed as unsigned; where char is signed, those from 0x80 up would otherwise
        // be subtracted.
        for (const char byte : record) checksum += static_cast<std::uint8_t>(byte);
        file += record + word(checksum >> 16) + word(checksum);
    }
    return file;
}

std::string Ntf::bytes() const {
    std::vector<std::string> records = ntfHeaders(*this);
    for (const std::vector<int>& heights : columns) addNtfColumn(*this, heights, records);
    records.emplace_back("99End of volume 0");
    std::string file;
    for (const std::string& record : records) file += record + endOfRecord + lineEnd;
    return file;
}

std::string Crc::bytes() const {
    std::string file(6144, '\0');
    for (const CrcBlock& block : blocks) {
        // The index starts after four words and has 100 entries to a row. Block row 1, column 1 is
        // word 105, hence position 211.
        file = patched(file, 2 * (4 + 100 * block.indexRow + block.indexColumn) + 1, word(block.record));
    }
    const int records = std::ranges::max(blocks, {}, &CrcBlock::record).record;
    file = patched(file, 6143, word(records));
    // The 6144 bytes above are as long as six records of 1024, so the samples begin with record 7.
    // Records that no block names are written too, to keep the later ones in place.
    for (int record = 7; record <= records; ++record) {
        for (int i = 0; i < 512; ++i) file += word(sample(record, i / 16, i % 16));
    }
    return file;
}

std::string Geosoft::bytes() const {
    std::string file;
    for (const int integer : {elementSize, storageKind, elementsPerVector, vectors, orientation}) {
        file += elementBytes<std::int32_t>(integer);
    }
    for (const double real : {elementSpacing, 10.0, 1000.0, 2000.0, rotation, zBase, zMultiplier}) {
        file += elementBytes<double>(real);
    }
    file = padded(file + padded("Total field", 48), 512, '\0');
    for (const double element : elements) {
        const bool isReal = elementSize == 4 && storageKind == 2;
        // Integers of any size up to eight bytes are cut from the front of the 64-bit form.
        file += isReal ? elementBytes<float>(element) : elementBytes<std::int64_t>(element).substr(0, elementSize);
    }
    return file;
}

// The entry is one for the whole machine and stays after the test; a call with another version
// replaces it. Version 2 leads to modules/kvg2 below the program's folder.
void installKvgHandler(int version) {
    platform::RegKey::create(platform::RegRoot::Machine, R"(Software\Kestova\Kestova\Professional)")
        .setText("ProgramDirectory", platform::programFolder() + "modules/kvg" + std::to_string(version));
}

}  // namespace samplefiles
