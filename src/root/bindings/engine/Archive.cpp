#include "engine/Archive.h"

#include "script/Binding.h"

using engine::Archive;

static engine::Ref<engine::Object> Load(Archive& archive, const std::string& asset,
                                        const base::TypeInfo* type) {
    return archive.Load(asset, *type);
}
static std::shared_ptr<engine::ArchiveRequest> LoadAsync(Archive& archive, const std::string& asset,
                                                         const base::TypeInfo* type) {
    return archive.LoadAsync(asset, *type);
}

void BindArchive(script::ClassTree& tree) {
    tree.Class<Archive>()
        .Fn<&Load>("Load")
        .Fn<&LoadAsync>("LoadAsync")
        .Fn<&Archive::AssetNames>("AssetNames")
        .Fn<&Archive::Unload>("Unload");
}
void BindArchiveRequest(script::ClassTree& tree) {
    tree.Class<engine::ArchiveRequest>().Get<&engine::ArchiveRequest::asset>("asset");
}
