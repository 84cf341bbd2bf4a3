/*
 * Checks index files byte for byte and by behaviour: how values become key bytes, what a new,
 * filled and emptied file holds, which altered headers are refused, and whether long runs of
 * inserts and erases keep the tree right. The fixture holds one open index file; content() commits
 * it and returns its bytes, after which beginChange() has to come before the next change. A
 * separate reader follows the page links in those bytes without the library's tree code, and what
 * it finds is compared with a plain sorted set.
 */
#include "tables/index/index_file.h"

#include <random>
#include <set>

#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

using enum FieldType;
using platform::get16;
using platform::get32;
using Entries = std::vector<std::pair<IndexKey, std::int32_t>>;

constexpr std::size_t pageSize = 512;

IndexKey keyOf(FieldType type, std::string_view text, int width = 4) {
    IndexKey key(IndexKeySize(type, width));
    EXPECT_TRUE(StoreValueInField(valueOf(type, text), type, 1, key));
    return key;
}

/// Reads the file's bytes as another program would: level by level along the pages' links.
class FileWalker {
public:
    explicit FileWalker(std::string bytes) : bytes_(std::move(bytes)) {}

    // Slot 1 starts at byte 48. A slot holds the root's offset in 4 bytes, the most entries of a
    // page in 2, then height and key length in 1 each. The walk starts from a made-up level whose
    // single entry points to the root; each round replaces the level by the entries of the pages
    // it points to, so a tree of height 1 takes one round and yields keys with row numbers.
    Entries walkTree(int number) {
        const char* slot = &bytes_[32 + 16 * number];
        maxEntries_ = get16(slot + 4);
        keyLength_ = static_cast<std::uint8_t>(slot[7]);
        Entries level{{IndexKey(keyLength_), get32(slot)}};
        for (int height = slot[6] - 1; height >= 0; --height) level = walkLevel(level);
        return level;
    }

    /// After all trees were walked.
    void expectEveryOtherPageIsFree() {
        // Follows the free list from header byte 8 through the link at byte 8 of each free page. A
        // page seen before belongs to a tree or closes a loop, so the insert fails and the walk
        // stops.
        for (std::uint32_t page = get32(&bytes_[8]); page != 0; page = get32(&bytes_.at(page + 8))) {
            ASSERT_TRUE(seen_.insert(page).second);
        }
        // The extra one is the header page, which is in no tree and not in the free list.
        EXPECT_EQ((seen_.size() + 1) * pageSize, bytes_.size());
    }

private:
    Entries walkLevel(const Entries& above) {
        Entries entries;
        for (std::size_t i = 0; i < above.size(); ++i) {
            const char* page = &bytes_.at(above[i].second);
            EXPECT_TRUE(seen_.insert(above[i].second).second);
            // The pages of one level are linked both ways in key order, even across different
            // parents, with 0 at either end.
            EXPECT_EQ(get32(page + 4), i == 0 ? 0 : above[i - 1].second);
            EXPECT_EQ(get32(page + 8), i + 1 == above.size() ? 0 : above[i + 1].second);
            EXPECT_LE(get32(page), maxEntries_);
            // A page alone on its level may hold any number down to 0. Otherwise at least half
            // plus one is needed: 31 where the maximum is 61.
            EXPECT_GE(get32(page), above.size() == 1 ? 0 : maxEntries_ / 2 + 1);
            // The entry above repeats the first key of its page, except for the leftmost page,
            // whose key above need not match.
            EXPECT_TRUE(i == 0 || IndexKey(page + 12, page + 12 + keyLength_) == above[i].first);
            for (std::size_t n = 0; n < get32(page); ++n) {
                const char* entry = page + 12 + n * (keyLength_ + 4);
                entries.emplace_back(IndexKey(entry, entry + keyLength_), get32(entry + keyLength_));
            }
        }
        return entries;
    }

    std::string bytes_;
    std::size_t maxEntries_ = 0;
    std::size_t keyLength_ = 0;
    std::set<std::uint32_t> seen_;
};

class IndexFiles : public DataFixture {
protected:
    std::string content() {
        if (file) file->commit();
        return folder.read("t.IND");
    }

