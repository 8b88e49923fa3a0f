/*
 * Turns object trees and data assets into JSON and back, and copies them in memory, all through
 * the Fields method with which an object shows its fields to a visitor. JsonReader fills the
 * fields from the text, JsonWriter does the reverse, Copier carries them from one object to
 * another, and AssetFinder only follows the references. Reading or copying a tree takes two
 * passes: objects and components are created first and fields are filled afterwards, because a
 * reference may lead to any place in the tree. TreeBuilder holds new trees back until they are
 * whole, then hands them to the engine.
 */
#include "engine/AuthoredData.h"

#include <charconv>
#include <nlohmann/json.hpp>
#include <optional>
#include <span>
#include <stdexcept>
#include <unordered_map>
#include <unordered_set>

#include "base/Numbers.h"
#include "engine/Archive.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Resources.h"

namespace engine {

using nlohmann::json;

// ---- references inside a tree -------------------------------------------------------------------

// "Panel/Item[1]#2" names components by their place; of equal names the first needs no index.
// In a name, these stand behind a backslash.
static constexpr std::string_view Escaped = "/[#\\";

namespace {

struct PathStep {
    std::string name;
    std::optional<size_t> index;  // among the siblings of this name
};
struct TreePath {
    std::vector<PathStep> steps;
    std::optional<size_t> component;
};

// Throws std::runtime_error on what is no path.
TreePath ParsePath(std::string_view text) {
    // "Panel/Item[1]#2" becomes the steps Panel and Item with index 1, and component 2. "#2" has
    // no steps and so names a component of the root itself.
    TreePath path;
    size_t at = 0;
    // Parses into an unsigned type, so a sign, a missing number and one too large for size_t all
    // end in the exception.
    auto number = [&] {
        size_t value = 0;
        auto [end, problem] = std::from_chars(text.data() + at, text.data() + text.size(), value);
        if (problem != std::errc()) throw std::runtime_error("is no path: " + std::string(text));
        at = size_t(end - text.data());
        return value;
    };
    // Steps over the mark if it stands here. The result is the new position, which is at least 1
    // and therefore counts as true.
    auto skip = [&](char mark) { return at < text.size() && text[at] == mark ? ++at : 0; };

    while (at < text.size() && text[at] != '#') {
        PathStep step;
        for (; at < text.size() && text[at] != '/' && text[at] != '[' && text[at] != '#'; ++at) {
            // The character after a backslash joins the name as it is, even a mark. A backslash at
            // the very end of the text stands for itself.
            if (text[at] == '\\' && at + 1 < text.size()) ++at;
            step.name += text[at];
        }
        if (skip('[')) {
            step.index = number();
            if (!skip(']')) throw std::runtime_error("is no path: " + std::string(text));
        }
        path.steps.push_back(std::move(step));
        if (!skip('/')) break;
    }
    if (skip('#')) path.component = number();
    // Anything left over, like the x in "Item[1]x", makes the whole text invalid.
    if (at != text.size()) throw std::runtime_error("is no path: " + std::string(text));
    return path;
}

// Searches depth first. A step without an index tries each child of that name in turn, so a later
// one is found when the first doesn't lead on to the remaining steps. With an index, `seen` counts
// just the children whose name matches, because the name is compared first.
SceneObject* Follow(SceneObject& from, std::span<const PathStep> steps) {
    if (steps.empty()) return &from;
    size_t seen = 0;
    for (SceneObject* child : from.Children()) {
        if (child->Name() != steps[0].name || (steps[0].index && seen++ != *steps[0].index)) continue;
        if (SceneObject* found = Follow(*child, steps.subspan(1))) return found;
    }
    return nullptr;
}

}  // namespace

static Object* FollowPath(SceneObject& root, const std::string& text) {
    const TreePath path = ParsePath(text);
    SceneObject* node = Follow(root, path.steps);
    if (!node || !path.component) return node;
    // A component index past the end gives null, which JsonReader reports as a reference to
    // nothing.
    return *path.component < node->Components().size() ? node->Components()[*path.component] : nullptr;
}

// Builds the path from the root downwards by recursion, and leaves the root's own name out. `at`
// must lie in the tree of `root`, or the recursion runs past the topmost parent; PathTo checks
// this before it calls.
static std::string PathOf(const SceneObject& root, const SceneObject& at) {
    if (&at == &root) return {};
    std::string path = PathOf(root, *at.Parent());
    if (!path.empty()) path += '/';
    for (char c : at.Name()) {
        if (Escaped.find(c) != Escaped.npos) path += '\\';
        path += c;
    }
    size_t index = 0;
    for (const SceneObject* sibling : at.Parent()->Children()) {
        if (sibling == &at) break;
        index += sibling->Name() == at.Name();
    }
    // A nameless child gets its index even when that is 0. Under X it is written as "X/[0]", since
    // "X/" would be read back as X itself.
    return index || at.Name().empty() ? path + "[" + std::to_string(index) + "]" : path;
}

// Nothing when the object is outside the tree.
static std::optional<std::string> PathTo(const SceneObject& root, Object* object) {
    auto* component = dynamic_cast<Component*>(object);
    // A component is found through its owner, with its position in the owner's list behind the
    // "#". For the root the path is an empty string, which is not the same as the nullopt for an
    // object outside.
    const auto* node = component ? &component->Owner() : dynamic_cast<SceneObject*>(object);
    if (!node || !node->IsPartOf(&root)) return std::nullopt;
    std::string path = PathOf(root, *node);
    if (!component) return path;
    const auto& all = node->Components();
    return path + "#" + std::to_string(std::find(all.begin(), all.end(), component) - all.begin());
}

// The way back to what was loaded from an archive or the packaged resources.
static json OutsideReference(const char* field, Object& object) {
    // Tries the archives first, then the packaged resources. A data asset that comes from neither
    // is written out in place, which JsonReader recognizes by its "type" key. Other objects can't
    // be found again from text, so writing them throws.
    if (auto place = Current().archives->PlaceOf(object))
        return {{"archive", place->archive}, {"asset", place->asset}};
    if (auto name = Current().resources->NameOf(object)) return {{"asset", *name}};
    if (auto* settings = dynamic_cast<DataAsset*>(&object)) return WriteAsset(*settings);
    throw std::runtime_error("field " + std::string(field) + " refers to " + object.Name() +
                             ", which comes from no archive");
}

// ---- JSON ---------------------------------------------------------------------------------------

namespace {

// Walks down the JSON alongside Fields, with one level for each open record or list. A field that
// the text doesn't mention keeps its value. With `onlyMissing`, plain values and list sizes stay
// untouched, and references that are null now are looked up again.
class JsonReader final : public FieldVisitor {
public:
    JsonReader(const json& data, SceneObject* r, const AssetResolver& a, bool missing = false)
        : levels{{&data}}, root(r), resolve(a), onlyMissing(missing) {}

