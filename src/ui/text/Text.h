// A UI text: lays itself out in its rectangle, and tells the layout how much room it would like.
#pragma once

#include <optional>
#include <string>

#include "ui/graphics/MaskableGraphic.h"
#include "ui/layout/ILayoutElement.h"
#include "ui/text/FontData.h"

class Text : public MaskableGraphic, public ILayoutElement {
    TYPED(Text, MaskableGraphic, "Engine.UI.Text")

    Text() { meshKind = UIMeshKind::Text; }
    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDestroy() override;
    void OnCanvasHierarchyChanged() override;
    engine::Ref<engine::Material> DefaultMaterial() const override;
    engine::Ref<engine::Texture> MainTexture() override;  // the font's
    void OnPopulateMesh(VertexBuilder& builder) override;
    LayoutSize GetLayoutSize(int axis) override;
    std::string Description() const override { return Name() + " \"" + text + "\""; }

    const std::string& GetText();
    virtual void SetText(const std::string& value);
    const engine::Ref<engine::Font>& Font() { return GetFontData().font; }
    void SetFont(const engine::Ref<engine::Font>& value);
    const engine::Ref<engine::Font>& UsedFont() { return Font() ? Font() : FontData::DefaultFont(); }

    const FontData& GetFontData();
    // Any part of it but the font: `Change<&FontData::fontSize>(20)`.
    template <auto Part>
    void Change(std::remove_cvref_t<decltype(std::declval<FontData>().*Part)> value) {
        if (GetFontData().*Part == value) return;
        fontData.*Part = value;
        SetVerticesDirty(GraphicDirtyType::fontData);
        SetLayoutDirty();
    }

    virtual float PreferredWidth();   // in one line
    virtual float PreferredHeight();  // at its rectangle's width
    float PixelsPerUnit();
    engine::TextGenerationSettings GetGenerationSettings(engine::Vector2 extents);
    // What the mesh was last made from: a quad for each UTF-16 unit of the shown text.
    const engine::TextGenerator& Generator() const { return generator; }
    const std::u16string& ShownText();

protected:
    void ReadData(UIData& table) override;
    bool IsNeedRecalcMesh() const override;

    // What is laid out for this text. Made when it is first needed.
    virtual std::u16string Parse(std::u16string written) { return written; }
    void StoreText(std::string value);  // and marks nothing
    void OutdateShownText() { isShownTextStale = true; }

    // Lays out the shown text in the rectangle. False, and nothing to draw, without a font.
    bool Generate(const engine::TextGenerationSettings& settings);
    engine::Vector2 Extents() const;
    float MeasureHeight(std::u16string_view shown, float width);

    engine::TextGenerator generator;

private:
    friend struct FontData;

    void FollowFont();
    void UnfollowFont();
    void OnFontTextureRebuilt();

    std::string text;
    FontData fontData;
    int32_t textStrId = 0, fontDataIndex = 0;  // in the template's table
    std::u16string shownText;
    bool isShownTextStale = true;
    int32_t parsedFor = 0;  // the font's id
    bool isGenerating = false;
    float generatedAt = 0;                                  // pixels a unit
    std::optional<engine::Ref<engine::Font>> followedFont;  // since it was first enabled
};
