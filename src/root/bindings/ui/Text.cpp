/*
 * Binds the text control, its font settings and its number and string animations. The font
 * settings live together in FontData, so each one is bound as a pair made from a field pointer:
 * Read fetches the field and Text::Change writes it.
 */
#include "ui/text/Text.h"

#include "script/Binding.h"
#include "widgets/controls/ControlExtensions.h"

// Part is a pointer to a FontData field, so one template serves as getter for each setting. The
// auto return type yields a copy, never a reference into the font data.
template <auto Part>
static auto Read(Text& text) {
    return text.GetFontData().*Part;
}

void BindText(script::ClassTree& tree) {
    using T = Text;
    using F = FontData;
    // Some script names differ from the field names: richText is supportRichText, and minSize is
    // resizeTextMinSize.
    tree.Class<T>()
        .Property<&T::GetText, &T::SetText>("text")
        .Property<&T::Font, &T::SetFont>("font")
        .Property<&Read<&F::fontSize>, &T::Change<&F::fontSize>>("fontSize")
        .Property<&Read<&F::fontStyle>, &T::Change<&F::fontStyle>>("fontStyle")
        .Property<&Read<&F::lineSpacing>, &T::Change<&F::lineSpacing>>("lineSpacing")
        .Property<&Read<&F::alignment>, &T::Change<&F::alignment>>("alignment")
        .Property<&Read<&F::richText>, &T::Change<&F::richText>>("supportRichText")
        .Property<&Read<&F::bestFit>, &T::Change<&F::bestFit>>("resizeTextForBestFit")
        .Property<&Read<&F::minSize>, &T::Change<&F::minSize>>("resizeTextMinSize")
        .Property<&Read<&F::maxSize>, &T::Change<&F::maxSize>>("resizeTextMaxSize")
        .Property<&Read<&F::horizontalOverflow>, &T::Change<&F::horizontalOverflow>>("horizontalOverflow")
        .Property<&Read<&F::verticalOverflow>, &T::Change<&F::verticalOverflow>>("verticalOverflow")
        .Get<&T::PreferredWidth>("preferredWidth")
        .Get<&T::PreferredHeight>("preferredHeight")
        .Fn<&TestExtensions::DoNumberTo>("DoNumberTo")
        .Fn<&TestExtensions::DoFloatNumberTo>("DoFloatNumberTo")
        .Fn<&TestExtensions::DOStrText>("DOStrText");
}
