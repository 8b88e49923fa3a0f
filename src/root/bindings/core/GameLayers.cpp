/*
 * Publishes the engine layers as a library of named values. They have getters only, so scripts can
 * read a layer but this binding gives them no way to reassign it.
 */
#include "core/GameLayers.h"

#include "script/Binding.h"

void BindGameLayers(script::ClassTree& tree) {
    tree.Library("GameLayers")
        .Get<&GameLayers::Default>("Default")
        .Get<&GameLayers::Clickable>("Clickable")
        .Get<&GameLayers::MainRole>("MainRole")
        .Get<&GameLayers::Role>("Role")
        .Get<&GameLayers::UI3D>("UI3D")
        .Get<&GameLayers::UI3DTerrain>("UI3DTerrain")
        .Get<&GameLayers::UIScene>("UIScene")
        .Get<&GameLayers::Effects>("Effects");
}
