// The library's string table: what readers say while they work.
#pragma once

#include <string_view>

namespace gridimport {

// The numbers are fixed and have gaps, so a new entry needs a number of its own and a case in
// LoadResourceText. Writing and WritingGrid are separate ids that share one text.
enum class TextId {
    Reading = 133,
    Writing = 134,
    MonaInconsistency = 136,
    MonaFormatError = 137,
    ConvertedFrom = 138,
    ReadingDem = 149,
    WritingGrid = 150,
    ReadingDted = 151,
    ReadingCrc = 154,
    ReadingGeosoft = 156,
    ReadingGsc = 157,
    ReadingOrdnanceSurvey = 158,
    ReadingAndWriting = 197,
};

/// The text of an id, as a pattern for platform::formatInserts.
constexpr std::string_view LoadResourceText(TextId id) {
    // A number without a case falls through to the empty text below. The views point to string
    // literals and stay valid for good. The caller must supply as many inserts as the pattern has:
    // ReadingAndWriting needs two, the others one, so that ReadingDem with in.dat becomes "Reading
    // DEM file in.dat".
    switch (id) {
        case TextId::Reading: return "Reading %1";
        case TextId::Writing:
        case TextId::WritingGrid: return "Writing %1";
        case TextId::MonaInconsistency: return "Inconsistency in MONA file at line %1.";
        case TextId::MonaFormatError: return "Format error in MONA file at line %1.";
        case TextId::ConvertedFrom: return "Converted from %1";
        case TextId::ReadingDem: return "Reading DEM file %1";
        case TextId::ReadingDted: return "Reading DTED file %1";
        case TextId::ReadingCrc: return "Reading CRC file %1";
        case TextId::ReadingGeosoft: return "Reading GeoSoft File %1";
        case TextId::ReadingGsc: return "Reading GSC File %1";
        case TextId::ReadingOrdnanceSurvey: return "Reading UK O.S. File %1";
        case TextId::ReadingAndWriting: return "Reading %1, Writing %2";
    }
    return {};
}

}  // namespace gridimport
