// The client's implementations of further Java callback interfaces: voice, sounds, dialogs, pictures,
// network.
//
// Java gets what `AsJava` makes of a listener. It calls on its own threads; the listener's callback, if it is
// set then and the listener still lives, runs on the main thread.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/JavaBridge.h"

namespace Kestrel {

struct AudioGVoice {
    struct AudioGVoiceListener {
        std::function<void(const std::string& fileID, const std::string& str)> RecorderDelegate;
        std::function<void()> PlayEndDelegate;
        std::function<void(const std::string& ret, const std::string& msg)> ErrorDelegate;
        std::function<void(const std::string& fileID, const std::string& text)> SpeechToTextDelegate;
        std::function<void(bool isSuccess, const std::string& msg)> InitDelegate;
    };
    static const std::shared_ptr<AudioGVoiceListener>& audioGVoiceListener();
};

struct AudioPlayer {
    struct AudioPlayerListener {
        std::function<void()> CompleteDelegate;
    };
    static const std::shared_ptr<AudioPlayerListener>& audioPlayerListener();
};

struct AudioRecorder {
    struct AudioRecorderListener {
        std::function<void(bool status, int32_t error, const std::string& msg)> CompleteDelegate;
    };
    static const std::shared_ptr<AudioRecorderListener>& audioRecorderListener();
};

struct DialogManager {
    struct DialogListener {
        std::function<void()> callback;
    };
};

struct ImagePicker {
    struct PickListener {
        std::function<void(const std::string& pickedPath, const std::string& scaledPath)> callback;
    };
};

struct ImageTool {
    struct ImageToolListener {
        std::function<void(bool status, const std::string& json)> CompleteDelegate;  // called once
    };
    static const std::shared_ptr<ImageToolListener>& imageToolListener();
};

struct NetWorkState {
    struct NetWorkStateReceiverListener {
        std::function<void(int32_t state, const std::string& msg)> CompleteDelegate;
    };
    static const std::shared_ptr<NetWorkStateReceiverListener>& netWorkStateReceiverListener();
    // As Java told last, also before the callback has run.
    static int32_t curState();
    static std::string curMsg();
};

using JavaObjectPtr = std::shared_ptr<engine::JavaObject>;
JavaObjectPtr AsJava(const std::shared_ptr<AudioGVoice::AudioGVoiceListener>& listener);
JavaObjectPtr AsJava(const std::shared_ptr<AudioPlayer::AudioPlayerListener>& listener);
JavaObjectPtr AsJava(const std::shared_ptr<AudioRecorder::AudioRecorderListener>& listener);
JavaObjectPtr AsJava(const std::shared_ptr<DialogManager::DialogListener>& listener);
JavaObjectPtr AsJava(const std::shared_ptr<ImagePicker::PickListener>& listener);
JavaObjectPtr AsJava(const std::shared_ptr<ImageTool::ImageToolListener>& listener);
JavaObjectPtr AsJava(const std::shared_ptr<NetWorkState::NetWorkStateReceiverListener>& listener);

}  // namespace Kestrel
