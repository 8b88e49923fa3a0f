// Run-time type descriptions: what scripts, saved data and look-ups know a class by.
#pragma once

#include <string_view>

namespace base {

struct TypeInfo {
    std::string_view fullName;  // with namespaces and enclosing classes, parted by dots
    const TypeInfo* base = nullptr;

    constexpr std::string_view ShortName() const {
        return fullName.substr(fullName.rfind('.') + 1);  // npos + 1 is 0
    }
    constexpr bool Is(const TypeInfo& other) const {
        for (const TypeInfo* type = this; type; type = type->base)
            if (type == &other) return true;
        return false;
    }
};

// First, non-virtual base of every class whose objects scripts may hold.
class Typed {
public:
    static constexpr TypeInfo Info{"Object"};

    virtual ~Typed() = default;
    virtual const TypeInfo& Type() const = 0;
};

}  // namespace base

// The one line a class needs: `TYPED(GameRoot, engine::Component, "GameRoot")`.
#define TYPED(Class, Base, name)                               \
public:                                                        \
    using Self = Class;                                        \
    static constexpr ::base::TypeInfo Info{name, &Base::Info}; \
    const ::base::TypeInfo& Type() const override { return Info; }
