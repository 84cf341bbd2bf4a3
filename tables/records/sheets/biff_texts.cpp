#include "tables/records/sheets/biff_texts.h"

#include <algorithm>
#include <utility>

#include "platform/code_page.h"
#include "tables/values/field_limits.h"

namespace tabrix {
namespace {

constexpr int continueRecord = 0x003C;
constexpr std::size_t longestText = maxCharWidth;

// Bits of a string's option byte.
constexpr int wideCharacters = 0x01;
constexpr int hasPhonetics = 0x04;
constexpr int hasRuns = 0x08;
constexpr std::size_t runSize = 4;

std::size_t characterSize(int options) {
    return (options & wideCharacters) != 0 ? 2 : 1;
}

/// Characters of one byte are the first 256 of Unicode.
void appendUnits(std::u16string& text, std::string_view bytes, std::size_t size) {
    for (std::size_t at = 0; at < bytes.size() && text.size() < longestText; at += size) {
        text += size == 2 ? platform::get16(&bytes[at]) : static_cast<std::uint8_t>(bytes[at]);
    }
}

std::string fitted(std::string text) {
    text.resize(CutText(text.c_str(), longestText).size());
    return text;
}

std::string fromUnicode(std::u16string_view text) {
    return fitted(nearestCharsetText(platform::utf16ToUtf8(text), CurrentCharset()));
}

/// Reads a record and its CONTINUE records as one.
class ContinuedRecord {
public:
    explicit ContinuedRecord(const SheetRecord& first) : record_(first) {}

    bool atEnd() const { return left() == 0 && record_.next().type() != continueRecord; }

    template <class Number>
    Number take() {
        if (left() == 0) advance();
        return record_.get<Number>(std::exchange(at_, at_ + sizeof(Number)));
    }

    void skip(std::size_t count) {
        for (; count > left(); advance()) count -= left();
        at_ += count;
    }

    /// Where characters go on in the next record, a new option byte tells their size.
    std::u16string takeCharacters(std::size_t count, int options) {
        std::u16string text;
        while (true) {
            const std::size_t size = characterSize(options);
            const std::size_t here = std::min(count, left() / size);
            appendUnits(text, record_.bytes(at_, here * size), size);
            at_ += here * size;
            count -= here;
            if (count == 0) return text;
            advance();
            options = take<std::uint8_t>();
        }
    }

private:
    std::size_t left() const { return record_.size() - at_; }

    void advance() {
        record_ = record_.next();
        at_ = 0;
        if (record_.type() != continueRecord) throw DamagedWorksheet();
    }

    SheetRecord record_;
    std::size_t at_ = 0;
};

}  // namespace

std::string BiffTextForm::read(const SheetRecord& record, std::size_t at, std::size_t count) const {
    if (count == 0) return {};
    // The rest of a very long text stands in the next record.
    count = std::min(count, 2 * longestText);
    if (level < BiffLevel::Biff8)
        return fitted(ConvertStringCharset(record.bytes(at, count), charset, CurrentCharset()));
    const std::size_t size = characterSize(record.byte(at));
    std::u16string text;
    appendUnits(text, record.bytes(at + 1, count * size), size);
    return fromUnicode(text);
}

std::size_t BiffTextForm::sizeOf(const SheetRecord& record, std::size_t at, std::size_t count) const {
    return level < BiffLevel::Biff8 ? count : 1 + count * characterSize(record.byte(at));
}

std::optional<CharsetId> charsetOfBook(int codePage) {
    // These two have numbers of their own in workbooks.
    constexpr int macRoman = 32768;
    constexpr int ansi = 32769;
    if (codePage == macRoman) return CharsetId::MacRoman;
    return codePage == ansi ? CharsetId::WindowsLatin1 : charsetOfCodePage(codePage);
}

std::vector<std::string> readSharedStrings(const SheetRecord& table) {
    ContinuedRecord input(table);
    input.skip(sizeof(std::uint32_t));  // how often cells use them
    std::vector<std::string> strings;
    for (auto count = input.take<std::uint32_t>(); count > 0 && !input.atEnd(); --count) {
        const std::size_t length = input.take<std::uint16_t>();
        const int options = input.take<std::uint8_t>();
        const std::size_t runs = (options & hasRuns) != 0 ? input.take<std::uint16_t>() : 0;
        const std::size_t phonetics = (options & hasPhonetics) != 0 ? input.take<std::uint32_t>() : 0;
        strings.push_back(fromUnicode(input.takeCharacters(length, options)));
        input.skip(runs * runSize + phonetics);
    }
    return strings;
}

}  // namespace tabrix
