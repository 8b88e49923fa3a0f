/*
 * Writes, compares and hashes the element tree. Arrays and objects do this by calling the same
 * virtual methods on their children, so those pointers must not be null. Numbers, booleans, nulls,
 * arrays and objects compare by content, but strings by identity: two arrays read from ["a"]
 * separately are unequal. An object holds a list of members and an index into it, which Add,
 * Remove and Clear change together.
 */
#include "core/JsonElement.h"

#include <algorithm>
#include <stdexcept>

#include "base/Format.h"

namespace Json::Analysis {

template <class T>
static bool SameValue(const T& element, const JsonElement& other) {
    // The cast gives null for another type, so the number 1 doesn't equal true.
    auto* typed = dynamic_cast<const T*>(&other);
    return typed && typed->Value == element.Value;
}

// As it stands inside an object or an array.
static std::string Nested(const JsonElement& element) {
    std::string text = element.ToString();
    return dynamic_cast<const JsonString*>(&element) ? '"' + text + '"' : text;
}

std::string JsonNumber::ToString() const { return base::Format("{0}", Value); }
bool JsonNumber::Equals(const JsonElement& other) const { return SameValue(*this, other); }
bool JsonBoolean::Equals(const JsonElement& other) const { return SameValue(*this, other); }
bool JsonNull::Equals(const JsonElement& other) const { return dynamic_cast<const JsonNull*>(&other); }

std::string JsonArray::ToString() const {
    std::string text = "[";
    for (const auto& element : elements) {
        // Anything longer than the opening bracket means an element came before. Even an empty
        // string adds its two quotes, so the length is a reliable sign.
        if (text.size() > 1) text += ',';
        text += Nested(*element);
    }
    return text + ']';
}

bool JsonArray::Equals(const JsonElement& other) const {
    auto* array = dynamic_cast<const JsonArray*>(&other);
    // With both ends given, std::equal also compares the lengths: [1] and [1,2] are unequal.
    return array && std::equal(begin(), end(), array->begin(), array->end(),
                               [](const auto& a, const auto& b) { return a->Equals(*b); });
}

size_t JsonArray::GetHashCode() const {
    size_t hash = 0;
    // XOR ignores order, so [1,2] and [2,1] share a hash though they are unequal. Equal arrays
    // still hash alike, which is what a hash has to keep.
    for (const auto& element : elements) hash ^= element->GetHashCode();
    return hash;
}

void JsonArray::Insert(size_t index, JsonElementPtr element) {
    // An index equal to the count is allowed and appends; RemoveAt refuses it.
    if (index > elements.size()) throw std::out_of_range("JsonArray::Insert");
    elements.insert(elements.begin() + ptrdiff_t(index), std::move(element));
}

void JsonArray::RemoveAt(size_t index) {
    if (index >= elements.size()) throw std::out_of_range("JsonArray::RemoveAt");
    elements.erase(elements.begin() + ptrdiff_t(index));
}

bool JsonArray::Remove(const JsonElement& element) {
    // Takes out the first equal element only. A string is found only when the very same JsonString
    // is passed.
    int index = IndexOf(element);
    if (index >= 0) RemoveAt(size_t(index));
    return index >= 0;
}

int JsonArray::IndexOf(const JsonElement& element) const {
    auto found = std::find_if(begin(), end(), [&](const auto& own) { return own->Equals(element); });
    return found == end() ? -1 : int(found - begin());
}

std::string JsonObject::ToString() const {
    std::string text = "{";
    for (const auto& [key, value] : members) {
        if (text.size() > 1) text += ',';
        text += '"' + key + "\":" + Nested(*value);
    }
    return text + '}';
}

bool JsonObject::Equals(const JsonElement& other) const {
    auto* object = dynamic_cast<const JsonObject*>(&other);
    // Keys are unique, so equal counts and finding each own member in the other object are enough.
    // The order of members doesn't matter.
    return object && Count() == object->Count() &&
           std::all_of(begin(), end(), [&](const Member& member) { return object->Contains(member); });
}

size_t JsonObject::GetHashCode() const {
    size_t hash = 0;
    // Has to be independent of order, because Equals is.
    for (const auto& [key, value] : members) hash ^= std::hash<std::string>()(key) ^ value->GetHashCode();
    return hash;
}

JsonElementPtr JsonObject::operator[](std::string_view key) const {
    auto found = byKey.find(key);
    return found == byKey.end() ? nullptr : found->second->second;
}

bool JsonObject::TryGetValue(std::string_view key, JsonElementPtr& value) const {
    // A missing key overwrites `value` with null.
    value = (*this)[key];
    return ContainsKey(key);
}

JsonElementPtr JsonObject::GetValue(std::initializer_list<std::string_view> keys) const {
    const JsonObject* current = this;
    JsonElementPtr found;
    for (std::string_view key : keys) {
        // The previous step gave no object but keys remain. In {"a":5} the path a, b stops here,
        // while the path a alone gives the 5. An empty path gives null.
        if (!current) return nullptr;
        found = (*current)[key];
        current = dynamic_cast<const JsonObject*>(found.get());
    }
    return found;
}

std::shared_ptr<JsonArray> JsonObject::GetArrayValue(std::initializer_list<std::string_view> keys) const {
    return std::dynamic_pointer_cast<JsonArray>(GetValue(keys));
}

void JsonObject::Add(std::string key, JsonElementPtr value) {
    if (ContainsKey(key)) throw std::invalid_argument("JsonObject::Add: the key exists: " + key);
    members.emplace_back(std::move(key), std::move(value));
    // The key must view the text inside the list node, since the parameter has been moved from.
    // List nodes stay in place, so the view and the iterator hold until the member is removed.
    byKey.emplace(members.back().first, std::prev(members.end()));
}

bool JsonObject::Remove(std::string_view key) {
    auto found = byKey.find(key);
    if (found == byKey.end()) return false;
    auto member = found->second;
    // The index entry goes first, because its key views text that the member owns. Clear follows
    // the same order.
    byKey.erase(found);
    members.erase(member);
    return true;
}

bool JsonObject::Contains(const Member& member) const {
    JsonElementPtr own = (*this)[member.first];
    return own && own->Equals(*member.second);
}

void JsonObject::Clear() {
    byKey.clear();
    members.clear();
}

}  // namespace Json::Analysis
