/*
 * Opens a copy of a hidden template as a list with one row a text, and turns a tap on a row into a
 * new value. Show makes the copy, fills its rows and lays an unseen catcher of taps behind it;
 * Hide takes both away, and disabling goes through it too. Rows are made only on opening, so texts
 * added to an open list appear the next time. `list` tells whether it is open.
 */
#include "ui/controls/Dropdown.h"

#include <algorithm>

#include "engine/AuthoredData.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/Canvas.h"
#include "ui/controls/Button.h"
#include "ui/controls/Toggle.h"
#include "ui/events/GraphicRaycaster.h"
#include "ui/graphics/Image.h"
#include "ui/text/Text.h"

using engine::RectTransform;
using engine::Ref;
using engine::SceneObject;

static constexpr int32_t ListOrder = 30000;  // above all screens

void Dropdown::Fields(engine::FieldVisitor& v) {
    Selectable::Fields(v);
    v("options", options);
    v("value", value);
    v("template", listTemplate);
    v("captionText", captionText);
}

void Dropdown::OnEnable() {
    Selectable::OnEnable();
    if (listTemplate) listTemplate->SetActive(false);
    RefreshShownValue();
}
void Dropdown::OnDisable() {
    Hide();
    Selectable::OnDisable();
}
void Dropdown::OnPointerClick(const PointerEvent&) { Show(); }
void Dropdown::OnSubmit(const UIEvent&) { Show(); }
void Dropdown::OnCancel(const UIEvent&) { Hide(); }

// ---- the value ----------------------------------------------------------------------------------

void Dropdown::SetValue(int32_t index) {
    // With three texts 7 becomes 2; with none the upper bound is held at 0, as clamp needs its
    // bounds in order.
    index = std::clamp(index, 0, std::max(int32_t(options.size()) - 1, 0));
    if (value == index) return;
    value = index;
    RefreshShownValue();
    onValueChanged.Raise(index);
}
void Dropdown::AddOptions(const std::vector<std::string>& texts) {
    options.insert(options.end(), texts.begin(), texts.end());
    RefreshShownValue();
}
void Dropdown::ClearOptions() {
    options.clear();
    // Listeners of onValueChanged aren't told of this reset.
    value = 0;
    RefreshShownValue();
}
void Dropdown::RefreshShownValue() {
    // A value read through Fields hasn't been limited by SetValue, so it may lie outside the
    // texts; the caption is then blank.
    const bool isKnown = value >= 0 && size_t(value) < options.size();
    if (captionText) captionText->SetText(isKnown ? options[size_t(value)] : "");
}

// ---- the list -----------------------------------------------------------------------------------

Ref<SceneObject> Dropdown::CreateDropdownList(const Ref<SceneObject>& original) {
    auto made = engine::Instantiate(original, original->Parent());
    made->SetActive(true);
    return made;
}
void Dropdown::DestroyDropdownList(const Ref<SceneObject>& shown) {
    shown->SetActive(false);
    engine::Destroy(shown);
}

void Dropdown::Show() {
    if (list || !listTemplate || !IsActiveAndEnabled() || !IsInteractable()) return;
    list = CreateDropdownList(listTemplate);
    // Switching the copy on may have disabled this control, whose OnDisable then ran Hide while
    // `list` was still empty; so the copy is taken away here.
    if (!IsActiveAndEnabled()) return Hide();  // by who was told of it
    FillList();
    CatchOtherTaps();
}
void Dropdown::Hide() {
    engine::Destroy(std::exchange(blocker, nullptr));
    if (const auto shown = std::exchange(list, nullptr)) DestroyDropdownList(shown);
}

// A row for each text, below one another.
void Dropdown::FillList() {
    const auto toggles = list->GetInChildren<Toggle>(true);
    if (toggles.empty()) return;
    const Ref<SceneObject> first = &toggles.front()->Owner();
    RectTransform* place = first->Transform().AsRect();
    const float height = place ? place->Rect().height : 0;
    const engine::Vector2 top = place ? place->AnchoredPosition() : engine::Vector2();

    // The template's own row serves as the first one, so without texts it is hidden rather than
    // removed.
    first->SetActive(!options.empty());
    std::vector<Ref<SceneObject>> rows{first};
    while (rows.size() < options.size()) rows.push_back(engine::Instantiate(first, first->Parent()));
    for (size_t i = 0; i < options.size(); ++i) {
        if (RectTransform* at = rows[i]->Transform().AsRect())
            at->SetAnchoredPosition({top.x, top.y - height * float(i)});
        if (const auto texts = rows[i]->GetInChildren<Text>(true); !texts.empty())
            texts.front()->SetText(options[i]);
        const auto toggle = rows[i]->Get<Toggle>();
        toggle->SetGroup(nullptr);  // which would keep the chosen one on, and the list open
        toggle->SetIsOn(int32_t(i) == value);
        // Added after SetIsOn, so marking the chosen row doesn't pick it. The bool is ignored:
        // tapping the chosen row turns it off and still closes the list, while SetValue finds
        // nothing new.
        toggle->onValueChanged.own += EventAction_bool([self = Ref<Dropdown>(this), i](bool) {
            if (!self) return;
            self->Hide();
            self->SetValue(int32_t(i));
        });
    }
    // One row is already counted in the content's size: four rows of height 20 add 60.
    if (RectTransform* content = first->Parent()->Transform().AsRect(); content && rows.size() > 1)
        content->SetSizeDelta(content->SizeDelta() + engine::Vector2{0, height * float(rows.size() - 1)});
}

static void DrawAbove(const Ref<SceneObject>& object, int32_t order) {
    // A canvas of its own lets it sort apart from its parents, and the raycaster lets taps reach
    // it there.
    const auto canvas = object->GetOrAdd<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(order);
    object->GetOrAdd<GraphicRaycaster>();
}
// Something that can't be seen lies over the whole screen, below the list, and closes it.
void Dropdown::CatchOtherTaps() {
    const auto canvas = Canvas::Above(Owner());
    if (!canvas) return;
    DrawAbove(list, ListOrder);
    blocker = SceneObject::Create("Blocker", &canvas->RootCanvas()->Owner());
    const auto place = blocker->AddComponent<RectTransform>();
    // Anchors at both corners and no extra size make it as large as the root canvas.
    place->SetAnchorMin({0, 0});
    place->SetAnchorMax({1, 1});
    place->SetAnchoredPosition({0, 0});
    place->SetSizeDelta({0, 0});
    DrawAbove(blocker, ListOrder - 1);
    // Gives a tap something to hit for the button; alpha 0 keeps it unseen.
    blocker->AddComponent<Image>()->SetColor({1, 1, 1, 0});
    blocker->AddComponent<Button>()->onClick.own += engine::Bind<&Dropdown::Hide>(this);
}
