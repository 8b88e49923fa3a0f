/*
 * Builds the objects through which Java reaches the client's listeners. Each AsJava maps Java
 * method names to closures that hold the listener weakly and run its callback on the main thread;
 * most come from Forward, while pictures and network state need steps of their own. Shared
 * listeners are made by TheOne on first use, whereas those for dialogs and picked images come from
 * the caller. The last network state is also stored under a lock, so it can be asked for at any
 * time.
 */
#include "platform/JavaListeners.h"

#include <mutex>
#include <type_traits>

#include "platform/JavaCallback.h"

namespace Kestrel {

using engine::JavaArguments;
using engine::JavaMethod;
using engine::JavaObject;
using engine::JavaValue;

// The main thread owns the listener: Java's side must not end it, nor what its callbacks hold.
template <class L, class... A>
static JavaMethod Forward(const std::shared_ptr<L>& listener, std::function<void(A...)> L::*callback) {
    // The types lose const and reference, so the posted task owns copies of the arguments and does
    // not point into Java's call.
    return Posted<std::remove_cvref_t<A>...>([weak = std::weak_ptr(listener), callback](A... arguments) {
        auto alive = weak.lock();
        // The callback is looked up when the task runs, so one set after registration counts, and
        // a missing listener or empty callback does nothing. Calling a copy lets the callback
        // replace or clear the member while it runs.
        if (auto now = alive ? alive.get()->*callback : nullptr) now(arguments...);
    });
}

static JavaObjectPtr Implement(const char* interface, std::map<std::string, JavaMethod> methods) {
    return std::make_shared<JavaObject>(JavaObject{interface, std::move(methods)});
}

template <class L>
static const std::shared_ptr<L>& TheOne() {
    // One instance for each listener type, made on first use and kept until the program ends, so
    // the weak pointers to it stay good until then.
    static const auto listener = std::make_shared<L>();
    return listener;
}

// ---- voice, sounds ------------------------------------------------------------------------------

const std::shared_ptr<AudioGVoice::AudioGVoiceListener>& AudioGVoice::audioGVoiceListener() {
    return TheOne<AudioGVoiceListener>();
}
JavaObjectPtr AsJava(const std::shared_ptr<AudioGVoice::AudioGVoiceListener>& listener) {
    using L = AudioGVoice::AudioGVoiceListener;
    // The keys have to be the method names of the Java interface. The argument types follow from
    // the member each one is paired with.
    return Implement("com.kestrel.android.AudioGvoiceListener",
                     {{"onRecorderCallback", Forward(listener, &L::RecorderDelegate)},
                      {"onPlayerCallback", Forward(listener, &L::PlayEndDelegate)},
                      {"onErrorCallback", Forward(listener, &L::ErrorDelegate)},
                      {"onSpeechToTextCallback", Forward(listener, &L::SpeechToTextDelegate)},
                      {"onInitCallback", Forward(listener, &L::InitDelegate)}});
}

const std::shared_ptr<AudioPlayer::AudioPlayerListener>& AudioPlayer::audioPlayerListener() {
    return TheOne<AudioPlayerListener>();
}
JavaObjectPtr AsJava(const std::shared_ptr<AudioPlayer::AudioPlayerListener>& listener) {
    return Implement(
        "com.kestrel.android.AudioPlayerListener",
        {{"onComplete", Forward(listener, &AudioPlayer::AudioPlayerListener::CompleteDelegate)}});
}

const std::shared_ptr<AudioRecorder::AudioRecorderListener>& AudioRecorder::audioRecorderListener() {
    return TheOne<AudioRecorderListener>();
}
JavaObjectPtr AsJava(const std::shared_ptr<AudioRecorder::AudioRecorderListener>& listener) {
    return Implement(
        "com.kestrel.android.AudioRecorderListener",
        {{"onComplete", Forward(listener, &AudioRecorder::AudioRecorderListener::CompleteDelegate)}});
}

// ---- dialogs, pictures --------------------------------------------------------------------------

JavaObjectPtr AsJava(const std::shared_ptr<DialogManager::DialogListener>& listener) {
    // The Java object does not keep the listener alive; whoever shows the dialog has to hold it
    // until the pick, or the answer is dropped.
    return Implement("com.kestrel.android.DialogListener",
                     {{"onPick", Forward(listener, &DialogManager::DialogListener::callback)}});
}

// A path comes as a text or as an object that has one.
static std::string PathText(const JavaValue& path) {
    // The pointer form of any_cast gives null for another type instead of throwing, which tells a
    // text from an object. A null object becomes an empty path.
    auto* object = std::any_cast<std::shared_ptr<JavaObject>>(&path);
    if (!object) return engine::FromJava<std::string>(path, "onPick");
    return *object ? (*object)->Call<std::string>("toString") : std::string();
}
JavaObjectPtr AsJava(const std::shared_ptr<ImagePicker::PickListener>& listener) {
    auto onPick = [weak = std::weak_ptr(listener)](const JavaArguments& arguments) {
        // Posted is not used, since it would convert both arguments to fixed types on Java's
        // thread. Here the raw values travel along, and PathText, with its call back into Java,
        // runs on the main thread.
        SdkScheduler::PostTask([weak, picked = arguments.at(0), scaled = arguments.at(1)] {
            if (auto alive = weak.lock()) alive->callback(PathText(picked), PathText(scaled));
        });
        return JavaValue();
    };
    return Implement("com.kestrel.android.ImagePickListener", {{"onPick", onPick}});
}

const std::shared_ptr<ImageTool::ImageToolListener>& ImageTool::imageToolListener() {
    return TheOne<ImageToolListener>();
}
JavaObjectPtr AsJava(const std::shared_ptr<ImageTool::ImageToolListener>& listener) {
    auto onCallback = [weak = std::weak_ptr(listener)](bool status, const std::string& json) {
        auto alive = weak.lock();
        // Each callback serves one answer. It is taken out before it is called, so it can set the
        // next one itself, and a second answer without a new callback does nothing.
        if (auto once = alive ? std::exchange(alive->CompleteDelegate, nullptr) : nullptr) once(status, json);
    };
    return Implement("com.kestrel.android.CallBack", {{"onCallback", Posted<bool, std::string>(onCallback)}});
}

// ---- network ------------------------------------------------------------------------------------

static std::mutex stateMutex;  // Java writes on its thread
// Written together by onComplete and read one at a time by the two getters, all under stateMutex.
static int32_t lastState = 0;
static std::string lastMsg;

int32_t NetWorkState::curState() {
    std::lock_guard lock(stateMutex);
    return lastState;
}
std::string NetWorkState::curMsg() {
    std::lock_guard lock(stateMutex);
    // The copy is made while the lock is still held, so the caller never shares the text with
    // Java's thread.
    return lastMsg;
}

const std::shared_ptr<NetWorkState::NetWorkStateReceiverListener>&
NetWorkState::netWorkStateReceiverListener() {
    return TheOne<NetWorkStateReceiverListener>();
}
JavaObjectPtr AsJava(const std::shared_ptr<NetWorkState::NetWorkStateReceiverListener>& listener) {
    auto onComplete = [tell =
                           Forward(listener, &NetWorkState::NetWorkStateReceiverListener::CompleteDelegate)](
                          const JavaArguments& arguments) {
        {
            // Stored on Java's thread before the callback is posted, so the getters already give
            // this state, or a newer one, when the callback runs. The block releases the lock
            // before tell is called.
            std::lock_guard lock(stateMutex);
            lastState = engine::FromJava<int32_t>(arguments.at(0), "onComplete");
            lastMsg = engine::FromJava<std::string>(arguments.at(1), "onComplete");
        }
        return tell(arguments);
    };
    return Implement("com.kestrel.android.NetWorkStateReceiverListener", {{"onComplete", onComplete}});
}

}  // namespace Kestrel
