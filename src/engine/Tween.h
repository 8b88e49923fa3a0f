// Values on their way from one number to another, stepped once a frame.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Delegate.h"
#include "base/Typed.h"

struct TweenHookName;  // by which scripts know the type of its listeners

namespace engine {

enum class Ease { Linear, InQuad, OutQuad, InOutQuad };

class Tween final : public base::Typed {
    TYPED(Tween, base::Typed, "Engine.Tween")

    using Hook = base::Delegate<void(), TweenHookName>;

    void SetEase(Ease value) { ease = value; }
    void Kill(bool complete = false);  // without completing, onComplete never comes
    bool IsActive() const { return active; }

    float from = 0, to = 0, duration = 0;
    std::function<void(float)> onUpdate;
    std::function<void()> onComplete;
    Hook updated, completed;  // of who was handed the tween, after its maker's
    bool unscaled = false;    // goes on while the game's time stands still
    bool recyclable = false;  // when it ends, what scripts hold of it is taken back

private:
    friend class Tweens;
    Ease ease = Ease::OutQuad;
    float elapsed = 0;
    bool active = true;
};

class Tweens {
public:
    std::shared_ptr<Tween> To(float from, float to, float duration, std::function<void(float)> onUpdate,
                              std::function<void()> onComplete = {});
    void Step(float seconds, float unscaledSeconds);
    void KillAll();  // none completes

    bool defaultRecyclable = false;
    std::function<void(const std::shared_ptr<Tween>&)> onDestroy;  // of each recyclable one that ended

private:
    std::vector<std::shared_ptr<Tween>> tweens;
};

}  // namespace engine
