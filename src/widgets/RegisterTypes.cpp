#include "widgets/RegisterTypes.h"

#include "widgets/UINameTable.h"
#include "widgets/controls/UISpriteSwitch.h"
#include "widgets/events/ClickSound.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/PassEvent.h"
#include "widgets/events/ToggleClickHandler.h"
#include "widgets/events/UIBlock.h"

void widgets::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::ClickSound>();
    types.Add<Kestrel::EventTriggerListener>();
    types.Add<Kestrel::PassPointerClickEvent>();
    types.Add<Kestrel::PassPointerDownEvent>();
    types.Add<Kestrel::PassPointerUpEvent>();
    types.Add<Kestrel::ToggleClickHandler>();
    types.Add<Kestrel::UIBlock>();
    types.Add<Kestrel::UIBlockPolygon>();
    types.Add<Kestrel::UINameTable>();
    types.Add<PenetratEvent>();
    types.Add<User::UISpriteSwitch>();
}
