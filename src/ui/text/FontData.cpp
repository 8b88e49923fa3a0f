/*
 * Passes the settings of a text to the visitor under their field names, and to the text generator
 * as its own structure.
 */
#include "ui/text/FontData.h"

#include "engine/FieldVisitor.h"

// Opens no record, so these fields stand on the same level as those of the text that calls this.
void FontData::Fields(engine::FieldVisitor& v) {
    v("font", font);
    v("fontSize", fontSize);
    v("fontStyle", fontStyle);
    v("lineSpacing", lineSpacing);
    v("alignment", alignment);
    v("richText", richText);
    v("bestFit", bestFit);
    v("minSize", minSize);
    v("maxSize", maxSize);
    v("horizontalOverflow", horizontalOverflow);
    v("verticalOverflow", verticalOverflow);
}

engine::TextGenerationSettings FontData::GetGenerationSettings(engine::Vector2 extents,
                                                               float pixelsPerUnit) const {
    // The default font may be null as well. Extents go in unscaled beside the scale factor, and
    // the caller divides the results by it.
    return {.font = font ? font : DefaultFont(),
            .fontSize = fontSize,
            .fontStyle = fontStyle,
            .lineSpacing = lineSpacing,
            .scaleFactor = pixelsPerUnit,
            .richText = richText,
            .textAnchor = alignment,
            .horizontalOverflow = horizontalOverflow,
            .verticalOverflow = verticalOverflow,
            .resizeTextForBestFit = bestFit,
            .resizeTextMinSize = minSize,
            .resizeTextMaxSize = maxSize,
            .generationExtents = extents};
}