    void Value(const char* name, bool& v) override { Take(name, v); }
    void Value(const char* name, int32_t& v) override {
        // Goes through double, which holds every int32 exactly, so a field that isn't in the text
        // gets its own value back.
        double number = v;
        Take(name, number);
        v = base::TruncToInt(number);
    }
    void Value(const char* name, float& v) override { Take(name, v); }
    void Value(const char* name, std::string& v) override { Take(name, v); }
    void Numbers(const char* name, float* first, int count) override {
        // Next has to run even when the value isn't wanted: inside a list it moves on to the next
        // element, and skipping it would shift all that follow.
        const json* data = Next(name);
        if (!data || onlyMissing) return;
        if (!data->is_array() || data->size() != size_t(count))
            Fail(name, "expects another count of numbers");
        for (int i = 0; i < count; ++i) first[i] = (*data)[i].get<float>();
    }
    void Reference(const char* name, ReferenceField field) override {
        const json* data = Next(name);
        if (!data || data->is_null()) return;
        // The reference still holds, so it isn't set again. What it leads to may have lost
        // references of its own, though, and for an asset from an archive these are restored in
        // turn.
        if (const Object* known = onlyMissing ? field.get(field.field) : nullptr) {
            if (data->contains("archive"))
                Current().archives->Restore({data->at("archive"), data->at("asset")}, *known);
            return;
        }
        Ref<Object> found;
        if (data->is_string()) {
            found = root ? FollowPath(*root, data->get_ref<const std::string&>()) : nullptr;
            // A path to an object also serves a field that wants one of its components.
            if (auto node = Cast<SceneObject>(found); node && !field.set(field.field, node.Get())) {
                // The field didn't take the object itself, so its components are offered in order
                // and the first of a fitting type wins.
                for (Component* component : node->Components())
                    if (field.set(field.field, component)) return;
                Fail(name, "has no such component: " + data->get<std::string>());
            }
        } else if (data->contains("type")) {
            found = ReadAsset(*data, resolve);  // stands in place, for nobody else
        } else {
            found = resolve(data->value("archive", ""), data->at("asset").get<std::string>());
        }
        if (!found) Fail(name, "refers to nothing: " + data->dump());
        // `set` refuses an object whose type doesn't fit the field, and the load fails rather than
        // leaving the field empty.
        if (!field.set(field.field, found.Get())) Fail(name, "refers to another type: " + data->dump());
    }
    void BeginRecord(const char* name) override { levels.push_back({Next(name)}); }
    size_t BeginList(const char* name, size_t size) override {
        levels.push_back({Next(name)});
        const json* data = levels.back().data;
        if (!data) return size;
        if (!data->is_array()) Fail(name, "is no list");
        // The size returned here is the one the list is to have. When only references are restored
        // it must stay as it is, and elements beyond the end of the text find no data.
        return onlyMissing ? size : data->size();
    }
    void End() override { levels.pop_back(); }

private:
    struct Level {
        const json* data;  // null where the text says nothing: defaults stay
        size_t index = 0;
    };

