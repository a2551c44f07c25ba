#pragma once
#include "gui/controls/check_box.h"
#include "gui/controls/color_field.h"
#include "gui/controls/panel.h"
#include "gui/controls/preset_client.h"

class REdit;
class RTracker;

/// Edits a colour with its alpha: by a palette, a field, a slider for each channel, or as text. Every change
/// by the user posts `OnNotify`.
class RColorEditor : public RPanel, public RPresetClient {
public:
    RColorEditor(RControl* parent, const RString& name, RValueRef<RColor> color = RColor{255, 255, 255});

    RColor GetColorValue() const { return color.get(); }
    // Not announced. Black keeps the hue and saturation that there were, and a grey the hue.
    void SetColor(RColor newColor) { SetColorRef(std::move(newColor)); }
    void SetColorRef(RValueRef<RColor> reference);

    /// Neither fails. Pasting may wait, and the editor may be gone afterwards.
    void CopyColor() const;
    void PasteColor();

    const char* GetPresetKind() const override { return "rcolor"; }
    void WritePreset(RXmlItem& preset) const override;
    void ReadPreset(const RXmlItem& preset) override;
    RContentDataPtr MakeSwatchContent(const RXmlItem& preset) const override;

    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;

private:
    using Channels = RColorEditorField::Channels;
    using CaptionClick = ROnItemParams<RCaptionButton*>;

    void AddPalette();
    void AddChannels();
    void AddTracker(const char* name, RValueRef<int> channel);

    void SetChannels(const Channels& channels);
    void ShowColor();
    void TakeText(const RString& text);

    void OnCopy(const CaptionClick&) { CopyColor(); }
    void OnPaste(const CaptionClick&) { PasteColor(); }
    void OnSwatchClicked(const ROnClickParams& click);
    void OnFieldChanged(const ROnNotifyParams&);
    void OnFieldModeChanged(const ROnNotifyParams&);
    void OnTrackerChanged(const ROnNotifyParams&) { PostNotify(); }
    void OnHexEntered(const ROnNotifyParams&);

    RValueRef<RColor> color;
    RColorEditorField* field;  // keeps hue, saturation and value
    std::vector<RTracker*> trackers;
    RCheckBoxGroup modes;
    REdit* hex;
    bool typing = false;
};
