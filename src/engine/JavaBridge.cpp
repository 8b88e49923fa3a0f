/*
 * Answers calls to Java classes by name from what Register has stored. Find gives the class and
 * Member an entry in one of its tables, while an object looks in its own `methods`; a name that
 * isn't there ends in a JavaException.
 */
#include "engine/JavaBridge.h"

namespace engine {

template <class Map>
static const auto& Member(const Map& members, const std::string& className, const std::string& name) {
    auto found = members.find(name);
    if (found == members.end()) throw JavaException("no " + name + " in the Java class " + className);
    return found->second;
}

JavaValue JavaObject::CallAny(const std::string& method, const JavaArguments& arguments) const {
    return Member(methods, className, method)(arguments);
}

void JavaBridge::Register(std::string className, JavaClass javaClass) {
    // A second class under the same name replaces the first, and references that GetStatic gave
    // out for it no longer hold.
    classes[std::move(className)] = std::move(javaClass);
}

const JavaClass& JavaBridge::Find(const std::string& className) const {
    auto found = classes.find(className);
    if (found == classes.end()) throw JavaException("no Java class " + className);
    return found->second;
}

JavaValue JavaBridge::CallStaticAny(const std::string& className, const std::string& method,
                                    const JavaArguments& arguments) const {
    return Member(Find(className).statics, className, method)(arguments);
}

std::shared_ptr<JavaObject> JavaBridge::New(const std::string& className,
                                            const JavaArguments& arguments) const {
    const JavaClass& javaClass = Find(className);
    // A class may be registered without `construct`; asking for an object of it then fails like an
    // unknown name does.
    if (!javaClass.construct) throw JavaException("no constructor in the Java class " + className);
    return javaClass.construct(arguments);
}

const JavaValue& JavaBridge::GetStatic(const std::string& className, const std::string& field) const {
    return Member(Find(className).staticFields, className, field);
}

}  // namespace engine
