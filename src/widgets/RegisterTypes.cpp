/*
 * Hands the toolkit's component types to the engine's type registry, one call for each type. The
 * entries run alphabetically by class name with the namespace left out, so Kestrel::Accordion
 * comes first and User::UISpriteSwitch stands among the UI names. Three of them also pass an
 * update order. Shared bases such as AnimatedCell and SelectingScrollView have no entry; the final
 * classes built on them do.
 */
#include "widgets/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "widgets/NodeTemplateList.h"
#include "widgets/cells/ScrollViews.h"
#include "widgets/controls/ButtonEx.h"
#include "widgets/controls/ButtonReactions.h"
#include "widgets/controls/DropdownEx.h"
#include "widgets/controls/MeshSprite.h"
#include "widgets/controls/ShrinkButton.h"
#include "widgets/controls/ToggleReactions.h"
#include "widgets/controls/UIJoystick.h"
#include "widgets/controls/UIMouseClick.h"
#include "widgets/controls/UISpriteSwitch.h"
#include "widgets/controls/UITemplateLoader.h"
#include "widgets/effects/BevelEffects.h"
#include "widgets/effects/GeometryEffects.h"
#include "widgets/effects/K2Grey.h"
#include "widgets/effects/LetterPlaces.h"
#include "widgets/effects/UIClipModifier.h"
#include "widgets/effects/UIGradient.h"
#include "widgets/effects/UIGrayscale.h"
#include "widgets/effects/UIMaterialEffect.h"
#include "widgets/effects/UIOverlayTexture.h"
#include "widgets/emoji/EmojiText.h"
#include "widgets/emoji/EmojiTextShadow.h"
#include "widgets/events/ClickSound.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/PassEvent.h"
#include "widgets/events/ToggleClickHandler.h"
#include "widgets/events/UIBlock.h"
#include "widgets/events/UIDrag.h"
#include "widgets/follow/UIFollowDistance.h"
#include "widgets/follow/UIFollowTarget.h"
#include "widgets/images/CircleImage.h"
#include "widgets/images/LoadRawImageURL.h"
#include "widgets/layout/Accordion.h"
#include "widgets/layout/FlowLayoutGroup2.h"
#include "widgets/layout/RadialLayoutGroup.h"
#include "widgets/models/UI3DModel.h"
#include "widgets/models/UI3DShadow.h"
#include "widgets/models/UIEffect.h"
#include "widgets/orders/Grey.h"
#include "widgets/orders/UIOverrideOrder.h"
#include "widgets/screen/GuideMask.h"
#include "widgets/screen/ResolutionAdapters.h"
#include "widgets/screen/SafeAreaAdpater.h"
#include "widgets/tables/UIEventBind.h"
#include "widgets/tables/UINameTable.h"
#include "widgets/tables/UIVariableTable.h"
#include "widgets/text/DamageText.h"
#include "widgets/text/TextInputLimitChar.h"
#include "widgets/text/TextSpacing.h"
#include "widgets/text/VirticalText.h"

