/*
 * Gives scripts a one-call library that counts a string's characters.
 */
#include "core/StringUtil.h"

#include "script/Binding.h"

void BindStringUtil(script::ClassTree& tree) {
    tree.Library("StringUtil").Fn<&StringUtil::GetCharacterCount>("GetCharacterCount");
}
