// A dense block of live figures over the picture, while the scripts have switched it on.
#pragma once

#include "ui/canvas/Canvas.h"
#include "ui/text/Text.h"

class ShowFPS final : public engine::Component {
    TYPED(ShowFPS, engine::Component, "ShowFPS")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

    static void SetSwich(const std::string& on);  // "true", anything else is off

    // The engine counts its draws only for those who ask.
    void TryStartRecording();
    void TryStopRecording();

    engine::Ref<Text> text;
    bool isUseRecored = false;

private:
    // Figures whose highest values are kept.
    enum class Peak {
        SetPasses,
        DrawCalls,
        Triangles,
        Memory,
        Reserved,
        Graphic,
        Heap,
        Archives,
        ArchiveSize,
        Animations,
        Skeletons,
        Pictures,
        PictureSize,
        Atlases,
        AtlasSize,
        Meshes,
        MeshSize,
        Templates,
        Objects,
        Sounds,
        Assets,
        ActiveParticles,
        Particles,
        Count
    };
    struct Battery {
        void Note(int32_t level, int32_t now);

        int32_t maxBatteryLevel = 0;
        int32_t firstCalcBatteryCostTimeStamp = 0, firstCaclBatteryCostLevel = 0;
        int32_t lastCalcBatteryCostTimeStamp = 0, lastCaclBatteryCostLevel = 0;
        int32_t caclBatteryCostTime = 0, minCaclBatteryCostTime = 0, avageBatteryCostTime = 0;  // a level
    };
    struct Segment {
        const char* label;
        std::string (*write)(ShowFPS& self);
    };
    static const Segment segments[];

    void Show(bool value);
    void Measure();
    std::string WithPeak(Peak peak, int64_t now, const char* unit = "");  // "now/highest"

    static inline bool isShowfps = false;
    static inline float defaultPixelRatio = 0;

    static constexpr float fpsMeasuringDelta = 1;
    float timePassed = 0, m_FPS = 0;
    int32_t m_FrameCount = 0;
    engine::Ref<Canvas> canvas;
    engine::Ref<engine::Component> safeAreaAdpater;
    bool isRecordering = false, isProfiling = false;
    Battery battery;
    std::array<int64_t, size_t(Peak::Count)> peaks{};
    double maxAudioSize = 0;  // MiB
};
