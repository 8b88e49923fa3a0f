// What the attaches of UI images and raw images share: a picture in an archive that its graphic waits for,
// shows and gives back when it is switched off.
#pragma once

#include <string>
#include <unordered_set>

#include "engine/Component.h"
#include "engine/Texture.h"
#include "script/CallbackTypes.h"
#include "ui/graphics/Graphic.h"
#include "ui/graphics/UIData.h"

namespace QelEngine::WebGL {

class PictureAttachs;

class PictureAttach : public engine::Component {
    TYPED(PictureAttach, engine::Component, "QelEngine.WebGL.PictureAttach")

    struct Names {
        std::string bundleName, assetName;
        bool AreGiven() const { return !bundleName.empty() && !assetName.empty(); }
        bool operator==(const Names&) const = default;
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    Names AuthoredNames() const;  // of the template's table; none without one
    bool TryUpdateLoad();         // true once there is nothing left to do

protected:
    using Picture = engine::Ref<engine::Asset>;

    virtual PictureAttachs& Registry() const = 0;
    virtual engine::Ref<Graphic> FindGraphic() const = 0;
    // By the names, and from then on until it is there; null while it loads.
    virtual Picture Poll(bool isFirst) = 0;
    virtual void GiveBackPicture() = 0;
    // The load has begun; the picture to show meanwhile, if there is any.
    virtual Picture OnWait() = 0;
    virtual bool HasPicture() const = 0;  // the graphic
    virtual void SetPicture(Graphic& on, const Picture& picture) = 0;
    virtual void OnShown(Graphic& on) = 0;  // the picture itself, not that meanwhile

    void TryReadData();  // the authored names, if the template's table has them
    void Load(const Names& wanted, const Callback& complete);
    void GiveBack();

    Names names;
    engine::Ref<Graphic> graphic;  // known from the first time it is enabled
    Callback loadComplete;         // till the picture is shown
    bool isActive = false;
    bool isDynamicLoad = false;  // the names came at run time
    bool isEnabledByScripts = false;
    engine::Ref<UIData> uiData;

private:
    enum class LoadState {
        None,
        Loading,
        LoadedAndNeedRelease,   // holds the picture
        LoadedAndDonotRelease,  // set for who asked, without keeping it
    };

    int32_t bundleNameStrId = 0, assetNameStrId = 0;  // in the template's table
    bool isDataReaded = false;
    LoadState loadState = LoadState::None;
};

// Those that still wait.
class PictureAttachs {
public:
    void Add(const engine::Ref<PictureAttach>& attach) { waiting.insert(attach); }
    void Remove(const engine::Ref<PictureAttach>& attach) { waiting.erase(attach); }
    void Update();
    void Clear() { waiting.clear(); }

private:
    std::unordered_set<engine::Ref<PictureAttach>> waiting;
};

}  // namespace QelEngine::WebGL
