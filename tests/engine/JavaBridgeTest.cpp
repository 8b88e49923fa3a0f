#include "engine/JavaBridge.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(JavaBridgeTest, CallsWhatIsRegisteredAndThrowsForTheRest) {
    JavaBridge java;
    JavaClass device;
    // std::any_cast wants the exact stored type, so the call below passes std::string("a") and
    // int32_t(5).
    device.statics["join"] = [](const JavaArguments& a) -> JavaValue {
        return std::any_cast<std::string>(a.at(0)) + std::to_string(std::any_cast<int32_t>(a.at(1)));
    };
    device.statics["nothing"] = [](const JavaArguments&) { return JavaValue(); };
    device.statics["fail"] = [](const JavaArguments&) -> JavaValue {
        throw JavaException("java.io.IOException");
    };
    device.staticFields["LEVEL"] = int32_t(7);
    device.construct = [](const JavaArguments& a) {
        auto object = std::make_shared<JavaObject>();
        object->className = "com.example.Device";
        // Copies the count, because the method runs after the constructor's argument list is gone.
        object->methods["size"] = [count = int32_t(a.size())](const JavaArguments&) {
            return JavaValue(count);
        };
        return object;
    };
    java.Register("com.example.Device", device);
    java.Register("com.example.Interface", {});

    const std::string name = "com.example.Device";
    EXPECT_EQ(java.CallStatic<std::string>(name, "join", std::string("a"), int32_t(5)), "a5");
    java.CallStatic(name, "nothing");
    EXPECT_EQ(java.CallStatic<std::string>(name, "nothing"), "");  // null
    EXPECT_EQ(std::any_cast<int32_t>(java.GetStatic(name, "LEVEL")), 7);
    auto object = java.New(name, {JavaValue(true), JavaValue(1.5f)});
    EXPECT_EQ(object->Call<int32_t>("size"), 2);

    EXPECT_THROW(java.CallStatic(name, "fail"), JavaException);
    EXPECT_THROW(java.CallStatic(name, "missing"), JavaException);
    EXPECT_THROW(java.CallStatic("com.example.Missing", "join"), JavaException);
    // The empty value reads as "" when a string is asked for, but it has no bool form.
    EXPECT_THROW(java.CallStatic<bool>(name, "nothing"), JavaException);
    EXPECT_THROW(java.GetStatic(name, "MISSING"), JavaException);
    // Registered with an empty class, so there is no `construct` to run.
    EXPECT_THROW(java.New("com.example.Interface"), JavaException);
    EXPECT_THROW(object->Call("missing"), JavaException);
}

}  // namespace