    void create() {
        file.reset();
        file = IndexFile::CreateIndexFile(RegisterFile(folder.path("t.IND")));
    }

    // The argument is complete before the old file is let go, so open(content()) saves and reloads
    // the current file. On success a change has already begun.
    bool open(const std::string& bytes) {
        file.reset();
        file = IndexFile::OpenIndexFile(RegisterFile(folder.write("t.IND", bytes)), AccessMode::Update);
        if (file) file->beginChange();
        return file != nullptr;
    }

    std::unique_ptr<IndexFile> file;
};

TEST_F(IndexFiles, KeyBytes) {
    // The bytes sort like the values. Signed numbers are stored high byte first with the sign bit
    // flipped, so -1 becomes 7F FF FF FF and stays below 0. A negative Float has all its bits
    // inverted, while -0 gets the key of 0. Char keys lose case and accent, are cut to the width
    // and end in zeros instead of blanks. Decimal 0.52 gives the bytes of 0.5.
    const struct {
        FieldType type;
        const char* text;
        IndexKey key;
    } cases[] = {
        {Char, "\xE9z ", {'E', 'Z', 0, 0}},
        {Char, "abcdef", {'A', 'B', 'C', 'D'}},
        {Integer, "-1", {0x7F, 0xFF, 0xFF, 0xFF}},
        {Smallint, "258", {0x81, 2}},
        {Logical, "T", {0x80, 1}},
        {LargeInt, "1", {0x80, 0, 0, 0, 0, 0, 0, 1}},
        {Float, "-0.5", {0x40, 0x1F, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}},
        {Float, "-0", {0x80, 0, 0, 0, 0, 0, 0, 0}},
        {Decimal, "0.52", {0xBF, 0xE0, 0, 0, 0, 0, 0, 0}},
        {Date, "20090517", {7, 0xD9, 5, 17}},
        {Time, "", {0x7F, 0xFF, 0xFF, 0xFF}},
        {DateTime, "20090517000000001", {0x87, 0xD9, 5, 17, 0x80, 0, 0, 1}},
    };
    for (const auto& [type, text, key] : cases) EXPECT_EQ(keyOf(type, text), key) << text;
}

