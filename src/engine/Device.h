// What the machine and the app package report about themselves; app/ fills it, tests set it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace engine {

int64_t ReservedMemory();
int64_t HeapMemory();

enum class ThreadPriority { Low, Normal, High };

struct Device {
    std::string model = "Linux";
    std::string operatingSystem = "Linux";
    std::string processorType = "Unknown";
    std::string platform = "Android";
    int32_t systemMemoryMb = 4096;
    // Bytes held now by the whole process, and by its heap alone.
    std::function<int64_t()> reservedMemory = ReservedMemory, heapMemory = HeapMemory;
    int32_t screenWidth = 1920, screenHeight = 1080;
    std::string appVersion = "1.0.0";
    bool isDebugBuild = false;
    bool isMobile = true;
    // Graphics abilities.
    bool supportsComputeShaders = true, supportsAsyncCompute = false, supportsInstancing = true,
         usesLoadStoreActions = true;
    int32_t maxComputeWorkGroupSize = 1024, maxComputeWorkGroupSizeX = 1024, maxComputeWorkGroupSizeY = 1024,
            maxComputeWorkGroupSizeZ = 64;
    std::vector<int32_t> missingRenderFormats;  // by their numbers
    bool hasReversedDepth = false;              // 1 is near
    bool needsSrgbConversion = false;           // of what is copied to the screen
    bool isLinearColorSpace = true;
    bool isMetal = false;
    // Wishes of the client.
    bool neverSleep = false;
    bool runInBackground = false;
    int32_t targetFrameRate = 60;
    ThreadPriority backgroundLoadingPriority = ThreadPriority::Normal;
};

struct Folders {
    std::filesystem::path packaged;    // files of the app package, read only
    std::filesystem::path persistent;  // ours, kept between starts
};

}  // namespace engine
