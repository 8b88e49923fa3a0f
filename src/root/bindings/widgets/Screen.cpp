/*
 * Binds the safe area adapter and the guide mask. The adapter offers functions only, while the
 * mask mainly offers fields for its timing, camera and rectangles, plus one function that changes
 * the effect.
 */
#include "script/Binding.h"
#include "widgets/screen/GuideMask.h"
#include "widgets/screen/SafeAreaAdpater.h"

void BindSafeAreaAdpater(script::ClassTree& tree) {
    using A = SafeAreaAdpater;
    tree.Class<A>().Fn<&A::SetSafeAreaChangeCallBack>("SetSafeAreaChangeCallBack").Fn<&A::Bind>("Bind");
}
void BindGuideMask(script::ClassTree& tree) {
    using M = GuideMask;
    tree.Class<M>()
        .Fn<&M::DoChangeEffect>("DoChangeEffect")
        .Var<&M::Instance>("Instance")
        .Var<&M::ChangeSpeed>("ChangeSpeed")
        .Var<&M::Acceleration>("Acceleration")
        .Var<&M::waitTime>("waitTime")
        .Var<&M::uiRect>("uiRect")
        .Var<&M::cam>("cam")
        .Var<&M::rootRect>("rootRect");
}
