/*
 * Tells in which character set a dBASE file's texts are to be read, and hands that knowledge on to
 * a new file. One walk over field names and live records feeds both the UTF-8 vote and the choice
 * of a letter set. The ".cpg" decides about UTF-8 only when that walk meets nothing beyond ASCII.
 * For other files its code page comes first, then the header's language byte.
 */
#include "tables/records/dbf_letters.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "platform/file.h"
#include "platform/file_start.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/records/column_coding.h"
#include "tables/records/native_data_file.h"

namespace tabrix {
namespace {

constexpr std::size_t languageAt = 29;

struct Language {
    std::uint8_t byte;
    int codePage;
};

/// The bytes that programs still write. One that isn't here, above all 0, says nothing.
constexpr Language languages[] = {
    {0x01, 437}, {0x02, 850}, {0x03, 1252}, {0x04, 10000}, {0x08, 865},  {0x09, 437},  {0x0A, 850}, {0x0B, 437},
    {0x0D, 437}, {0x0E, 850}, {0x0F, 437},  {0x10, 850},   {0x11, 437},  {0x12, 850},  {0x13, 932}, {0x14, 850},
    {0x15, 437}, {0x16, 850}, {0x17, 865},  {0x18, 437},   {0x19, 437},  {0x1A, 850},  {0x1B, 437}, {0x1C, 863},
    {0x1D, 850}, {0x1F, 852}, {0x22, 852},  {0x23, 852},   {0x24, 860},  {0x25, 850},  {0x37, 850}, {0x40, 852},
    {0x4D, 936}, {0x4E, 949}, {0x4F, 950},  {0x50, 874},   {0x58, 1252}, {0x59, 1252}, {0x64, 852}, {0x66, 865},
    {0x67, 861}, {0x6B, 857}, {0x6C, 863},  {0x78, 950},   {0x79, 949},  {0x7A, 936},  {0x7B, 932}, {0x7C, 874},
    {0x87, 852}, {0x88, 857}, {0xC8, 1250}, {0xC9, 1251},  {0xCA, 1254}, {0xCB, 1253}, {0xCC, 1257}};

/// All that is asked for, of the header as of a ".cpg".
std::string startOf(const std::string& path) {
    constexpr std::size_t enough = 64;
    return platform::readableStartOfFile(path, enough);
}

/// "1251", "ANSI 1251", "cp1251", "ISO 88592" or "ISO-8859-2".
int codePageIn(std::string_view text) {
    std::string digits;
    // Digits are joined across gaps, so "ISO-8859-2" gives "88592"; without "8859" that leaves 2,
    // and 28590 + 2 is page 28592. Text without digits ends as 0.
    std::ranges::copy_if(text, std::back_inserter(digits), platform::isDigit);
    constexpr std::string_view iso = "8859";
    constexpr int firstIsoPage = 28590;
    const bool isIso = digits.starts_with(iso);
    const auto number =
        static_cast<int>(platform::parseInteger(isIso ? digits.substr(iso.size()) : digits).value_or(0));
    return isIso ? firstIsoPage + number : number;
}

/// The text of the ".cpg" that stands beside some files.
std::string pageOf(const std::string& path) {
    return startOf(platform::replaceExtension(path, ".cpg"));
}

/// Shows `visit` the names and texts that go beyond ASCII, until it answers false.
template <class Visit>
void visitForeignTexts(FileId& file, Visit visit) {
    const auto data = NativeDataFile::open(file, AccessMode::Read);
    for (const NativeFieldDesc& column : data->fields()) {
        if (!isAscii(column.name) && !visit(column.name)) return;
    }
    for (int number = 1; number <= data->recordCount(); ++number) {
        const char* at = data->read(number);
        // The whole record is tested first, so that one in plain ASCII is never split into
        // columns.
        if (*at == NativeDataFile::deletedMark || isAscii({at, data->recordLength()})) continue;
        // Steps over the deletion mark, which stands before the first column.
        ++at;
        for (const NativeFieldDesc& column : data->fields()) {
            // Columns have a fixed width and need no terminator, so the length is bounded by the
            // column.
            const std::string_view text(at, strnlen(at, column.length));
            if (column.type == 'C' && !isAscii(text) && !visit(text)) return;
            // Columns of other types must be stepped over too, or the later ones would be read
            // from the wrong place.
            at += column.length;
        }
    }
}

}  // namespace

bool isDbfInUtf8(FileId& file) {
    constexpr int enough = 100;
    int texts = 0;
    int soundTexts = 0;
    visitForeignTexts(file, [&](std::string_view text) {
        soundTexts += utf8In(text).empty() ? 0 : 1;
        // Ends the walk at the hundredth text, which bounds the cost for large files.
        return ++texts < enough;
    });
    // A strict majority decides: 51 sound texts of 100 suffice, 50 don't. The ".cpg" isn't asked
    // even when the answer is false.
    if (texts > 0) return 2 * soundTexts > texts;
    const std::string page = pageOf(file.path());
    return platform::findNoCase(page, "UTF") != page.npos || codePageIn(page) == 65001;
}

std::optional<LetterSet> lettersOfUtf8Dbf(const std::string& path, CharsetId preferred) {
    FileId file = RegisterFileNoCheck(path);
    if (!isDbfInUtf8(file)) return std::nullopt;
    LetterChoice letters;
    // Unlike the vote, this walk runs to the end, since any text may hold a letter that matters to
    // the choice.
    visitForeignTexts(file, [&](std::string_view text) {
        letters.add(utf8In(text));
        return true;
    });
    return letters.best(preferred);
}

std::optional<CharsetId> charsetOfDbf(const std::string& path) {
    if (const auto letters = lettersOfUtf8Dbf(path)) return letters->charset;
    if (const auto charset = charsetOfCodePage(codePageIn(pageOf(path)))) return charset;
    const std::string header = startOf(path);
    if (header.size() <= languageAt) return std::nullopt;
    // Without the cast, a byte such as 0xC9 could be negative as a char and never match its entry.
    const auto* language = std::ranges::find(languages, static_cast<std::uint8_t>(header[languageAt]), &Language::byte);
    return language == std::end(languages) ? std::nullopt : charsetOfCodePage(language->codePage);
}

bool keepDbfLetters(FileId& file, const std::string& workPath) {
    const std::string header = startOf(file.path());
    platform::File(workPath, platform::OpenMode::Update).writeAt(languageAt, &header.at(languageAt), 1);
    const bool isInUtf8 = isDbfInUtf8(file);
    // No language byte in the table stands for UTF-8, and an empty file has no texts to show it,
    // so the ".cpg" must.
    if (isInUtf8) platform::writeWholeFile(platform::replaceExtension(workPath, ".cpg"), "UTF-8");
    return isInUtf8;
}

}  // namespace tabrix
