/*
 * Hands the visitor each field under a name, for the collection and for its entries; the names are
 * separate strings, so renaming a member leaves them as they are.
 */
#include "assets/WebGLXinshouAssets.h"

#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

void WebGLXinshouAssets::AssetItem::Fields(engine::FieldVisitor& v) {
    v("path", path);
    v("guid", guid);
    v("chuangjue", chuangjue);
    v("profFlag", profFlag);
    v("sexFlag", sexFlag);
    v("level", level);
}

void WebGLXinshouAssets::Fields(engine::FieldVisitor& v) {
    v("isUseCollect", isUseCollect);
    v("xinshouRoleLevel", xinshouRoleLevel);
    v("assetList", assetList);
}

}  // namespace QelEngine::WebGL
