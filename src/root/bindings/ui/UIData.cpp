/*
 * Lets scripts call GetString on UIData, its one bound member.
 */
#include "ui/graphics/UIData.h"

#include "script/Binding.h"

void BindUIData(script::ClassTree& tree) { tree.Class<UIData>().Fn<&UIData::GetString>("GetString"); }