    const json* Next(const char* name) {
        Level& level = levels.back();
        if (!level.data) return nullptr;
        // List elements go by position and their name is ignored. Past the end the answer is null,
        // like for a key that an object doesn't have, and a record opened on null has nothing for
        // its fields either.
        if (level.data->is_array())
            return level.index < level.data->size() ? &(*level.data)[level.index++] : nullptr;
        auto found = level.data->find(name);
        return found == level.data->end() ? nullptr : &*found;
    }
    template <class T>
    void Take(const char* name, T& value) {
        const json* data = Next(name);
        if (data && !onlyMissing) data->get_to(value);
    }
    [[noreturn]] static void Fail(const std::string& name, const std::string& why) {
        throw std::runtime_error("field " + name + " " + why);
    }

    std::vector<Level> levels;
    SceneObject* root;
    const AssetResolver& resolve;
    bool onlyMissing;
};

// Writes what JsonReader reads. A reference inside the tree of `root` becomes a path, others go
// through OutsideReference. Without a root, as for a data asset, there are no paths at all.
class JsonWriter final : public FieldVisitor {
public:
    JsonWriter(json& data, const SceneObject* r) : levels{&data}, root(r) {}

    void Value(const char* name, bool& v) override { Slot(name) = v; }
    void Value(const char* name, int32_t& v) override { Slot(name) = v; }
    void Value(const char* name, float& v) override { Slot(name) = v; }
    void Value(const char* name, std::string& v) override { Slot(name) = v; }
    void Numbers(const char* name, float* first, int count) override {
        Slot(name) = std::vector<float>(first, first + count);
    }
    void Reference(const char* name, ReferenceField field) override {
        json& slot = Slot(name);
        Object* object = field.get(field.field);
        // The slot is already there and holds null, so an empty reference in a list still takes up
        // its place. JsonReader skips a null.
        if (!object) return;
        auto path = root ? PathTo(*root, object) : std::nullopt;
        slot = path ? json(*path) : OutsideReference(name, *object);
    }
    void BeginRecord(const char* name) override {
        levels.push_back(&Slot(name));
        *levels.back() = json::object();
    }
    size_t BeginList(const char* name, size_t size) override {
        levels.push_back(&Slot(name));
        *levels.back() = json::array();
        return size;
    }
    void End() override { levels.pop_back(); }

private:
    json& Slot(const char* name) {
        json& level = *levels.back();
        if (!level.is_array()) return level[name];
        // Appending may move the elements of this array. The pointers in `levels` stay valid
        // because an element's level is closed before the next element is added.
        level.push_back(nullptr);
        return level.back();
    }

