#include "diagnostics/tools/EditorResourceMgr.h"
#include "diagnostics/tools/LuaConsole.h"
#include "diagnostics/tools/RuntimeGUIMgr.h"
#include "script/Binding.h"

void BindLuaConsole(script::ClassTree& tree) {
    tree.Library("LuaConsole").Fn<&LuaConsole::SendLuaCmdToCSharp>("SendLuaCmdToCSharp");
}
void BindEditorResourceMgr(script::ClassTree& tree) {
    using Mgr = EditorResourceMgr;
    tree.Library("EditorResourceMgr")
        .Fn<&Mgr::IsExistsAsset>("IsExistsAsset")
        .Fn<&Mgr::LoadObject>("LoadObject")
        .Fn<&Mgr::LoadLevelSync>("LoadLevelSync")
        .Fn<&Mgr::LoadLevelAsync>("LoadLevelAsync")
        .Fn<&Mgr::CacheOrginalInstanceMapping>("CacheOrginalInstanceMapping")
        .Fn<&Mgr::SweepOriginalInstanceIdMap>("SweepOriginalInstanceIdMap")
        .Fn<&Mgr::IsCanLoadAssetInSceneObj>("IsCanLoadAssetInSceneObj");
}
void BindSingleton_RuntimeGUIMgr(script::ClassTree& tree) {
    tree.Class<Singleton_RuntimeGUIMgr>().Get<&RuntimeGUIMgr::Instance>("Instance");
}
void BindRuntimeGUIMgr(script::ClassTree& tree) {
    tree.Class<RuntimeGUIMgr>()
        .Fn<&RuntimeGUIMgr::IsGUIOpening>("IsGUIOpening")
        .Fn<&RuntimeGUIMgr::GetGameSpeed>("GetGameSpeed");
}
