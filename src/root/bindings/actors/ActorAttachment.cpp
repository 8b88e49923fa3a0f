/*
 * Makes two attachment classes callable from scripts: each function adds one class to the tree it
 * is given and chains the members under the names that scripts use. The two by-name mount calls go
 * through Opt with the text "mount_point", which stands in for their last argument when a script
 * leaves it out.
 */
#include "actors/ActorAttachment.h"

#include "actors/AttachObject.h"
#include "script/Binding.h"

void BindActorAttachment(script::ClassTree& tree) {
    using script::Opt;
    using script::Text;
    tree.Class<ActorAttachment>()
        .Fn<&ActorAttachment::GetAttachPoint>("GetAttachPoint")
        .Fn<&ActorAttachment::GetMount>("GetMount")
        .Fn<&ActorAttachment::SetMountUpTriggerEnable>("SetMountUpTriggerEnable")
        .Fn<&ActorAttachment::AddMount>("AddMount")
        .Fn<Opt<&ActorAttachment::AddMountByName, Text{"mount_point"}>>("AddMountByName")
        .Fn<&ActorAttachment::AddFightMount>("AddFightMount")
        .Fn<Opt<&ActorAttachment::AddFightMountByName, Text{"mount_point"}>>("AddFightMountByName")
        .Fn<&ActorAttachment::RemoveMount>("RemoveMount")
        .Get<&ActorAttachment::Prof>("Prof");
}

void BindAttachObject(script::ClassTree& tree) {
    tree.Class<AttachObject>()
        .Fn<&AttachObject::SetAttached>("SetAttached")
        .Fn<&AttachObject::CleanAttached>("CleanAttached")
        .Fn<&AttachObject::SetTransform>("SetTransform");
}