    std::vector<json*> levels;
    const SceneObject* root;
};

// ---- copies -------------------------------------------------------------------------------------

// Notes where the original's fields stand, then copies them in the same order into the clone.
class Copier final : public FieldVisitor {
public:
    explicit Copier(const std::unordered_map<Object*, Object*>& c) : copies(c) {}

    // Runs Fields twice, first on the original to collect addresses and then on the clone to use
    // them up in the same order. Both objects must be of one type, and Fields must visit members
    // that outlive the call: the address of a local variable would dangle by the second run.
    void Copy(Object& from, Object& to) {
        sources.clear();
        reading = true;
        from.Fields(*this);
        reading = false;
        next = 0;
        to.Fields(*this);
    }

    void Value(const char*, bool& v) override { Field(v); }
    void Value(const char*, int32_t& v) override { Field(v); }
    void Value(const char*, float& v) override { Field(v); }
    void Value(const char*, std::string& v) override { Field(v); }
    void Numbers(const char*, float* first, int count) override {
        for (int i = 0; i < count; ++i) Field(first[i]);
    }
    void Reference(const char*, ReferenceField field) override {
        if (reading) return sources.push_back({field.get(field.field), 0});
        // `copies` leads from originals to their clones. A reference within the copied tree is
        // turned to the clone's own part, while one that leads outside keeps its target, which
        // both then share.
        auto* object = static_cast<Object*>(sources[next++].address);
        auto copy = copies.find(object);
        field.set(field.field, copy == copies.end() ? object : copy->second);
    }
    void BeginRecord(const char*) override {}
    size_t BeginList(const char*, size_t size) override {
        if (reading) {
            // The length of a list takes an entry of its own ahead of the elements, so that the
            // clone's list gets the right size before they arrive.
            sources.push_back({nullptr, size});
            return size;
        }
        return sources[next++].size;
    }
    void End() override {}

private:
    struct Source {
        void* address;
        size_t size;  // of a list
    };
    template <class T>
    void Field(T& value) {
        if (reading)
            sources.push_back({&value, 0});
        else
            value = *static_cast<T*>(sources[next++].address);
    }

    const std::unordered_map<Object*, Object*>& copies;
    std::vector<Source> sources;
    size_t next = 0;
    bool reading = false;
};

}  // namespace

// ---- trees --------------------------------------------------------------------------------------

// Builds trees that nobody sees yet; the engine admits them when they are whole.
class TreeBuilder {
public:
    // Trees are still here only if Admit wasn't reached, for example because a field couldn't be
    // read. They are deleted again, so a failed load leaves no half-built objects.
    ~TreeBuilder() {
        for (SceneObject* tree : unfinished) Discard(tree);
    }

    SceneObject* Read(const json& data, const AssetResolver& resolve, bool asTemplate) {
        std::vector<std::pair<Component*, const json*>> fields;
        SceneObject* root = Read(data, asTemplate, nullptr, fields);
        // By now the whole tree stands, so a path can lead to an object that comes later in the
        // text. The pointers in `fields` go into `data`, which must stay unchanged until this loop
        // is through.
        for (auto [component, text] : fields) {
            JsonReader reader(*text, root, resolve);
            try {
                component->Fields(reader);
            } catch (const std::exception& e) {
                throw std::runtime_error(PathOf(*root, component->Owner()) + ", " +
                                         std::string(component->Type().fullName) + ": " + e.what());
            }
        }
        return root;
    }

