/*
 * Adds the diagnostic component classes to the engine's type registry, one Add call a class. The
 * classes are named at compile time, so a new component needs its header among the includes as
 * well as a line in the function. No state is held here; the calls only act on the registry that
 * the caller passes in.
 */
#include "diagnostics/RegisterTypes.h"

#include "diagnostics/FPSSampler.h"
#include "diagnostics/ShowFPS.h"
#include "diagnostics/Statistics.h"
#include "diagnostics/tools/DeveloperGm.h"
#include "diagnostics/tools/DeveloperHotupdate.h"
#include "diagnostics/tools/DeveloperQuickLogin.h"
#include "diagnostics/tools/FlyCamera.h"
#include "diagnostics/tools/MarkerComponents.h"
#include "diagnostics/tools/SceneDriver.h"

void diagnostics::RegisterTypes(engine::Types& types) {
    types.Add<DeveloperGm>();
    types.Add<DeveloperHotupdate>();
    types.Add<DeveloperQuickLogin>();
    types.Add<DeveloperQuickRestart>();
    types.Add<DrawColorBoxColider>();
    types.Add<FPSSampler>();
    types.Add<Kestrel::Statistics>();
    types.Add<LuaFileWatcher>();
    types.Add<QelEngine::Analyze::FlyCamera>();
    types.Add<QelEngine::Analyze::QELBatcherProfiler>();
    types.Add<QelEngine::Terrain::TerrainDebugDraw>();
    types.Add<QelEngine::Terrain::TerrainLayerObjectProxy>();
    types.Add<SceneDetails>();
    types.Add<SceneDriver>();
    types.Add<ShowFPS>();
    types.Add<TestCase>();
}
