// A JSON text as a tree. Texts are raw: escape sequences stand in them as they were written.
#pragma once

#include <initializer_list>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Json::Analysis {

// Callers tell the kinds apart with dynamic_cast. A kind that overrides Equals must override
// GetHashCode as well, so that equal elements keep equal hashes.
class JsonElement {
public:
    virtual ~JsonElement() = default;
    virtual std::string ToString() const = 0;  // nothing is escaped
    virtual bool Equals(const JsonElement& other) const { return this == &other; }
    // Hashes the address, to match the comparison by identity above.
    virtual size_t GetHashCode() const { return std::hash<const void*>()(this); }
};
using JsonElementPtr = std::shared_ptr<JsonElement>;  // null: absent

class JsonString final : public JsonElement {  // equal only to itself
public:
    explicit JsonString(std::string value) : Value(std::move(value)) {}
    std::string ToString() const override { return Value; }

    // May be changed without disturbing the hash, which comes from the address and not from the
    // text.
    std::string Value;
};

class JsonNumber final : public JsonElement {
public:
    explicit JsonNumber(double value) : Value(value) {}
    std::string ToString() const override;
    bool Equals(const JsonElement& other) const override;
    size_t GetHashCode() const override { return std::hash<double>()(Value); }

    // Whole numbers are exact only up to 2^53: 9007199254740993 is held as 9007199254740992.
    // Changing the value also changes the hash, here and in the containers above it.
    double Value;
};

class JsonBoolean final : public JsonElement {
public:
    explicit JsonBoolean(bool value) : Value(value) {}
    std::string ToString() const override { return Value ? "true" : "false"; }
    bool Equals(const JsonElement& other) const override;
    size_t GetHashCode() const override { return Value; }

    bool Value;
};

class JsonNull final : public JsonElement {
public:
    std::string ToString() const override { return "null"; }
    bool Equals(const JsonElement& other) const override;
    // One constant for all, since any two JsonNull are equal.
    size_t GetHashCode() const override { return std::hash<std::string_view>()("null"); }
};

// Holds shared pointers, so an element may stand in several trees, and a change to it shows in
// each. An array must not come to contain itself, or ToString and GetHashCode would recurse
// without end.
class JsonArray final : public JsonElement {
public:
    std::string ToString() const override;
    bool Equals(const JsonElement& other) const override;
    size_t GetHashCode() const override;

    size_t Count() const { return elements.size(); }
    // Throws std::out_of_range for a bad index. The reference lets a caller replace the element in
    // place, but an Add or Insert may invalidate it.
    JsonElementPtr& operator[](size_t index) { return elements.at(index); }
    const JsonElementPtr& operator[](size_t index) const { return elements.at(index); }
    // Null isn't refused here, yet writing, comparing and hashing dereference each element.
    void Add(JsonElementPtr element) { elements.push_back(std::move(element)); }
    void Insert(size_t index, JsonElementPtr element);
    void RemoveAt(size_t index);
    bool Remove(const JsonElement& element);
    int IndexOf(const JsonElement& element) const;  // -1 when there is no equal one
    bool Contains(const JsonElement& element) const { return IndexOf(element) >= 0; }
    void Clear() { elements.clear(); }
    // Iteration can't replace the pointers, but the elements they point to can still be changed.
    auto begin() const { return elements.begin(); }
    auto end() const { return elements.end(); }

private:
    std::vector<JsonElementPtr> elements;
};

// Keeps its members in the order they were added.
class JsonObject final : public JsonElement {
public:
    using Member = std::pair<const std::string, JsonElementPtr>;

    std::string ToString() const override;
    bool Equals(const JsonElement& other) const override;
    size_t GetHashCode() const override;

    size_t Count() const { return members.size(); }
    // Gives a copy of the pointer, null for a missing key, and adds nothing. To replace a member,
    // Remove it and Add it again, which moves it to the end.
    JsonElementPtr operator[](std::string_view key) const;
    bool TryGetValue(std::string_view key, JsonElementPtr& value) const;
    bool ContainsKey(std::string_view key) const { return byKey.contains(key); }
    // The element at the end of a path of keys; absent when a step is missing or is no object.
    JsonElementPtr GetValue(std::initializer_list<std::string_view> keys) const;
    // Null also when the path ends at something other than an array.
    std::shared_ptr<JsonArray> GetArrayValue(std::initializer_list<std::string_view> keys) const;
    void Add(std::string key, JsonElementPtr value);  // throws when the key exists
    bool Remove(std::string_view key);
    // Needs both the key and an equal value; a string value matches only when it is the same
    // element.
    bool Contains(const Member& member) const;
    void Clear();
    auto begin() const { return members.begin(); }
    auto end() const { return members.end(); }

    JsonObject() = default;
    // A copied index would still hold views and iterators into the other object's list.
    JsonObject(const JsonObject&) = delete;
    JsonObject& operator=(const JsonObject&) = delete;

private:
    // A list, because its nodes keep their addresses while others are added or removed; the index
    // below depends on that.
    std::list<Member> members;
    // The iterators let Remove unlink a member without searching the list.
    std::unordered_map<std::string_view, std::list<Member>::iterator>
        byKey;  // keyed by the members' own texts
};

}  // namespace Json::Analysis
