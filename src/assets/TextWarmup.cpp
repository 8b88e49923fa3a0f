/*
 * Requests the characters of listed texts from the default font ahead of their use. Initialize
 * fills the queue, StartWarmup and StopWarmup control it, and Update lets it pass items to Warmup.
 */
#include "assets/TextWarmup.h"

#include <algorithm>
#include <utility>

#include "assets/WarmupQueue.h"
#include "engine/FieldVisitor.h"
#include "ui/text/Text.h"

namespace QelEngine::WebGL {

namespace {

struct WarmupItem {
    std::u16string content;
    int32_t fontSize = 0;
};

struct State {
    WarmupQueue<WarmupItem> queue{"Text", 0.1f};
};
State state;

}  // namespace

void TextWarmupSetting::TextItem::Fields(engine::FieldVisitor& v) {
    v("fontName", fontName);
    v("fontSize", fontSize);
    v("content", content);
}
void TextWarmupSetting::Fields(engine::FieldVisitor& v) { v("textList", textList); }

void TextWarmup::Initialize(const engine::Ref<engine::Archive>& misc) {
    // Starting from an empty state keeps a second call from doubling the list, and leaves nothing
    // queued when the archive or the setting is absent.
    state = {};
    const auto setting = misc ? misc->Load<TextWarmupSetting>("textwarmup.asset") : nullptr;
    if (!setting) return;
    size_t totalCharCount = 0;
    for (const auto& item : setting->textList) {
        // The item's fontName isn't carried over: every text goes to the default font. The size
        // counts UTF-16 units, not bytes.
        state.queue.waitList.push_back({base::ToUtf16(item.content), item.fontSize});
        totalCharCount += state.queue.waitList.back().content.size();
    }
    // Short texts go first, and equal lengths keep their listed order: 5, 2, 2 becomes 2, 2, 5.
    std::ranges::stable_sort(state.queue.waitList, {},
                             [](const WarmupItem& item) { return item.content.size(); });
    WebGLLoginLog::LogStep(base::Format("[TextWarmup] Initialize，待预烘文本长度： {0}, {1}",
                                        state.queue.waitList.size(), totalCharCount));
}

void TextWarmup::Clear() { auto old = std::exchange(state, {}); }

void TextWarmup::StartWarmup(float delay, float interval) { state.queue.Start(delay, interval); }
void TextWarmup::StopWarmup() { state.queue.Stop(); }

static void Warmup(const WarmupItem& item, engine::Font& font) {
    const float start = engine::Current().time.Realtime();
    font.RequestCharacters(item.content, item.fontSize, engine::FontStyle::Normal);
    WebGLLoginLog::LogStep(base::Format("[TextWarmup] Update，预烘文本： {0}, {1}, {2}, costTime={3}",
                                        font.Name(), item.fontSize, item.content.size(),
                                        engine::Current().time.Realtime() - start));
}

void TextWarmup::Update() {
    // Without a default font the queue isn't advanced, so no text is used up before it can be
    // drawn.
    if (const auto& font = FontData::DefaultFont())
        state.queue.Update([&](const WarmupItem& item) { Warmup(item, *font); });
}

}  // namespace QelEngine::WebGL
