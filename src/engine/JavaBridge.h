// The Java side of the app as the client sees it: named classes with named methods.
#pragma once

#include <any>
#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace engine {

// bool, int32_t, int64_t, float, double, std::string, std::vector<int8_t>, std::vector<std::string>,
// std::shared_ptr<JavaObject>; empty for null and for void.
using JavaValue = std::any;
using JavaArguments = std::vector<JavaValue>;
using JavaMethod = std::function<JavaValue(const JavaArguments&)>;

struct JavaException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// An instance, or a native implementation of an interface whose methods Java may call on any thread.
class JavaObject {
public:
    std::string className;
    std::map<std::string, JavaMethod> methods;
    JavaValue CallAny(const std::string& method, const JavaArguments& arguments) const;

    template <class R = void, class... A>
    R Call(const std::string& method, A... arguments) const;
};

struct JavaClass {
    std::map<std::string, JavaMethod> statics;
    std::map<std::string, JavaValue> staticFields;
    std::function<std::shared_ptr<JavaObject>(const JavaArguments&)> construct;
};

class JavaBridge {
public:
    void Register(std::string className, JavaClass javaClass);

    // A missing class or method, a result of another type and a Java exception throw JavaException.
    JavaValue CallStaticAny(const std::string& className, const std::string& method,
                            const JavaArguments&) const;
    std::shared_ptr<JavaObject> New(const std::string& className, const JavaArguments& arguments = {}) const;
    const JavaValue& GetStatic(const std::string& className, const std::string& field) const;

    template <class R = void, class... A>
    R CallStatic(const std::string& className, const std::string& method, A... arguments) const;

private:
    const JavaClass& Find(const std::string& className) const;
    std::map<std::string, JavaClass> classes;
};

template <class R>
R FromJava(const JavaValue& value, const std::string& method) {
    if constexpr (!std::is_void_v<R>) {
        if (const R* typed = std::any_cast<R>(&value)) return *typed;
        if constexpr (std::is_default_constructible_v<R> && !std::is_arithmetic_v<R>)
            if (!value.has_value()) return R();
        throw JavaException(method + ": result of another type");
    }
}

template <class T>
JavaValue ToJava(T value) {
    if constexpr (std::is_convertible_v<T, const char*>)
        return std::string(value);
    else
        return value;
}

template <class R, class... A>
R JavaObject::Call(const std::string& method, A... arguments) const {
    return FromJava<R>(CallAny(method, {ToJava(std::move(arguments))...}), method);
}
template <class R, class... A>
R JavaBridge::CallStatic(const std::string& className, const std::string& method, A... arguments) const {
    return FromJava<R>(CallStaticAny(className, method, {ToJava(std::move(arguments))...}), method);
}

}  // namespace engine
