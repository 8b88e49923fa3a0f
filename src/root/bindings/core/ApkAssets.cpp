/*
 * Gives scripts a library for reading packaged text and testing whether it exists.
 */
#include "core/ApkAssets.h"

#include "script/Binding.h"

void BindApkAssets(script::ClassTree& tree) {
    tree.Library("ApkAssets").Fn<&ApkAssets::ReadAllText>("ReadAllText").Fn<&ApkAssets::Existed>("Existed");
}