TEST_F(IndexFiles, FileBytes) {
    const auto page = [](const std::string& start) { return start + std::string(pageSize - start.size(), '\0'); };
    const auto header = [](int slots) {
        return bytesOf({0xF8, 0xE8, 0x71, 1, 100, 0, 0, 2, 0, 0, 0, 0, slots, 0, 0xE7, 0x15, 10, 0, 0x1D, 0x61}) +
               std::string(28, '\0');
    };
    create();
    EXPECT_EQ(content(), page(header(0)));

    file->beginChange();
    // An open change zeroes the first bytes on disk until the commit puts them back;
    // HeadersAreChecked shows that a zero there is refused.
    EXPECT_EQ(get32(folder.read("t.IND").data()), 0U);
    file->AddIndexToFile(1, IndexEntries(4));
    // Equal keys are ordered by row, so 5 and then 3 are stored as 3, 5.
    for (const int row : {5, 3}) file->tree(1).insert(keyOf(Integer, "1").data(), row);
    EXPECT_EQ(content(), page(header(1) + bytesOf({0, 2, 0, 0, 61, 0, 1, 4})) +
                             page(bytesOf({2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) +
                                  bytesOf({0x80, 0, 0, 1, 3, 0, 0, 0, 0x80, 0, 0, 1, 5, 0, 0, 0})));

    file->beginChange();
    file->DropIndexFromFile(1);
    // Dropping the last tree gives its page back to the disk, not to the free list.
    EXPECT_EQ(content().size(), pageSize);
}

TEST_F(IndexFiles, HeadersAreChecked) {
    create();
    file->AddIndexToFile(1, IndexEntries(4));
    const std::string sound = content();
    // Each case overwrites bytes of a good file. With 30 slots the last would start at 32 + 16 *
    // 30 = 512, past the header page; 63 entries of 8 bytes after the 12 bytes of a page head need
    // 516 bytes. Error 0 means that opening gave no file but reported nothing.
    const struct {
        std::size_t at;
        std::string bytes;
        int error;  // -1 when it opens
    } cases[] = {
        {0, bytesOf({0}), 972},         {4, bytesOf({101}), 972},
        {4, bytesOf({200}), -1},        {6, bytesOf({0, 1}), 972},
        {12, bytesOf({30}), 972},       {52, bytesOf({63}), 972},
        {54, bytesOf({33}), 972},       {55, bytesOf({0}), 972},
        {14, bytesOf({0xB5, 0xA3}), 0}, {14, bytesOf({0xD8, 0xFF, 0, 0, 0, 0}), -1},
        {14, bytesOf({0, 0}), -1},
    };
    for (const auto& [at, bytes, error] : cases) {
        bool opened = false;
        const int refusal = errorOf([&] { opened = open(std::string(sound).replace(at, bytes.size(), bytes)); });
        EXPECT_EQ(opened ? -1 : refusal, error) << at;
    }
}

TEST_F(IndexFiles, EqualKeysInAnyOrderOfRowsAreFound) {
    create();
    IndexEntries entries(4);
    const IndexKey key = keyOf(Integer, "7");
    // 77 and 500 have no common factor, so each row from 1 to 500 comes once, in scattered order.
    // The single key fills several pages, and erase() has to find the row among them.
    for (int i = 0; i < 500; ++i) entries.add(key, i * 77 % 500 + 1);
    file->AddIndexToFile(1, entries);
    for (int row = 1; row <= 500; ++row) ASSERT_TRUE(file->tree(1).erase(key.data(), row));
    EXPECT_FALSE(file->tree(1).contains(key.data()));
}

TEST_F(IndexFiles, RandomChangesKeepASoundTreeOfTheRightEntries) {
    std::mt19937 random(3);
    for (const auto& [keyLength, variety] : {std::pair(2, 3), {4, 100000}, {10, 200}, {70, 50}, {128, 100000}}) {
        const auto randomKey = [&, keyLength = keyLength, variety = variety] {
            // At most variety different keys come out. With a variety of 3, most entries differ in
            // their row alone.
            std::mt19937_64::result_type bits = random() % variety * 0x9E3779B97F4A7C15;
            IndexKey key(keyLength);
            for (std::size_t at = 0; at < key.size(); at += 9, bits >>= 3) key[at] = bits % 4;
            key.back() = static_cast<std::uint8_t>(bits);
            return key;
        };
        std::set<Entries::value_type> expected;
        IndexEntries initial(keyLength);
        for (int row = 1; row <= 1000; ++row) initial.add(expected.emplace(randomKey(), row).first->first, row);
        initial.sort();
        create();
        file->AddIndexToFile(1, initial);
        // Dropping the first tree leaves free pages in front of the second, which can then be
        // reused as it grows.
        file->AddIndexToFile(2, initial);
        file->DropIndexFromFile(1);

        // The shares make the tree grow, hold its size and shrink. At 0 every step erases, and
        // 3750 of the 4000 aim at an entry that exists.
        for (const unsigned insertsInTen : {8, 5, 0, 9, 2}) {
            for (int step = 0; step < 4000; ++step) {
                Entries::value_type entry{randomKey(), random() % 100000 + 1};
                IndexTree tree = file->tree(2);
                if (random() % 10 < insertsInTen) {
                    if (expected.insert(entry).second) tree.insert(entry.first.data(), entry.second);
                    continue;
                }
                const auto near = expected.lower_bound(entry);
                // A random entry seldom exists, so the next one in order is taken, or the first
                // when none follows. Every 16th step keeps the random entry to try erasing what is
                // probably absent.
                if (step % 16 != 0 && !expected.empty()) entry = near != expected.end() ? *near : *expected.begin();
                ASSERT_EQ(tree.erase(entry.first.data(), entry.second), expected.erase(entry) == 1);
            }
            FileWalker walker(content());
            ASSERT_TRUE(walker.walkTree(2) == Entries(expected.begin(), expected.end())) << keyLength;
            walker.expectEveryOtherPageIsFree();
            ASSERT_TRUE(open(content()));
        }
    }
}

}  // namespace
}  // namespace tabrix
