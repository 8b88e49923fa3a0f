#include "root/GameRoot.h"

#include "diagnostics/FPSSampler.h"
#include "script/Binding.h"

void BindGameRoot(script::ClassTree& tree) {
    using script::Opt;
    using script::Text;
    tree.Class<GameRoot>()
        .Fn<&GameRoot::GetPackageVersion>("GetPackageVersion")
        .Fn<&GameRoot::GetLuaVersoin>("GetLuaVersoin")
        .Fn<&GameRoot::GetAssetVersion>("GetAssetVersion")
        .Fn<&GameRoot::GetUpdateUrl>("GetUpdateUrl")
        .Fn<&GameRoot::GetQueryContent>("GetQueryContent")
        .Fn<&GameRoot::OnEnterGameScene>("OnEnterGameScene")
        .Fn<&GameRoot::OnStartRequireExtendedList>("OnStartRequireExtendedList")
        .Fn<&GameRoot::OnExtendedListCreateSucc>("OnExtendedListCreateSucc")
        .Fn<&GameRoot::IsLuaFileExist>("IsLuaFileExist")
        .Fn<Opt<&GameRoot::AddLuaWarning, Text("Low")>>("AddLuaWarning")
        .Fn<&GameRoot::Restart>("Restart")
        .Fn<&GameRoot::PruneLuaBundles>("PruneLuaBundles")
        .Fn<&GameRoot::SetCrashReportUserID>("SetCrashReportUserID")
        .Fn<Opt<&GameRoot::UpdateLogEnable, false>>("UpdateLogEnable")
        .Fn<&GameRoot::DestoryLoaderView>("DestoryLoaderView")
        .Fn<&GameRoot::SetWXDiskInterval>("SetWXDiskInterval")
        .Fn<&GameRoot::StartPreloadLoginCg>("StartPreloadLoginCg")
        .Fn<&GameRoot::StopPreloadLoginCg>("StopPreloadLoginCg")
        .Fn<&GameRoot::PreDownloadLuaBundles>("PreDownloadLuaBundles")
        .Fn<&GameRoot::DownloadLuaBundles>("DownloadLuaBundles")
        .Fn<&GameRoot::PreDownloadGameLuaBundles>("PreDownloadGameLuaBundles")
        .Fn<&GameRoot::DownloadGameLuaBundles>("DownloadGameLuaBundles")
        .Fn<&GameRoot::RegisterGameBaseLzmaLoadSuccCallback>("RegisterGameBaseLzmaLoadSuccCallback")
        .Fn<&GameRoot::PreDownloadGameScene>("PreDownloadGameScene")
        .Fn<&GameRoot::RequieNeedUseFullPath>("RequieNeedUseFullPath")
        .Fn<&GameRoot::GetFPSSampler>("GetFPSSampler")
        .Fn<&GameRoot::GetDebugTrackback>("GetDebugTrackback")
        .Fn<&GameRoot::OnLogin>("OnLogin")
        .Fn<&GameRoot::SetLuaDelayGCEnable>("SetLuaDelayGCEnable")
        .Var<&GameRoot::G_EffectLayer>("G_EffectLayer")
        .Get<&GameRoot::Instance>("Instance");
}
