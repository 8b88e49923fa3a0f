// The combined report: asks every profile in turn for its part, when the window's button is pressed or, for
// testers, by itself.
#pragma once

#include "ui/controls/Button.h"
#include "ui/text/Text.h"

namespace QelEngine::WebGL {

class WebGLGenerateReports {
public:
    static void SetView(const engine::Ref<Button>& generateBtn, const engine::Ref<Text>& text);
    static void OnClickGenerateReporstBtn();  // nothing while one is being made
    static void OnEnterGameScene();           // the report tells of the time since then
    static void Update();
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