    SceneObject* Copy(const SceneObject& original, bool asTemplate) {
        // Filled for the entire tree before the first field is copied. The order in which the map
        // is walked doesn't matter then, as each component is copied by itself.
        std::unordered_map<Object*, Object*> copies;
        SceneObject* root = Copy(original, asTemplate, nullptr, copies);
        Copier copier(copies);
        for (auto [from, to] : copies)
            if (dynamic_cast<Component*>(from)) copier.Copy(*from, *to);
        return root;
    }

    // Empties `unfinished` as it hands the trees over, so the destructor can't delete what the
    // engine has taken.
    void Admit(SceneObject* parent) { Current().Admit(std::exchange(unfinished, {}), parent); }

private:
    SceneObject* New(SceneObject* parent, bool asTemplate) {
        auto* object = new SceneObject;
        object->isTemplate = asTemplate;
        // Children hang on their parent and only roots enter `unfinished`; Discard reaches the
        // rest through them.
        object->parent = parent;
        (parent ? parent->children : unfinished).push_back(object);
        return object;
    }

    SceneObject* Read(const json& data, bool asTemplate, SceneObject* parent,
                      std::vector<std::pair<Component*, const json*>>& fields) {
        const Types& types = Current().types;
        SceneObject* object = New(parent, asTemplate);
        object->name = data.at("name").get<std::string>();
        object->activeSelf = data.value("active", true);
        object->layer = base::TruncToInt(data.value("layer", 0.0));
        object->tag = data.value("tag", "");
        // Stands in for a missing list. It has to be a named json and no temporary: both branches
        // are then references, and the pointers put into `fields` go to the caller's data instead
        // of a copy. The key is checked first because nlohmann's const operator[] doesn't allow a
        // missing one.
        static const json none = json::array();
        const json& components = data.contains("components") ? data["components"] : none;
        for (const json& text : components) {
            const ClassInfo* info = types.Find(text.at("type").get_ref<const std::string&>());
            if (!info) throw std::runtime_error(object->name + ": unknown type " + text["type"].dump());
            fields.emplace_back(object->Attach(*info), &text);
        }
        // Each object ends up with a transform, even if the text lists none. It is added after the
        // listed components so that it doesn't come before them.
        if (!object->transform) object->Attach(types.Of(Transform::Info));
        for (const json& child : data.contains("children") ? data["children"] : none)
            Read(child, asTemplate, object, fields);
        return object;
    }

    SceneObject* Copy(const SceneObject& from, bool asTemplate, SceneObject* parent,
                      std::unordered_map<Object*, Object*>& copies) {
        SceneObject* to = New(parent, asTemplate);
        to->name = from.name;
        to->activeSelf = from.activeSelf;
        to->layer = from.layer;
        to->tag = from.tag;
        copies[const_cast<SceneObject*>(&from)] = to;
        // Attaches the components in the original's order but leaves their fields as constructed.
        // Copier fills them once the map is complete.
        for (Component* component : from.components) copies[component] = to->Attach(*component->info);
        for (SceneObject* child : from.children) Copy(*child, asTemplate, to, copies);
        return to;
    }

    static void Discard(SceneObject* tree) {
        // The children go first, while the list that leads to them still exists.
        for (SceneObject* child : tree->children) Discard(child);
        for (Component* component : tree->components) delete component;
        delete tree;
    }

