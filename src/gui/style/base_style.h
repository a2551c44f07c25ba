#pragma once
#include <memory>

#include "gui/style/style_definition.h"

/// A style that is read from a definition. It answers for sizes, colours, fonts and pictures; it does not
/// paint.
///
/// Changes go into the definition first (`LoadResources`, `ApplyConfiguration`, `SetMainColor`) and show
/// after the next `Initialize`. Whatever fails leaves the style as it was.
class RBaseStyle : public RStyle {
public:
    RBaseStyle();
    ~RBaseStyle() override;

    /// Refuses a definition that could not be used.
    void LoadResources(RStream& stream) override;
    void StoreResources(RStream& stream) const override;
    /// Main colours and size factors.
    void ApplyConfiguration(const RXmlItem& item) override;
    void StoreConfiguration(RXmlItem& item) const override;
    void Initialize() override;
    bool ShowConfiguration(RControl* parent) override;
    /// Takes the definition that came with the library.
    void LoadDefinitionArchive();

    RColor GetMainColor(int index) const { return tables.mainColors.at(index); }
    void SetMainColor(int index, RColor color);
    double GetResizeX() const { return tables.resizeX; }
    double GetResizeY() const { return tables.resizeY; }

    const RBitmap* GetIcon(RStdIcon icon) const override { return &tables.icons[icon]; }
    const RBitmap* GetBitmap(RStdBitmap bitmap) const override { return &tables.bitmaps[bitmap]; }
    const RFont& GetFont(RStdFont font) const override;
    const RCursor* GetCursor(RStdCursor cursor) const override { return &tables.cursors[cursor]; }
    RColor GetColor(RStdColor color, const RControl* control, uint8_t state) const override;
    int GetMetric(RStdMetric metric) const override { return tables.metrics[metric]; }
    uint8_t GetTextShadowAlpha(const RControl& control) const override;
    int ScaleX(int length) const override;
    int ScaleY(int length) const override;

    void AdjustRectForCaption(const RControl& control, RRect& rect) const override;
    int GetOuterSize(const RControl& control, bool vertical, int inner) const override;
    int GetInnerSize(const RControl& control, bool vertical, int outer) const override;
    void GetClientRects(const RControl& control, RRect& frame, RRect& content) const override;
    RPoint GetMinimalClientSize(const RControl& control) const override;
    RPoint GetDefaultSize(const RControl& control) const override;
    RPoint GetDefaultSize(RControlType type) const;
    RPoint GetSizeForClientSize(const RControl& control, RPoint client, bool inner) const override;
    bool HitTest(const RControl& control, RPoint point) const override;
    bool HitTestCaption(const RControl& control, RPoint point) const override;
    void UpdateContentInversion(RControl& control) override;

    virtual int GetCaptionHeight(RControlType type, RCaptionType caption, bool window) const = 0;
    /// At the left and right, and at the top and bottom.
    virtual RPoint GetBorders(RControlType type) const = 0;
    /// What the type needs beyond its borders, at the left and at the top.
    virtual RPoint GetContentOffset(RControlType type) const = 0;

protected:
    /// Reads what the derived style needs beyond the general part, which it may amend. With `keep` it
    /// replaces what was read before, without it is only a check.
    virtual void ReadElements(const RXmlDocument& definition, RStyleTables& general, bool keep) = 0;
    const RStyleTables& GetTables() const { return tables; }

private:
    RXmlDocument& CheckResources() const;
    RPoint GetBorders(const RControl& control) const;
    RPoint GetFrameSize(const RControl& control) const;

    std::unique_ptr<RXmlDocument> definition;
    RStyleTables tables;
};
