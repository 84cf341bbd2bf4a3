/*
 * Reads and changes settings through one Store for each settings file, which holds a RegistryTree
 * and the changes not yet written. A RegKey is little more than a root, a path and a mark that it
 * changed something. Its reads go to Store::tree, which loads the file again when its stamp
 * differs. Its changes are queued as functions that run at once on the tree and again after each
 * load. Closing a changed key calls flush, which loads the file under a lock, replays the queue
 * and writes the result.
 */
#include "platform/registry.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdio>
#include <mutex>
#include <tuple>
#include <utility>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/registry_tree.h"
#include "platform/system.h"
#include "platform/text.h"

namespace platform {
namespace {

using Reporter = std::function<void(const std::string&)>;

/// Guards the stores and the reporter. Recursive, since a reporter may read settings.
std::recursive_mutex registryMutex;

// Kept on the heap and never freed, so that a key closed from a static destructor can still
// report.
Reporter& reporter() {
    static auto* function = new Reporter;
    return *function;
}

void report(const std::string& message) {
    const std::lock_guard lock(registryMutex);
    if (reporter())
        reporter()(message);
    else
        std::fprintf(stderr, "%s\n", message.c_str());
}

/// The file of one root, and the changes of this process that haven't reached it yet.
class Store {
public:
    using Change = std::function<void(RegistryTree&)>;

    static Store& of(RegRoot root) {
        // Never destroyed: libraries save their settings from static destructors.
        static auto& stores = *new std::map<std::string, Store>;
        // Worked out at each call, so another settings folder leads to another store. The
        // references handed out stay valid, since map entries don't move.
        const std::string path = settingsFolder() + (root == RegRoot::User ? "user.settings" : "machine.settings");
        return stores.try_emplace(path, path).first->second;
    }

    explicit Store(std::string path) : path_(std::move(path)) {}

    /// The file as it is now, with the changes made. A file that cannot be read is reported and counts as empty.
    const RegistryTree& tree() {
        // loadedStamp_ is empty at first, so the first read loads. A missing file has a stamp too,
        // all zeros, and isn't loaded again until it appears.
        if (stamp() == loadedStamp_) return tree_;
        try {
            // A damaged file goes straight to save, which reads it once more under the lock, as
            // another process may have replaced it meanwhile.
            if (!load()) save();
        } catch (const FileError& error) {
            report(error.what());
        }
        return tree_;
    }

    // Runs the change now for the readers in this process and keeps it for replay. A change must
    // therefore cope with a tree in which its key is missing.
    void change(Change change) {
        change(tree_);
        pending_.push_back(std::move(change));
    }

    void flush() {
        if (pending_.empty()) return;
        try {
            save();
        } catch (const FileError&) {
            pending_.clear();
            // Without this the stamp could still match, and readers would go on seeing the dropped
            // changes in tree_.
            loadedStamp_.reset();
            throw;
        }
    }

private:
    using Stamp = std::tuple<ino_t, off_t, time_t, long>;

