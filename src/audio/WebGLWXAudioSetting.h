// Lists all sounds of the game, and how much louder or quieter than the rest each group of them is.
#pragma once

#include <string>
#include <vector>

#include "engine/Asset.h"

class WebGLWXAudioSetting final : public engine::DataAsset {
    TYPED(WebGLWXAudioSetting, engine::DataAsset, "WebGLWXAudioSetting")

    struct Mixer {
        std::string name;
        float volume = 0;  // added to that of each sound of the group

        void Fields(engine::FieldVisitor& v);
    };
    struct AudioCliptem {
        std::string path, md5, ext;  // its file is PATH_MD5EXT
        int32_t size = 0;            // of the file
        float length = 0;            // seconds
        bool isUnloadNow = false;    // soon after its last use
        std::string lowQualityPath, minQualityPath;
        std::string mixerGroup;

        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    std::vector<Mixer> mixerList;
    std::vector<AudioCliptem> audioList;
};
