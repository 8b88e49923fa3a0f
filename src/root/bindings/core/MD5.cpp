/*
 * Offers MD5 hashing to scripts in two libraries, MD5 for strings and files and MD52 separately.
 */
#include "core/MD5.h"

#include "script/Binding.h"

void BindMD5(script::ClassTree& tree) {
    tree.Library("MD5")
        .Fn<&MD5::GetMD5FromString>("GetMD5FromString")
        .Fn<&MD5::GetMD5FromFile>("GetMD5FromFile");
}
void BindMD52(script::ClassTree& tree) { tree.Library("MD52").Fn<&MD52::GetMD5>("GetMD5"); }