    std::vector<SceneObject*> unfinished;
};

// The resolver for data that isn't read out of an archive. A reference that names an archive gets
// null here, which makes the reader fail with the reference in its message.
Ref<Object> ResolvePackaged(const std::string& archive, const std::string& asset) {
    return archive.empty() ? Current().resources->Load(asset) : nullptr;
}

Ref<SceneObject> ReadTree(const json& data, const AssetResolver& resolve, bool asTemplate) {
    TreeBuilder builder;
    Ref<SceneObject> root = builder.Read(data, resolve, asTemplate);
    builder.Admit(nullptr);
    return root;
}

std::vector<Ref<SceneObject>> ReadScene(const json& data, const AssetResolver& resolve) {
    TreeBuilder builder;
    std::vector<SceneObject*> trees;
    // All trees are built before any is admitted, so an error in the third also discards the first
    // two. Each is read with its own root, and a path therefore can't lead from one tree into
    // another.
    for (const json& tree : data.at("objects")) trees.push_back(builder.Read(tree, resolve, false));
    std::vector<Ref<SceneObject>> roots(trees.begin(), trees.end());
    builder.Admit(nullptr);
    return roots;
}

Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Ref<SceneObject>& parent) {
    // A null parent with an instance id once pointed to an object, unlike one that was never set.
    if (!parent && parent.InstanceId()) ThrowMissing();  // not a root by accident
    TreeBuilder builder;
    // The copy becomes a template only below a template; without a parent it is an ordinary
    // object, even if the original is a template.
    Ref<SceneObject> copy = builder.Copy(*original, parent && parent->IsTemplate());
    copy->SetName(original->Name() + "(Clone)");
    builder.Admit(parent.Get());
    return copy;
}

// Differs from Instantiate in that the copy keeps its name, has no parent and is never a template.
Ref<SceneObject> InstantiateScene(const Ref<SceneObject>& original) {
    TreeBuilder builder;
    Ref<SceneObject> copy = builder.Copy(*original, false);
    builder.Admit(nullptr);
    return copy;
}

// Goes through the JSON that `from` was read from once more and fills in references that are null
// now. A data asset has no tree, so its reader gets no root; in a tree, each component is paired
// with its own part of the text.
void RestoreReferences(Object& from, const json& data, const AssetResolver& resolve) {
    auto* tree = dynamic_cast<SceneObject*>(&from);
    if (!tree) {
        JsonReader reader(data, nullptr, resolve, true);
        return from.Fields(reader);
    }
    auto restore = [&](auto& self, SceneObject& at, const json& text) -> void {
        // Components are matched by type, and a matched one leaves the list. With two of the same
        // type, the first text goes to the first and the second to the other. Text without a
        // partner is passed over.
        std::vector<Component*> left = at.Components();  // several may be of one type
        if (text.contains("components"))
            for (const json& fields : text["components"]) {
                auto component = std::find_if(left.begin(), left.end(), [&](Component* candidate) {
                    return candidate->Type().fullName == fields["type"].get_ref<const std::string&>();
                });
                if (component == left.end()) continue;
                JsonReader reader(fields, tree, resolve, true);
                (*component)->Fields(reader);
                left.erase(component);
            }
        if (text.contains("children"))
            for (size_t i = 0; i < std::min(text["children"].size(), at.Children().size()); ++i)
                self(self, *at.Children()[i], text["children"][i]);
    };
    restore(restore, *tree, data);
}

// Paths are written relative to `root`, the object that Read later uses as its starting point. An
// empty tag is left out, as Read puts an empty one in for a missing key.
json WriteTree(const SceneObject& root) {
    auto write = [&](auto& self, const SceneObject& at) -> json {
        json data{{"name", at.Name()}, {"active", at.IsActiveSelf()}, {"layer", at.layer}};
        if (!at.tag.empty()) data["tag"] = at.tag;
        for (Component* component : at.Components()) {
            json fields{{"type", component->Type().fullName}};
            JsonWriter writer(fields, &root);
            component->Fields(writer);
            data["components"].push_back(std::move(fields));
        }
        for (const SceneObject* child : at.Children())
            if (child->tag != "EditorOnly") data["children"].push_back(self(self, *child));
        return data;
    };
    return write(write, root);
}

