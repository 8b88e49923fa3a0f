/*
 * Starts the client on the smallest set of packaged files it can run with: a first scene, an empty
 * scene and a loading screen. They are written to the engine's folder before the client is made,
 * and the update server, whose address goes into the settings, is built earlier still. Tests then
 * step frame by frame until GameRoot reports that it has started or failed.
 */
#include "support/TestClient.h"

#include <gtest/gtest.h>

namespace test {

constexpr const char* FirstScene = R"({"objects": [{
    "name": "GameRoot",
    "components": [{"type": "GameRoot", "loadingTemplate": {"asset": "loading"}}],
    "children": [{"name": "UILayer"},
                 {"name": "UICamera", "components": [{"type": "Engine.Camera"}]},
                 {"name": "EventSystem", "components": [{"type": "Engine.EventSystems.EventSystem"}]}]
}]})";

// Each child is entered in the name table under its own name, so the two lists can't drift apart.
// Only MessageBox starts hidden, and with its empty type it gets no component.
static std::string LoadingScreen() {
    auto children = nlohmann::json::array(), names = nlohmann::json::array();
    auto add = [&](const std::string& name, const std::string& type) {
        auto components = nlohmann::json::array();
        if (!type.empty()) components.push_back({{"type", "Engine.UI." + type}});
        children.push_back({{"name", name}, {"active", name != "MessageBox"}, {"components", components}});
        names.push_back({{"Name", name}, {"Widget", name}});
    };
    for (const char* text : {"ProgressTxt", "title", "box_content", "btn_name"}) add(text, "Text");
    for (const char* image : {"Background", "BackgroundURL"}) add(image, "RawImage");
    add("Slider", "Slider");
    add("box_btn", "Button");
    add("MessageBox", "");
    nlohmann::json table{{"type", "Kestrel.UINameTable"}, {"binds", names}};
    return nlohmann::json{{"name", "Loading"}, {"components", {table}}, {"children", children}}.dump();
}

TestClient::TestClient(const std::string& startupScript, const std::string& settings)
    : server(startupScript) {
    folder.Write("packaged/scenes/first.json", FirstScene);
    folder.Write("packaged/scenes/empty.json", R"({"objects": [{"name": "Main"}]})");
    folder.Write("packaged/resources/loading.json", LoadingScreen());
    std::string record = R"({"type": "WebGLPlatSetting", "platType": 2, "isDebug": true, "queryUrl": ")" +
                         server.Url("/query") + "\"";
    // The settings are spliced in as text: "needSDK": true becomes the last member before the
    // closing brace, after a comma that is left out when there are none.
    client.emplace(engine, record + (settings.empty() ? "" : ", " + settings) + "}");
}

void TestClient::StepUntil(bool (GameRoot::*reached)() const, float secondsAFrame) {
    // At the default 1/60 of a second, 1000 frames are about 16.7 seconds on the engine's clock.
    for (int frame = 0; frame < 1000; ++frame) {
        Step(secondsAFrame);
        // The instance is tested first, as there may be no root in the early frames.
        if (GameRoot::Instance && (GameRoot::Instance.Get()->*reached)()) return;
    }
    ADD_FAILURE() << "the client didn't get there";
}
void TestClient::StepUntilPlaying(float secondsAFrame) { StepUntil(&GameRoot::HasStarted, secondsAFrame); }
void TestClient::StepUntilFailed() { StepUntil(&GameRoot::HasFailed); }

}  // namespace test
