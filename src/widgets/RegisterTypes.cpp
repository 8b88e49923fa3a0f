#include "widgets/RegisterTypes.h"

#include "widgets/UINameTable.h"
#include "widgets/cells/ScrollViews.h"
#include "widgets/controls/ButtonReactions.h"
#include "widgets/controls/DropdownEx.h"
#include "widgets/controls/MeshSprite.h"
#include "widgets/controls/ShrinkButton.h"
#include "widgets/controls/UIJoystick.h"
#include "widgets/controls/UIMouseClick.h"
#include "widgets/controls/UISpriteSwitch.h"
#include "widgets/controls/UITemplateLoader.h"
#include "widgets/events/ClickSound.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/PassEvent.h"
#include "widgets/events/ToggleClickHandler.h"
#include "widgets/events/UIBlock.h"
#include "widgets/events/UIDrag.h"
#include "widgets/images/CircleImage.h"
#include "widgets/images/LoadRawImageURL.h"
#include "widgets/layout/FlowLayoutGroup2.h"
#include "widgets/layout/RadialLayoutGroup.h"
#include "widgets/models/UI3DModel.h"
#include "widgets/models/UI3DShadow.h"
#include "widgets/models/UIEffect.h"
#include "widgets/orders/Grey.h"
#include "widgets/orders/UIOverrideOrder.h"

void widgets::RegisterTypes(engine::Types& types) {
    types.Add<ButtonClickScale>();
    types.Add<ButtonClickSound>();
    types.Add<CellScroll::K2::Cell>();
    types.Add<Kestrel::CircleImage>();
    types.Add<Kestrel::CircleRawImage>();
    types.Add<Kestrel::ClickSound>();
    types.Add<CellScroll::K2::CommonCell>();
    types.Add<CellScroll::K2::CommonScrollView>();
    types.Add<DescribeTitle>();
    types.Add<DropdownEx>();
    types.Add<Kestrel::EventTriggerListener>();
    types.Add<Kestrel::FlowLayoutGroup2>();
    types.Add<Kestrel::LoadRawImageURL>();
    types.Add<MeshSprite>();
    types.Add<Kestrel::PassPointerClickEvent>();
    types.Add<Kestrel::PassPointerDownEvent>();
    types.Add<Kestrel::PassPointerUpEvent>();
    types.Add<PenetratEvent>();
    types.Add<PressActivator>();
    types.Add<Kestrel::RadialLayoutGroup>();
    types.Add<CellScroll::K2::ScrollView>();
    types.Add<ShrinkButton>();
    types.Add<Kestrel::ToggleClickHandler>();
    types.Add<Kestrel::UIBlock>();
    types.Add<Kestrel::UIBlockPolygon>();
    types.Add<UI3DModel>();
    types.Add<UI3DShadow>();
    types.Add<UIBundleDependChecker>();
    types.Add<UIButtonGrey>();
    types.Add<UIDrag>();
    types.Add<UIEffect>();
    types.Add<UIGrey>();
    types.Add<UIJoystick>();
    types.Add<UIMouseClick>();
    types.Add<Kestrel::UINameTable>();
    types.Add<UIOverrideOrder>();
    types.Add<UIReAdjustLocalPosToInt>();
    types.Add<User::UISpriteSwitch>();
    types.Add<UITemplateLoaderSync>();
    types.Add<UITemplatePanel>();
}
