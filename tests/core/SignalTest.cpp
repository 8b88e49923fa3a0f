/*
 * Raises a Signal while its subscribers change it: they remove themselves, add others, throw, or
 * destroy the signal. Notes go to `told`, and Told raises once and hands the list over, so each
 * expectation shows a single raise.
 */
#include "core/Signal.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Kestrel;
using testing::ElementsAre;

namespace {

struct SignalTest : testing::Test {
    SignalDelegate Note(std::string what) {
        return [this, what](const SignalArguments&) { told.push_back(what); };
    }
    std::vector<std::string> Told() {
        signal.Invoke({});
        return std::exchange(told, {});
    }
    Signal signal;
    std::vector<std::string> told;
};

TEST_F(SignalTest, SubscribersComeAndGoWhileItIsRaised) {
    EXPECT_THAT(Told(), ElementsAre());
    std::shared_ptr<SignalHandle> self;
    self = signal.Add([&](const SignalArguments& args) {
        told.push_back("self " + std::to_string(args.size()));
        // The handle is already set here, since nothing is called before the first raise.
        self->Dispose();
        signal.Add(Note("added"));
    });
    signal.Add(Note("last"));
    // "added" joins the raise that is under way because "last" still follows the subscriber that
    // added it.
    EXPECT_THAT(Told(), ElementsAre("self 0", "last", "added"));
    EXPECT_THAT(Told(), ElementsAre("last", "added"));
    signal.Clear();
    // Added by the last subscriber, a note waits for the next raise. In that one the adder is no
    // longer last, so its second note is called along with the first.
    signal.Add([&](const SignalArguments&) { signal.Add(Note("added by the last")); });
    EXPECT_THAT(Told(), ElementsAre());
    EXPECT_THAT(Told(), ElementsAre("added by the last", "added by the last"));  // it isn't the last any more
}

TEST_F(SignalTest, AnExceptionEndsTheRaise) {
    auto broken = signal.Add([](const SignalArguments&) { throw std::runtime_error("broken"); });
    signal.Add(Note("after"));
    // The exception reaches the caller, and the subscribers behind the thrower are not called.
    EXPECT_THROW(signal.Invoke({}), std::runtime_error);
    EXPECT_THAT(told, ElementsAre());
    broken->Dispose();
    EXPECT_THAT(Told(), ElementsAre("after"));
}

TEST_F(SignalTest, AHandleOutlivesWhatItLeaves) {
    auto handle = signal.Add(Note("cleared"));
    signal.Clear();
    signal.Add(Note("new"));
    // The handle's subscriber went with Clear, so disposing of it must not hit the new one in its
    // place.
    handle->Dispose();
    EXPECT_THAT(Told(), ElementsAre("new"));

    auto brief = std::make_unique<Signal>();
    std::shared_ptr<SignalHandle> own;
    // The signal dies inside its own Invoke, which must still return; the handle is then disposed
    // of with no signal left.
    own = brief->Add([&](const SignalArguments&) { brief.reset(); });
    brief->Invoke({});
    own->Dispose();
}

}  // namespace
