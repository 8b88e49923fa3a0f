#include "platform/ChannelAgent.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "app/JavaSide.h"
#include "core/UpdateOrder.h"
#include "platform/SdkScheduler.h"
#include "support/TestEngine.h"

using engine::JavaArguments;
using engine::JavaValue;
using Kestrel::ChannelAgent;
using Kestrel::ChannelUserInfo;
using Kestrel::SdkScheduler;
using testing::ElementsAre;

namespace {

class ChannelAgentTest : public testing::Test {
protected:
    ChannelAgentTest() {
        world.engine.types.Add<SdkScheduler>(UpdateOrder::SdkScheduler);
        java.Register(*world.engine.java);
    }
    // As the app's Java side does it: on a thread of its own.
    template <class... A>
    void FromJava(const char* method, A... arguments) {
        // Joining at once means that the callback is over when this returns, and that the
        // references the lambda holds stay valid. An exception from the call would end the
        // process, since it would leave a thread's function.
        std::thread([&] { java.channelListener->Call(method, arguments...); }).join();
    }

    app::JavaSide java;
    test::TestEngine world;
    std::vector<std::string> heard;
};

TEST(ChannelUserInfoTest, WritesTheLayoutThatTheSdkReads) {
    ChannelUserInfo info;
    // Compares the exact text, uneven spacing included. CreateTime is a number in the class but
    // goes out in quotes.
    EXPECT_EQ(
        info.GetJson(),
        R"({"ZoneID": 0, "ZoneName": "", "RoleID": 0, "RoleName": "", "RoleLevel": 0, "Currency": 0, "Diamond": 0, )"
        R"("VIP": 0, "GuildName": "", "UserID": "", "CreateTime": "0","ProductName": "", "ProductDesc": "", )"
        R"("Ratio": "", "paramStr": "", "roleCapability": ""})");
    // Has a quote, a backslash, a line break, a control character and a character of several
    // bytes, which all must come back unchanged.
    info.RoleName = "a\"b\\\n\x01王";
    info.RoleLevel = -3;
    // 2 to the power of 40 doesn't fit into 32 bits, so a narrowed value would show.
    info.CreateTime = 1LL << 40;
    // The byte 0xff is not valid UTF-8, and the parser throws on such text. That parsing succeeds
    // is the check, so the value itself isn't compared.
    info.RoleCapability = "broken \xff text";
    auto read = nlohmann::json::parse(info.GetJson());
    EXPECT_EQ(read["RoleName"], info.RoleName);
    EXPECT_EQ(read["RoleLevel"], -3);
    EXPECT_EQ(read["CreateTime"], "1099511627776");
}

TEST_F(ChannelAgentTest, CallsTheAgentWithTheStatedArguments) {
    int fetched = 0;
    engine::JavaClass channel;
    channel.statics["getInstance"] = [&](const JavaArguments&) -> JavaValue {
        ++fetched;
        return java.channelAgent;
    };
    // Has to happen before the first call, because the agent is fetched once and then kept: two
    // calls below leave `fetched` at 1.
    world.engine.java->Register("com.kestrel.channel.ChannelAgent", channel);
    JavaArguments paid;
    java.channelAgent->methods["pay"] = [&](const JavaArguments& arguments) {
        paid = arguments;
        return JavaValue();
    };
    EXPECT_EQ(ChannelAgent::GetChannelID(), "dev");
    ChannelUserInfo info;
    ChannelAgent::Pay(&info, "order", "product", 6.5);
    EXPECT_EQ(fetched, 1);
    // Stops the test if the count is wrong, as the lines below index the list. any_cast throws on
    // any other type, so they check the types along with the values.
    ASSERT_EQ(paid.size(), 4u);
    EXPECT_EQ(std::any_cast<std::string>(paid[0]), info.GetJson());
    EXPECT_EQ(std::any_cast<std::string>(paid[1]), "order");
    EXPECT_EQ(std::any_cast<std::string>(paid[2]), "product");
    EXPECT_EQ(std::any_cast<double>(paid[3]), 6.5);

    java.channelAgent->methods.erase("login");
    EXPECT_THROW(ChannelAgent::Login(&info), engine::JavaException);
    // "login" is gone by now, so reaching Java would give a JavaException. The other exception
    // shows that null is refused before that.
    EXPECT_THROW(ChannelAgent::Login(nullptr), std::invalid_argument);
}

TEST_F(ChannelAgentTest, AnswersArriveOnTheMainThreadInOrder) {
    // Makes the listener known to Java, which FromJava needs.
    ChannelAgent::GetAgent();
    FromJava("onLogin", std::string("too early"));  // its task goes with the scheduler's creation
    SdkScheduler::CheckInstance();
    const auto main = std::this_thread::get_id();

    FromJava("onLogin", std::string("{}"));
    FromJava("onPayCallback", false, std::string("why"));
    FromJava("onLogout");  // nobody listens
    // The callbacks have returned, yet nothing has been raised. The subscribers below come later
    // than the calls and still hear them, as the events are raised in Step.
    EXPECT_TRUE(heard.empty());
    ChannelAgent::LoginEvent += [&](const std::string& json) {
        EXPECT_EQ(std::this_thread::get_id(), main);
        heard.push_back("login " + json);
    };
    ChannelAgent::PayEvent +=
        [&](bool ok, const std::string& json) { heard.push_back((ok ? "paid " : "not paid ") + json); };
    world.Step();
    EXPECT_THAT(heard, ElementsAre("login {}", "not paid why"));
}

TEST_F(ChannelAgentTest, AnEngineLeavesNoSubscriberBehind) {
    ChannelAgent::GetAgent();
    ChannelAgent::ExitEvent += [] {};
    EXPECT_TRUE(ChannelAgent::ExitEvent);
    // The events are static and would outlive the engine, so their subscribers are dropped on
    // quitting. The exchange empties the list first, so these actions can't run again when the
    // engine is torn down.
    engine::RunAll(std::exchange(world.engine.onQuit, {}));
    EXPECT_FALSE(ChannelAgent::ExitEvent);
}

TEST_F(ChannelAgentTest, SchedulerRunsTasksOfOnePassAndLogsTheirFailures) {
    SdkScheduler::CheckInstance();
    auto note = [&](const char* what) { return [&heard = heard, what] { heard.push_back(what); }; };
    // Runs in the first step only, and its exception is neither logged nor keeps the tasks after
    // it from running.
    SdkScheduler::AddFrameListener([&] {
        heard.push_back("listener");
        throw std::runtime_error("once");
    });
    SdkScheduler::Delay(note("later"), 0.5f);
    SdkScheduler::Delay(note("next"));
    // A failing task is logged, and the one posted after it still runs.
    SdkScheduler::PostTask([] { throw std::runtime_error("task"); });
    SdkScheduler::PostTask(note("posted"));
    // The pass runs listeners, then posted tasks, then delays that are due, whatever the order of
    // the calls above. After 0.1 seconds "later" still waits. The next step brings the sum to 0.6,
    // past its 0.5.
    world.Step(0.1f);
    EXPECT_THAT(heard, ElementsAre("listener", "posted", "next"));
    world.Step(0.5f);
    EXPECT_THAT(heard, ElementsAre("listener", "posted", "next", "later"));
    EXPECT_TRUE(world.Logged("task"));
    EXPECT_FALSE(world.Logged("once"));
    auto instance = SdkScheduler::Instance();
    EXPECT_EQ(instance->Name(), "Scheduler");
    EXPECT_EQ(SdkScheduler::Instance(), instance);
}

}  // namespace
