/*
 * Lets scripts create, look up and release scene objects through SceneObjects, which also has its
 * start, stop and update calls bound here.
 */
#include "assets/SceneObjects.h"

#include "script/Binding.h"

void BindSceneObjects(script::ClassTree& tree) {
    using QelEngine::WebGL::SceneObjects;
    using script::none;
    using script::Opt;
    // Release has two defaults: a script that gives only the leading arguments gets none and false
    // for the last two. The other Opt calls here default just their last argument to none, and the
    // WithRequester variants have no defaults at all.
    tree.Class<SceneObjects>("SceneObjects")
        .Fn<&SceneObjects::Initialize>("Initialize")
        .Fn<&SceneObjects::OnGameStop>("OnGameStop")
        .Fn<Opt<&SceneObjects::TryGetOrCreateInId, none>>("TryGetOrCreateInId")
        .Fn<Opt<&SceneObjects::CreateAndAttachInId, none>>("CreateAndAttachInId")
        .Fn<&SceneObjects::CreateAndAttachInIdWithRequester>("CreateAndAttachInIdWithRequester")
        .Fn<Opt<&SceneObjects::CreateInId, none>>("CreateInId")
        .Fn<&SceneObjects::CreateInIdWithRequester>("CreateInIdWithRequester")
        .Fn<Opt<&SceneObjects::Create, none>>("Create")
        .Fn<Opt<&SceneObjects::ReleaseInObj, none>>("ReleaseInObj")
        .Fn<Opt<&SceneObjects::Release, none, false>>("Release")
        .Fn<&SceneObjects::Update>("Update")
        .Fn<&SceneObjects::TryGetGoAbAssetName>("TryGetGoAbAssetName")
        .Fn<&SceneObjects::TryGetGoTemplate>("TryGetGoTemplate");
}
