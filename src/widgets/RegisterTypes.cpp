#include "widgets/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "widgets/NodeTemplateList.h"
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
#include "widgets/emoji/EmojiText.h"
#include "widgets/emoji/EmojiTextShadow.h"
#include "widgets/events/ClickSound.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/PassEvent.h"
#include "widgets/events/ToggleClickHandler.h"
#include "widgets/events/UIBlock.h"
#include "widgets/events/UIDrag.h"
#include "widgets/images/CircleImage.h"
#include "widgets/images/LoadRawImageURL.h"
#include "widgets/layout/Accordion.h"
#include "widgets/layout/FlowLayoutGroup2.h"
#include "widgets/layout/RadialLayoutGroup.h"
#include "widgets/text/DamageText.h"
#include "widgets/text/TextInputLimitChar.h"
#include "widgets/text/TextSpacing.h"
#include "widgets/text/VirticalText.h"
#include "widgets/views/GridView.h"
#include "widgets/views/LinearView.h"
#include "widgets/views/ListViewPageScroll.h"
#include "widgets/views/ListViewSimpleDelegate.h"
#include "widgets/views/PageViewSimpleDelegate.h"

void widgets::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::Accordion>();
    types.Add<Kestrel::AccordionElement>();
    types.Add<ButtonClickScale>();
    types.Add<ButtonClickSound>();
    types.Add<CellScroll::K2::Cell>();
    types.Add<Kestrel::CircleImage>();
    types.Add<Kestrel::CircleRawImage>();
    types.Add<Kestrel::ClickSound>();
    types.Add<CellScroll::K2::CommonCell>();
    types.Add<CellScroll::K2::CommonScrollView>();
    types.Add<DamageText>();
    types.Add<DamageTextControllerUV>();
    types.Add<DescribeTitle>();
    types.Add<DropdownEx>();
    types.Add<EmojiTextSpace::EmojiText>();
    types.Add<EmojiTextSpace::EmojiTextShadow>();
    types.Add<Kestrel::EventTriggerListener>();
    types.Add<Kestrel::FlowLayoutGroup2>();
    types.Add<Kestrel::GridView>(UpdateOrder::Lists);
    types.Add<Kestrel::LinearView>(UpdateOrder::Lists);
    types.Add<ListViewCell>();
    types.Add<ListViewPageScroll>();
    types.Add<ListViewPageScroll2>();
    types.Add<ListViewSimpleDelegate>();
    types.Add<Kestrel::LoadRawImageURL>();
    types.Add<MeshSprite>();
    types.Add<Kestrel::NodeTemplateList>();
    types.Add<Kestrel::PageView>(UpdateOrder::Lists);
    types.Add<PageViewSimpleDelegate>();
    types.Add<Kestrel::PassPointerClickEvent>();
    types.Add<Kestrel::PassPointerDownEvent>();
    types.Add<Kestrel::PassPointerUpEvent>();
    types.Add<PenetratEvent>();
    types.Add<PressActivator>();
    types.Add<Kestrel::RadialLayoutGroup>();
    types.Add<CellScroll::K2::ScrollView>();
    types.Add<ShrinkButton>();
    types.Add<TextInputLimitChar>();
    types.Add<TextSpacing>();
    types.Add<Kestrel::ToggleClickHandler>();
    types.Add<Kestrel::UIBlock>();
    types.Add<Kestrel::UIBlockPolygon>();
    types.Add<UIBundleDependChecker>();
    types.Add<UIDrag>();
    types.Add<UIJoystick>();
    types.Add<UIMouseClick>();
    types.Add<Kestrel::UINameTable>();
    types.Add<User::UISpriteSwitch>();
    types.Add<UITemplateLoaderSync>();
    types.Add<UITemplatePanel>();
    types.Add<VirticalText>();
}
