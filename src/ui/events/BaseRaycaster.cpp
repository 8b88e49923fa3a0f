/*
 * Keeps the enabled raycasters in the order of their enabling, for EventSystem::RaycastAll to go
 * through.
 */
#include "ui/events/BaseRaycaster.h"

using engine::Ref;

static std::vector<Ref<BaseRaycaster>> all;

const std::vector<Ref<BaseRaycaster>>& BaseRaycaster::All() { return all; }
void BaseRaycaster::OnEnable() { all.push_back(this); }
void BaseRaycaster::OnDisable() { std::erase(all, Ref<BaseRaycaster>(this)); }
