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
//
// An asset is authored data when its file ends in .json, which its name leaves out; a picture when it ends in
// .png or .jpg; else a text. Its GUID is ARCHIVE/ASSET. Authored data writes the number of a GUID as
// {"guid": GUID}, that of a material as {"materialName": NAME}. A sound of the audio setting may consist of
// "notes", a list of frequencies, each "noteLength" seconds long: its file is made from them.
void AddFolder(Release& release, const std::filesystem::path& source);

}  // namespace content