    Stamp stamp() const {
        struct stat status{};
        stat(path_.c_str(), &status);
        return {status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
    }

    /// False when the file is damaged.
    bool load() {
        // Taken before the file is read: a write that comes in between leaves an outdated stamp
        // here, and the next read loads again. Taken afterwards, it would hide that write.
        loadedStamp_ = stamp();
        RegistryTree stored;
        const bool sound = !fileExists(path_) || stored.parse(readWholeFile(path_));
        tree_ = std::move(stored);
        // Replayed in the order in which they were made, so a value that was set and then deleted
        // ends up deleted.
        for (const Change& change : pending_) change(tree_);
        return sound;
    }

    void save() {
        makeFolders(folderOf(path_));
        // The lock is a file of its own beside the settings, "user.lock" for "user.settings". It
        // is held from the load to the write, so that no other save that takes it falls between
        // the two.
        File lock(replaceExtension(path_, ".lock"), OpenMode::OpenOrCreate);
        while (flock(lock.descriptor(), LOCK_EX) != 0 && errno == EINTR) continue;

        const std::string aside = load() ? "" : putAside();
        writeWholeFile(path_, tree_.text());
        pending_.clear();
        // Marks this write as known, so that the next read doesn't load it again.
        loadedStamp_ = stamp();
        // Let go before the report: flock counts for each opening of the file, so a reporter that
        // saves settings would wait for this very lock without end.
        lock.close();
        if (!aside.empty())
            report("The settings in " + path_ + " were damaged. Those that could be read stay in use; the file as it " +
                   "was is kept as " + aside + ".");
    }

    // Copies the file, which stays in place until save writes it anew. The first free number is
    // taken: where ".damaged-1" exists, the copy becomes ".damaged-2".
    std::string putAside() const {
        for (int number = 1;; ++number) {
            std::string aside = path_ + ".damaged-" + std::to_string(number);
            if (fileExists(aside)) continue;
            copyFile(path_, aside);
            return aside;
        }
    }

    std::string path_;
    RegistryTree tree_;
    std::vector<Change> pending_;
    std::optional<Stamp> loadedStamp_;
};

// Gives a path the form that the tree needs, without "\" at its ends or doubled: "Software" and
// "\Kestova\\Lumatra\" give "Software\Kestova\Lumatra".
std::string keyPath(std::string_view parent, std::string_view path) {
    std::string joined(parent);
    for (const std::string_view name : split(path, '\\'))
        if (!name.empty()) joined.append(joined.empty() ? "" : "\\").append(name);
    return joined;
}

std::optional<RegistryTree::Entry> findEntry(RegRoot root, const std::string& path, std::string_view name) {
    const std::lock_guard lock(registryMutex);
    const RegistryTree::Entries* entries = Store::of(root).tree().find(path);
    if (!entries) return std::nullopt;
    const auto entry = entries->find(name);
    if (entry == entries->end()) return std::nullopt;
    // A copy, since a later load replaces the tree, and a pointer into it would dangle once the
    // mutex is free.
    return entry->second;
}

void change(RegRoot root, Store::Change change) {
    const std::lock_guard lock(registryMutex);
    Store::of(root).change(std::move(change));
}

// The function holds copies of what it needs, as it may run again after the caller's views are
// gone. Through make it also brings back a key that another program has deleted meanwhile.
Store::Change setting(const std::string& path, std::string_view name, RegType type, std::string bytes) {
    return [path, name = std::string(name), entry = RegistryTree::Entry{type, std::move(bytes)}](RegistryTree& tree) {
        tree.make(path)[name] = entry;
    };
}

}  // namespace

// A key that was just made counts as changed, so that it is saved even when it gets no values.
RegKey::RegKey(RegRoot root, std::string path, bool created)
    : root_(root), path_(std::move(path)), created_(created), changed_(created) {}

// Takes over the duty to save, so the destructor of the key moved from does nothing.
RegKey::RegKey(RegKey&& other) noexcept
    : root_(other.root_),
      path_(std::move(other.path_)),
      created_(other.created_),
      changed_(std::exchange(other.changed_, false)) {}

RegKey::~RegKey() {
    try {
        close();
    } catch (const std::exception& error) {
        report(std::string("The settings could not be saved. ") + error.what());
    }
}

std::optional<RegKey> RegKey::open(RegRoot root, std::string_view path) {
    const std::lock_guard lock(registryMutex);
    std::string full = keyPath("", path);
    if (!Store::of(root).tree().find(full)) return std::nullopt;
    return RegKey(root, std::move(full), false);
}

RegKey RegKey::create(RegRoot root, std::string_view path) {
    // Held over both the look and the change, so that two threads can't both find the key missing
    // and both count as its maker. open and change lock it again, which a recursive mutex allows.
    const std::lock_guard lock(registryMutex);
    if (std::optional<RegKey> present = open(root, path)) return std::move(*present);
    const std::string full = keyPath("", path);
    change(root, [full](RegistryTree& tree) { tree.make(full); });
    return {root, full, true};
}

std::optional<RegKey> RegKey::open(std::string_view path) const {
    return open(root_, keyPath(path_, path));
}

RegKey RegKey::create(std::string_view path) const {
    return create(root_, keyPath(path_, path));
}

std::optional<RegType> RegKey::type(std::string_view name) const {
    const auto entry = findEntry(root_, path_, name);
    if (!entry) return std::nullopt;
    return entry->type;
}

std::optional<std::int32_t> RegKey::number(std::string_view name) const {
    const auto entry = findEntry(root_, path_, name);
    if (!entry || entry->type != RegType::Number) return std::nullopt;
    return get<std::int32_t>(entry->bytes.data());
}

std::optional<std::string> RegKey::text(std::string_view name) const {
    const auto entry = findEntry(root_, path_, name);
    if (!entry || entry->type != RegType::Text) return std::nullopt;
    return entry->bytes;
}

std::optional<Bytes> RegKey::binary(std::string_view name) const {
    const auto entry = findEntry(root_, path_, name);
    if (!entry) return std::nullopt;
    Bytes bytes(entry->bytes.begin(), entry->bytes.end());
    // The text "abc" gives four bytes.
    if (entry->type == RegType::Text) bytes.push_back(0);
    return bytes;
}

void RegKey::setNumber(std::string_view name, std::int32_t value) {
    std::string bytes(sizeof value, '\0');
    put<std::int32_t>(bytes.data(), value);
    change(root_, setting(path_, name, RegType::Number, std::move(bytes)));
    changed_ = true;
}

void RegKey::setText(std::string_view name, std::string_view value) {
    change(root_, setting(path_, name, RegType::Text, std::string(value)));
    changed_ = true;
}

void RegKey::setBinary(std::string_view name, std::span<const std::uint8_t> value) {
    change(root_, setting(path_, name, RegType::Binary, std::string(value.begin(), value.end())));
    changed_ = true;
}

std::vector<std::string> RegKey::subkeys() const {
    const std::lock_guard lock(registryMutex);
    return Store::of(root_).tree().subkeys(path_);
}

std::vector<std::string> RegKey::valueNames() const {
    const std::lock_guard lock(registryMutex);
    std::vector<std::string> names;
    if (const RegistryTree::Entries* entries = Store::of(root_).tree().find(path_))
        for (const auto& entry : *entries) names.push_back(entry.first);
    return names;
}

void RegKey::deleteValue(std::string_view name) {
    change(root_, [path = path_, name = std::string(name)](RegistryTree& tree) {
        // make would bring a missing key into being, so find is asked first.
        if (tree.find(path)) tree.make(path).erase(name);
    });
    changed_ = true;
}

void RegKey::deleteSubkey(std::string_view name) {
    const std::string path = keyPath(path_, name);
    // A name that is empty or only "\" leads to this key's own path, which must not be deleted
    // from here.
    if (path == path_) return;
    change(root_, [path](RegistryTree& tree) { tree.remove(path); });
    changed_ = true;
}

void RegKey::close() {
    // Cleared before the flush, so that the destructor doesn't try again after a failure. flush
    // writes the waiting changes of the whole root, not just those of this key.
    if (!std::exchange(changed_, false)) return;
    const std::lock_guard lock(registryMutex);
    Store::of(root_).flush();
}

void setRegistryReporter(Reporter function) {
    const std::lock_guard lock(registryMutex);
    reporter() = std::move(function);
}

}  // namespace platform
