#include "gridfile/operations/class_table.h"

namespace gridfile {

void ClassTable::assign(std::span<const ClassEntry> entries, bool withTexts) {
    classes_.clear();
    classes_.resize(1);
    items_.assign(1, nullptr);
    lowestFree_ = 1;
    dictionary_ = {.count = 0, .highest = 0, .numeric = dictionary_.numeric, .items = items_.data()};
    for (const ClassEntry& entry : entries) {
        if (entry.number != 0) put(entry.number, withTexts ? entry.text.c_str() : nullptr, entry.value, entry.colour);
    }
}

std::optional<std::uint16_t> ClassTable::add(const char* text, double value, Rgb colour, std::uint16_t highestAllowed) {
    while (lowestFree_ < items_.size() && items_[lowestFree_] != nullptr) ++lowestFree_;
    if (lowestFree_ > highestAllowed) return std::nullopt;
    const auto number = static_cast<std::uint16_t>(lowestFree_);
    put(number, text, value, colour);
    return number;
}

void ClassTable::setText(std::uint16_t number, const char* text) {
    OwnedClass& owned = *classes_[number];
    owned.text = text != nullptr ? text : "";
    owned.item.text = text != nullptr ? owned.text.c_str() : nullptr;
}

void ClassTable::setColour(std::uint16_t number, Rgb colour) {
    std::uint8_t* block = classes_[number]->item.colourBlock;
    block[1] = colour.red;
    block[2] = colour.green;
    block[3] = colour.blue;
}

void ClassTable::put(std::uint16_t number, const char* text, double value, Rgb colour) {
    if (number > dictionary_.highest) {
        classes_.resize(number + 1);
        items_.resize(number + 1);
        dictionary_.items = items_.data();
        dictionary_.highest = number;
    }
    if (!classes_[number]) {
        classes_[number] = std::make_unique<OwnedClass>();
        items_[number] = &classes_[number]->item;
        ++dictionary_.count;
    }
    items_[number]->value = value;
    setText(number, text);
    setColour(number, colour);
}

std::vector<ClassEntry> entriesOf(const ClassDictionary& dictionary) {
    std::vector<ClassEntry> entries;
    for (std::uint32_t number = 1; number <= dictionary.highest; ++number) {
        if (const ClassDictItem* item = dictionary.find(number)) {
            const char* text = item->text != nullptr ? item->text : "";
            entries.push_back({static_cast<std::uint16_t>(number), item->colour(), text, item->value});
        }
    }
    return entries;
}

}  // namespace gridfile
