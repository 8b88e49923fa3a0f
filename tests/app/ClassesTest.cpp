#include <gtest/gtest.h>

#include "engine/AuthoredData.h"
#include "support/TestClient.h"

using nlohmann::json;

// A member named like one of the tree's own, such as "type", would make its class unreadable.
TEST(Classes, AllCanBeAuthored) {
    test::TestClient client("");
    for (const auto& [name, info] : client.engine.types.All()) {
        const json text{{"type", name}}, tree{{"name", "object"}, {"components", {text}}};
        const bool isComponent = info.type->Is(engine::Component::Info);
        EXPECT_NO_THROW(isComponent ? (void)engine::ReadTree(tree, engine::ResolvePackaged, true)
                                    : (void)engine::ReadAsset(text, engine::ResolvePackaged))
            << name;
    }
}
