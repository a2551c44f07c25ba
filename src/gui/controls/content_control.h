#pragma once
#include "gui/controls/content_data.h"
#include "gui/controls/control.h"

/// Base of the controls that show a caption in their frame rectangle and are as large as it needs.
class RControlContent : public RControl {
public:
    // `OnContentChanged` is not called for the first content.
    RControlContent(RControl* parent, const RString& name, RContentDataPtr content = {});
    RControlContent(RControl* parent, const RString& name, RControlType type, RContentDataPtr content = {});

    const RContentDataPtr& GetContent() const { return content; }
    /// What is painted, which may be another caption for a while.
    virtual RContentDataPtr GetDisplayContent() const { return content; }
    /// Repaints the control; it keeps its size.
    void SetContent(RContentDataPtr newContent);
    void SetContentWithoutRepaint(RContentDataPtr newContent);
    /// To change the font, the alignment and the like; the caller repaints.
    RContentData& EditContent() { return content.Edit(); }

    void Load(const RXmlItem& element) override;
    RPoint GetContentSize() const override;
    int ComputePlasticSize(bool vertical, int length) const override;
    void DrawBackground(RDrawer& drawer) override;
    void DrawContent(RDrawer& drawer) override;

protected:
    /// May adjust the content that was just stored.
    virtual void OnContentChanged(RContentDataPtr& /*stored*/) {}

private:
    RContentDataPtr content;
};

/// The height of a caption in the look of a control: wrapped at `width` when that is above 0.
int MeasureContentHeight(const RContentDataPtr& content, const RControl& control, int width);