// ---- references ---------------------------------------------------------------------------------

namespace {

class AssetFinder final : public FieldVisitor {
public:
    // Follows references as far as they go, so assets that are used by other assets are found too.
    // It uses a list of its own instead of recursion, which keeps long chains off the call stack.
    // The starting object is never reported, even when something refers back to it.
    std::vector<int32_t> Find(Object& from) {
        for (Add(&from); !toVisit.empty();) {
            Object& next = *toVisit.back();
            toVisit.pop_back();
            if (&next != &from && dynamic_cast<Asset*>(&next)) found.push_back(next.InstanceId());
            // An object of a scene or a template contributes its components and children, whereas
            // a referenced component contributes just its own fields and not its owner.
            if (const auto* tree = dynamic_cast<const SceneObject*>(&next)) {
                for (Component* component : tree->Components()) Add(component);
                for (SceneObject* child : tree->Children()) Add(child);
            } else {
                next.Fields(*this);
            }
        }
        return std::move(found);
    }

private:
    void Add(Object* object) {
        // Lets each object in once, which ends cycles and keeps an asset from being listed twice.
        if (object && known.insert(object).second) toVisit.push_back(object);
    }

    void Value(const char*, bool&) override {}
    void Value(const char*, int32_t&) override {}
    void Value(const char*, float&) override {}
    void Value(const char*, std::string&) override {}
    void Numbers(const char*, float*, int) override {}
    void Reference(const char*, ReferenceField reference) override { Add(reference.get(reference.field)); }
    void BeginRecord(const char*) override {}
    size_t BeginList(const char*, size_t size) override { return size; }
    void End() override {}

    std::unordered_set<const Object*> known;
    std::vector<Object*> toVisit;
    std::vector<int32_t> found;
};

}  // namespace

std::vector<int32_t> ReferredAssets(Object& from) { return AssetFinder().Find(from); }

// ---- data assets --------------------------------------------------------------------------------

static Ref<Asset> Finished(Asset* asset) {
    // Both callers have filled the fields by now, so OnEnable sees the finished settings, and the
    // engine already owns the asset when it runs.
    Adopt(asset);
    Ref<Asset> result = asset;
    if (auto settings = Cast<DataAsset>(result)) Guarded([&] { settings->OnEnable(); });
    return result;
}

Ref<Asset> ReadAsset(const json& data, const AssetResolver& resolve) {
    const ClassInfo* info = Current().types.Find(data.at("type").get_ref<const std::string&>());
    if (!info) throw std::runtime_error("unknown type " + data["type"].dump());
    // Owns the object until its fields are read. If the type is no asset or a field fails, it is
    // deleted and neither Adopt nor OnEnable has happened.
    std::unique_ptr<Object> object(info->create());
    auto* asset = dynamic_cast<Asset*>(object.get());
    if (!asset) throw std::runtime_error(data["type"].dump() + " is no asset");
    asset->SetName(data.value("name", ""));
    JsonReader reader(data, nullptr, resolve);
    asset->Fields(reader);
    object.release();
    return Finished(asset);
}

json WriteAsset(const Asset& asset) {
    // Type and name are written here because they aren't among the visited fields; ReadAsset takes
    // them from the same keys.
    json data{{"type", asset.Type().fullName}, {"name", asset.Name()}};
    JsonWriter writer(data, nullptr);
    const_cast<Asset&>(asset).Fields(writer);
    return data;
}

Ref<Asset> CloneAsset(const Asset& original) {
    auto* copy = static_cast<Asset*>(Current().types.Of(original.Type()).create());
    copy->SetName(original.Name());
    // With no copies to turn to, every reference of the clone leads to the same object as the
    // original's. Data assets that were read in place are thus shared and not cloned along.
    const std::unordered_map<Object*, Object*> nothing;
    Copier(nothing).Copy(const_cast<Asset&>(original), *copy);
    return Finished(copy);
}

}  // namespace engine