// The types are template arguments, so the list is settled at compile time. A new component needs
// its header above and its own line here; deriving from a listed class does not list it.
void widgets::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::Accordion>();
    types.Add<Kestrel::AccordionElement>();
    types.Add<Kestrel::ButtonActivator>();
    // Adds a Kestrel::UIBlock to its object at run time when there is no Graphic, so it depends on
    // that entry further down as well.
    types.Add<ButtonClickScale>();
    // A different type from Kestrel::ClickSound below: this one takes its path from a UIData table
    // by a numeric id.
    types.Add<ButtonClickSound>();
    types.Add<Kestrel::ButtonEx>();
    // Does its work only beside a ButtonEx, whose events it follows, and passes the gray values on
    // to a UIGrayscale.
    types.Add<Kestrel::ButtonTransition>();
    // ScrollView looks for this very type when it orders its cells, so a CommonCell, though it
    // shares the base AnimatedCell, gets no shadow handling.
    types.Add<CellScroll::K2::Cell>();
    types.Add<Kestrel::CircleImage>();
    types.Add<Kestrel::CircleRawImage>();
    types.Add<Kestrel::ClickSound>();
    types.Add<CellScroll::K2::CommonCell>();
    // Selects and scrolls as ScrollView does, but leaves the sibling order of its cells alone.
    types.Add<CellScroll::K2::CommonScrollView>();
    types.Add<DamageText>();
    types.Add<DamageTextControllerUV>();
    // Comes from ButtonReactions.h, yet follows the enabling and disabling of its own object, not
    // a press.
    types.Add<DescribeTitle>();
    types.Add<DropdownEx>();
    types.Add<EmojiTextSpace::EmojiText>();
    types.Add<EmojiTextSpace::EmojiTextShadow>();
    types.Add<Kestrel::EventTriggerListener>();
    types.Add<Kestrel::FlowLayoutGroup2>();
    types.Add<GuideMask>();
    types.Add<K2Grey>();
    types.Add<Kestrel::LoadRawImageURL>();
    types.Add<MeshSprite>();
    types.Add<Kestrel::NodeTemplateList>();
    types.Add<Kestrel::PassPointerClickEvent>();
    types.Add<Kestrel::PassPointerDownEvent>();
    types.Add<Kestrel::PassPointerUpEvent>();
    types.Add<PenetratEvent>();
    types.Add<PressActivator>();
    types.Add<Kestrel::RadialLayoutGroup>();
    types.Add<ResolutionAdapter>();
    types.Add<ResolutionAdapterFixHeight>();
    types.Add<ResolutionImageAdapter>();
    types.Add<SafeAreaAdpater>();
    types.Add<CellScroll::K2::ScrollView>();
    types.Add<ShrinkButton>();
    types.Add<TextInputLimitChar>();
    types.Add<TextSpacing>();
    types.Add<Kestrel::ToggleActivator>();
    types.Add<Kestrel::ToggleAnimator>();
    types.Add<Kestrel::ToggleClickHandler>();
    types.Add<Kestrel::ToggleColor>();
    types.Add<Kestrel::ToggleInteractable>();
    // Not the same type as Kestrel::UIToggleSprite further down; each needs its own entry.
    types.Add<Kestrel::ToggleSprite>();
    types.Add<UI3DModel>();
    types.Add<UI3DShadow>();
    // UpdateOrder::Followers goes to this type, UIFollowDistance and UIFollowTarget; the other
    // entries leave the order argument out.
    types.Add<UIAttachName>(UpdateOrder::Followers);
    types.Add<Kestrel::UIBlock>();
    types.Add<Kestrel::UIBlockPolygon>();
    types.Add<UIBlur>();
    types.Add<UIBundleDependChecker>();
    types.Add<UIButtonGrey>();
    types.Add<Kestrel::UIClipModifier>();
    types.Add<UICurvedText>();
    types.Add<UICylinderText>();
    types.Add<UIDepthEffect>();
    types.Add<UIDrag>();
    types.Add<UIEffect>();
    types.Add<Kestrel::UIEventBindClick>();
    types.Add<Kestrel::UIEventBindDropdown>();
    types.Add<Kestrel::UIEventBindInputField>();
    types.Add<Kestrel::UIEventBindInputFieldKey>();
    types.Add<Kestrel::UIEventBindPressDown>();
    types.Add<Kestrel::UIEventBindPressUp>();
    types.Add<Kestrel::UIEventBindSlider>();
    types.Add<Kestrel::UIEventBindToggle>();
    types.Add<Kestrel::UIEventBindTouch>();
    types.Add<Kestrel::UIEventTable>();
    types.Add<UIFlippable>();
    types.Add<UIFollowDistance>(UpdateOrder::Followers);
    // Has no order argument, unlike its two neighbours.
    types.Add<UIFollowDistanceAnimationCurve>();
    types.Add<UIFollowTarget>(UpdateOrder::Followers);
    types.Add<UIGradient>();
    types.Add<UIGrayscale>();
    // K2Grey, UIButtonGrey, UIGrayscale and UIGrey are four separate types, so one entry can't
    // stand in for another.
    types.Add<UIGrey>();
    types.Add<UIImageMirror>();
    types.Add<UIInnerBevel>();
    types.Add<UIJoystick>();
    types.Add<UILetterSpacing>();
    types.Add<UIMaterialEffect>();
    types.Add<UIMouseClick>();
    types.Add<Kestrel::UINameTable>();
    types.Add<UIOuterBevel>();
    types.Add<UIOverlayTexture>();
    types.Add<UIOverrideOrder>();
    types.Add<UIReAdjustLocalPosToInt>();
    types.Add<UISkew>();
    // The one entry from the User namespace, sorted by its class name like the rest.
    types.Add<User::UISpriteSwitch>();
    types.Add<UITemplateLoaderSync>();
    types.Add<UITemplatePanel>();
    types.Add<UITextExpand>();
    types.Add<Kestrel::UIToggleSprite>();
    types.Add<Kestrel::UIVariableTable>();
    types.Add<VirticalText>();
}
