/*
 * Hands the skeleton assets' references to a field visitor; the texts are not parsed here.
 */
#include "engine/SkeletonData.h"

#include "engine/FieldVisitor.h"

namespace engine {

void SkeletonAtlas::Fields(FieldVisitor& v) {
    v("atlasFile", atlasFile);
    v("materials", materials);
}

void SkeletonData::Fields(FieldVisitor& v) {
    v("skeletonJson", skeletonJson);
    v("atlasAssets", atlasAssets);
}

}  // namespace engine
