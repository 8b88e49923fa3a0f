// What the whole client knows about its mode and its device.
#pragma once

#include <cstdint>

namespace QelEngine {

class SystemInfos {
public:
    static inline bool s_isAssetBundle =
        false;  // assets come from downloaded archives; true from the root's start
    static inline bool s_DebugMode = false;
    static inline bool s_isOpenProfile = false;
    static inline bool s_IsMobileDevice = false;
    static inline float s_devicePixelRatio = 1;  // of web builds; may change at any time
    static inline bool s_isInsideNetWork = false;
    static inline bool s_isIosWeb = false;
    static inline int32_t s_batteryLevel = 0;

    static bool GetIsAssetBundle() { return s_isAssetBundle; }
    static void SetIsAssetBundle(bool value) { s_isAssetBundle = value; }
    static bool GetIsDebugMode() { return s_isOpenProfile || s_DebugMode; }
    static void SetIsDebugMode(bool value) { s_DebugMode = value; }
    static void SetIsOpenProfile(bool value) { s_isOpenProfile = value; }
    static bool GetIsMobileDevice() { return s_IsMobileDevice; }
    static void SetIsMobileDevice(bool value) { s_IsMobileDevice = value; }
    static float GetDevicePixelRatio() { return s_devicePixelRatio; }
    static void SetDevicePixelRatio(float value) { s_devicePixelRatio = value; }
    static bool GetIsInsideNetWork() { return s_isInsideNetWork; }
    static void SetIsInsideNetWork(bool value) { s_isInsideNetWork = value; }
    static bool GetIsIosWeb() { return s_isIosWeb; }
    static void SetIsIosWeb(bool value) { s_isIosWeb = value; }

    // The graphics device is asked once a process.
    static bool IsSupportComputeShader();
    static bool IsSupportsAsyncCompute();
    static bool IsUseLoadSoreActions();
    static bool IsSupportsInstancing();
    static bool IsSupportsDynamicScale() { return false; }

    struct ComputeGroup {
        int32_t x, y, z, total;
    };
    static const ComputeGroup& GetMaxComputeGroup();
    static bool IsSupportComputeGroupSize(int32_t groupX, int32_t groupY, int32_t groupZ);
};

}  // namespace QelEngine
