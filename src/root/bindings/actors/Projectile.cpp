/*
 * Exposes effect playback and two kinds of projectile to scripts. Both projectile classes offer
 * Play and Play2, but only ProjectileSingle also exposes Update.
 */
#include "actors/Projectile.h"

#include "script/Binding.h"

void BindEffectControl(script::ClassTree& tree) {
    using Kestrel::EffectControl;
    // The field fadeout is published as Fadeout with a capital F, so scripts have to use that
    // spelling and not the C++ one.
    tree.Class<EffectControl>()
        .Fn<&EffectControl::WaitFinsh>("WaitFinsh")
        .Fn<&EffectControl::Play>("Play")
        .Fn<&EffectControl::Pause>("Pause")
        .Fn<&EffectControl::Resume>("Resume")
        .Fn<&EffectControl::Stop>("Stop")
        .Fn<&EffectControl::Reset>("Reset")
        .Var<&EffectControl::fadeout>("Fadeout");
}

void BindProjectile(script::ClassTree& tree) {
    tree.Class<Projectile>().Fn<&Projectile::Play>("Play").Fn<&Projectile::Play2>("Play2");
}
void BindProjectileSingle(script::ClassTree& tree) {
    tree.Class<ProjectileSingle>()
        .Fn<&ProjectileSingle::Play>("Play")
        .Fn<&ProjectileSingle::Play2>("Play2")
        .Fn<&ProjectileSingle::Update>("Update");
}
