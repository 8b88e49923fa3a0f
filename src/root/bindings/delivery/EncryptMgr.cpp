/*
 * Exposes asset encryption to scripts: setting up the key, testing whether an asset is encrypted,
 * reading and decrypting, and resolving alias paths.
 */
#include "delivery/EncryptMgr.h"

#include "script/Binding.h"

using QelEngine::WebGL::EncryptMgr;

void BindEncryptMgr(script::ClassTree& tree) {
    tree.Class<EncryptMgr>()
        .Fn<&EncryptMgr::InitEncryptKey>("InitEncryptKey")
        .Fn<&EncryptMgr::IsEncryptAsset>("IsEncryptAsset")
        .Fn<&EncryptMgr::ReadEncryptFile>("ReadEncryptFile")
        .Fn<&EncryptMgr::DecryptAgentAssets>("DecryptAgentAssets")
        .Fn<&EncryptMgr::GetAliasResPath>("GetAliasResPath");
}
