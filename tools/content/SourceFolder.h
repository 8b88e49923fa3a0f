// Reads the content of a release from a folder that people and their tools edit.
#pragma once

#include <filesystem>

#include "content/Release.h"

namespace content {

// scripts/PACK/…/NAME.lua      the scripts, in the five packs login, xinshou, misc, gamecfg and game
// packs/PACK/ARCHIVE/ASSET     the pack of archives lzmas/PACK_brotli; ARCHIVE may have several levels
// archives/ARCHIVE/ASSET       archives that travel alone
// materials.json               {"shaders": [NAME],
//                               "materials": {NAME: {"shader": NAME, "textures": {PROPERTY: GUID}}}}
//                              or, instead of a GUID, {"texture": GUID, "small": GUID}; instead of a shader's
//                              NAME, {"name": NAME, "defaults": {PROPERTY: NUMBER or [4 NUMBERS]}}
// scenes/NAME.json             the scene NAME, told below; gives the pack lzmas/NAME, the archives of its
//                              meshes, its walk grid, and its line of the script cfg_scenes in xinshou
//
// An asset is authored data when its file ends in .json, which its name leaves out; a picture when it ends in
// .png or .jpg; else a text. Its GUID is ARCHIVE/ASSET. Authored data writes the number of a GUID as
// {"guid": GUID}, that of a material as {"materialName": NAME}. A sound of the audio setting may consist of
// "notes", a list of frequencies, each "noteLength" seconds long: its file is made from them.
//
// A scene:
//   "id"         the game server's number for it
//   "map"        "rows" of letters, one for each cell of the walk grid, the first row at z = 0; "cellSize" in
//                metres; "letters": {LETTER: {"cell": TYPE, "thing": NAME}}, where "thing" can be left out
//   "meshes"     {ARCHIVE: {NAME: MESH}}; ARCHIVE is "high" for what has to be there from the beginning,
//                "base" for what comes next, "own" for an archive for each mesh
//   "things"     {NAME: RENDERER}: what a letter of the map, or the member "thing" of a renderer, stands for
//   "sky"        {"mesh": GUID, "texture": GUID, "small": GUID}
//   "lightmaps"  list of {"texture": GUID, "small": GUID}
//   "renderers", "effects", "cameras", "lights", "reflectionProbes", "empties", "environment", "heightFog"
//                have the members of their structures in SceneData.h; each also those of SceneNode. Meshes
//                and materials are named; "link" is a name by which scripts find the node, "parent" that of
//                another
void AddFolder(Release& release, const std::filesystem::path& source);

}  // namespace content
