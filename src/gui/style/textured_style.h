#pragma once
#include "core/array.h"
#include "gui/style/base_style.h"

struct RTexturedElements;
struct RTexturedStyleCaption;

/// The style that paints controls with the pictures of its definition and fills their caption bars.
class RTexturedStyle : public RBaseStyle {
public:
    static constexpr const char* kDefaultName = "Default";
    static constexpr const char* kFileExtension = "rrf";

    /// Paints nothing before `Initialize`.
    RTexturedStyle();
    ~RTexturedStyle() override;
    RStyleInfo GetInfo() const override;
    bool ShowConfiguration(RControl* parent) override;

    // Style files (style_files.cpp).
    /// The user's folder if it exists, else that of all users.
    RString GetStylesFolder() const override;
    /// The names of the files in that folder, sorted.
    RArray<RString> ListStyles() const;
    const RString& GetStyleName() const { return styleName; }
    /// Also loads the "Style" that the item names. Without such a file it takes "Default", the first file, or
    /// the built-in style. A file that cannot be used throws and changes nothing.
    void ApplyConfiguration(const RXmlItem& item) override;
    void StoreConfiguration(RXmlItem& item) const override;
    /// Applies a configuration and initialises. What cannot be used is passed over, so that an editor opens.
    void Start(const RXmlItem& configuration);

    // Measuring.
    const RTexturedStyleCaption* GetCaptionRecord(const RControl& control) const;
    int GetCaptionHeight(RControlType type, RCaptionType caption, bool window) const override;
    RPoint GetBorders(RControlType type) const override;
    RPoint GetContentOffset(RControlType type) const override;
    void GetClientRects(const RControl& control, RRect& frame, RRect& content) const override;
    /// At least as wide as the caption and its buttons.
    RPoint GetMinimalClientSize(const RControl& control) const override;
    RPoint GetCollapsedSize(const RControl& control) const override;
    void AdjustContentRect(const RControl& control, RRect& rect) const override;
    double GetTrackerValueAt(const RControl& tracker, int x) const override;
    RRect GetTrackerValueButtonRect(const RControl& tracker) const override;
    int GetScrollBarArrowSize(const RControl& bar) const override;

    // Caption bars.
    void UpdateContentInversion(RControl& control) override;
    void ReleaseControl(RControl& control) override;
    RButton* GetCaptionButton(const RControl& control, const RCaptionButton& button) const override;

    // Painting (textured_painting.cpp).
    void DrawFrame(RControl& control, RDrawer& drawer) override;
    void DrawCheckIcon(const RControl& control, RDrawer& drawer, RCheckState check,
                       const RRect& rect) override;
    void DrawItemSelection(const RControl& control, RDrawer& drawer, const RRect& rect, bool enabled,
                           bool selected, bool current) override;
    void DrawTreeExpander(const RControl& control, RDrawer& drawer, const RRect& rect, RPoint center,
                          bool expanded) override;
    void DrawTreeLines(const RControl& control, RDrawer& drawer, RPoint from, RPoint to) override;
    void DrawTabItem(const RControl& control, RDrawer& drawer, const RRect& rect, bool selected) override;
    void DrawMenuBarItem(const RControl& control, RDrawer& drawer, const RRect& rect, bool selected) override;
    void DrawSplitter(const RControl& control, RDrawer& drawer, const RRect& rect, bool vertical,
                      bool pressed) override;

protected:
    void ReadElements(const RXmlDocument& definition, RStyleTables& general, bool keep) override;

private:
    RArray<RString> ListFiles() const;
    void LoadBuiltIn();
    void DrawCaptionedElement(const RControl& control, RDrawer& drawer) const;
    RColor InState(RColor color, uint8_t state) const;

    std::unique_ptr<RTexturedElements> elements;  // never null
    RString styleName;
};
