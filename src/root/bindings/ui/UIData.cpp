#include "ui/UIData.h"

#include "script/Binding.h"

void BindUIData(script::ClassTree& tree) { tree.Class<UIData>().Fn<&UIData::GetString>("GetString"); }
