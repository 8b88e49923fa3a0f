#include "core/StringUtil.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindStringUtil(script::ClassTree& tree) {
    tree.Library("StringUtil").Fn<&StringUtil::GetCharacterCount>("GetCharacterCount");
}
