/*
 * Keeps a developer's command line with a history that the arrow keys page through, and sends the
 * line to the scripts on Return. OnKeyUp feeds the frame's released keys to Handle, which moves
 * through historyList or calls ExecuteGm. The history is read from the preferences before its
 * first use, and a command is stored just before it goes out.
 */
#include "diagnostics/tools/DeveloperGm.h"

#include "diagnostics/RootAccess.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Preferences.h"

static const std::string CountKey = "history_gm_count";
static std::string SlotKey(int32_t slot) { return "history_gm_" + std::to_string(slot); }

void DeveloperGm::ReloadHistory() {
    const engine::Preferences& stored = *engine::Current().preferences;
    const int32_t count = std::min(stored.GetInt(CountKey), int32_t(MaxHistory));
    for (int32_t slot = 0; slot < count; ++slot) {
        // An empty line takes a place in historyList but is never stored, so its slot can read as
        // empty and is passed over here.
        if (std::string gm = stored.GetString(SlotKey(slot)); !gm.empty()) historyList.push_back(gm);
        history_index = int32_t(historyList.size()) - 1;
    }
}

void DeveloperGm::LoadHistoryOnce() {
    if (!std::exchange(is_reloaded, true)) ReloadHistory();
}

std::string DeveloperGm::GetLastGm() {
    LoadHistoryOnce();
    return historyList.empty() ? "" : historyList.back();
}

void DeveloperGm::Show(int32_t index) {
    // At either end the line being edited stays as it is; Handle still reports the key as used.
    if (index < 0 || index >= int32_t(historyList.size())) return;
    history_index = index;
    GmContent = historyList[size_t(index)];
}

bool DeveloperGm::Handle(int32_t key) {
    switch (key) {
        case engine::KeyCode::UpArrow:
            Show(history_index - 1);
            return true;
        case engine::KeyCode::DownArrow:
            Show(history_index + 1);
            return true;
        case engine::KeyCode::Return:
            ExecuteGm();
            return true;
        default:
            return false;
    }
}

bool DeveloperGm::OnKeyUp() {
    LoadHistoryOnce();
    bool isHandled = false;
    // Runs over a copy, since Return can run a command while the loop is still going.
    for (int32_t key : std::vector(engine::Current().input->releasedKeys)) isHandled |= Handle(key);
    return isHandled;
}

void DeveloperGm::ExecuteGm() {
    LoadHistoryOnce();
    if (historyList.empty() || historyList.back() != GmContent) {
        if (historyList.size() >= MaxHistory) historyList.erase(historyList.begin());
        historyList.push_back(GmContent);
    }
    history_index = int32_t(historyList.size()) - 1;
    if (!diagnostics::root.Exists() || GmContent.empty()) return;
    engine::Preferences& stored = *engine::Current().preferences;
    stored.SetInt(CountKey, int32_t(historyList.size()));
    stored.SetString(SlotKey(history_index), GmContent);
    diagnostics::root.ExecuteGm(std::string(GmContent));  // the command may change the line
}
