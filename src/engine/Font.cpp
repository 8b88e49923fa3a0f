#include "engine/Font.h"

#include "engine/FieldVisitor.h"

namespace engine {

void Font::Fields(FieldVisitor& v) { v("material", material); }

}  // namespace engine
