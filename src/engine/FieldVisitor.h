// Walks a class's authored fields; loading, cloning, saving and listing are visitors.
#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "engine/Matrix.h"
#include "engine/Object.h"

namespace engine {

// A reference field whose static type is known only to the field itself.
struct ReferenceField {
    void* field;
    Object* (*get)(const void* field);
    bool (*set)(void* field, Object* object);  // false when the object doesn't fit
};

class FieldVisitor {
public:
    virtual ~FieldVisitor() = default;

    virtual void Value(const char* name, bool&) = 0;
    virtual void Value(const char* name, int32_t&) = 0;
    virtual void Value(const char* name, float&) = 0;
    virtual void Value(const char* name, std::string&) = 0;
    virtual void Numbers(const char* name, float* first, int count) = 0;  // vectors, colours and the like
    virtual void Reference(const char* name, ReferenceField) = 0;
    // Records and lists; what stands in a list has no names. BeginList returns the size to take on.
    virtual void BeginRecord(const char* name) = 0;
    virtual size_t BeginList(const char* name, size_t size) = 0;
    virtual void End() = 0;

    // Takes real members only, never locals: a clone copies by address.
    template <class T>
    void operator()(const char* name, T& field) {
        if constexpr (std::is_enum_v<T>) {
            static_assert(sizeof(T) == sizeof(int32_t), "authored enumerations are 32 bits wide");
            Value(name, reinterpret_cast<int32_t&>(field));
        } else if constexpr (requires { Value(name, field); }) {
            Value(name, field);
        } else {
            BeginRecord(name);
            field.Fields(*this);
            End();
        }
    }
    void operator()(const char* name, Vector2& v) { Numbers(name, &v.x, 2); }
    void operator()(const char* name, Vector3& v) { Numbers(name, &v.x, 3); }
    void operator()(const char* name, Vector4& v) { Numbers(name, &v.x, 4); }
    void operator()(const char* name, Quaternion& v) { Numbers(name, &v.x, 4); }
    void operator()(const char* name, Matrix4x4& v) { Numbers(name, &v.m[0][0], 16); }
    void operator()(const char* name, Color& v) { Numbers(name, &v.r, 4); }
    void operator()(const char* name, Rect& v) { Numbers(name, &v.x, 4); }
    template <class T>
    void operator()(const char* name, Ref<T>& field) {
        Reference(
            name,
            {&field, [](const void* f) -> Object* { return static_cast<const Ref<T>*>(f)->Untyped().Get(); },
             [](void* f, Object* object) {
                 T* typed = dynamic_cast<T*>(object);
                 *static_cast<Ref<T>*>(f) = typed ? Ref<T>(object->self, typed) : Ref<T>();
                 return typed || !object;
             }});
    }
    template <class T>
    void operator()(const char* name, std::vector<T>& list) {
        list.resize(BeginList(name, list.size()));
        for (T& item : list) (*this)("", item);
        End();
    }
};

}  // namespace engine
