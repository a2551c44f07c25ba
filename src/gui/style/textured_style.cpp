/*
 * Holds the pictures of a definition and answers layout questions from them. ReadElements fills
 * `elements`; the measuring methods look up the record for a control's type there and fall back to
 * zero or to the base style where none exists. Layout, pointer input and painting of a tracker all
 * rest on GetTrackerValueButtonRect, so that they agree on where the track ends. Caption bars live
 * in RCaptionBar, to which UpdateContentInversion and ReleaseControl pass the control.
 */
#include "gui/style/textured_style.h"

#include "gui/controls/tracker.h"
#include "gui/style/caption_bar.h"
#include "gui/style/textured_elements.h"

RTexturedStyle::RTexturedStyle() : elements(std::make_unique<RTexturedElements>()) {}
// Defined here because the unique_ptr needs the complete RTexturedElements to delete it, and the
// header only declares that type.
RTexturedStyle::~RTexturedStyle() = default;

RStyleInfo RTexturedStyle::GetInfo() const {
    return {0, 1, "RTexturedStyle", "Universal textured style using XML definition", "Sundrel"};
}

void RTexturedStyle::ReadElements(const RXmlDocument& definition, RStyleTables& general, bool keep) {
    // Reading goes into a new object, so a definition that throws leaves the present pictures in
    // place. The tables are amended even when `keep` is false and the pictures are dropped.
    auto read = std::make_unique<RTexturedElements>(RStyleSource{definition, general});
    read->AmendSizes(general);
    if (keep) elements = std::move(read);
}

const RTexturedStyleCaption* RTexturedStyle::GetCaptionRecord(const RControl& control) const {
    return elements->FindCaption(control.GetControlType(), control.GetCaptionType());
}

// A switcher reports 0 even if it has a caption record. With a height of 20 and a top border of 3
// a window gets 20 and anything else 23.
int RTexturedStyle::GetCaptionHeight(RControlType type, RCaptionType captionType, bool window) const {
    const RTexturedStyleCaption* caption = elements->FindCaption(type, captionType);
    if (!caption || type == RControlType::Switcher) return 0;
    return caption->height + (window ? 0 : caption->topBorder);
}

RPoint RTexturedStyle::GetBorders(RControlType type) const {
    const RTexturedStyleElement* element = elements->FindMainElement(type);
    return element ? element->border : RPoint{};
}

RPoint RTexturedStyle::GetContentOffset(RControlType type) const {
    const RTexturedStyleElement* element = elements->FindMainElement(type);
    return element ? element->contentOffset : RPoint{};
}

void RTexturedStyle::GetClientRects(const RControl& control, RRect& frame, RRect& content) const {
    const RControlType type = control.GetControlType();
    // The base style goes first because the lines below replace its frame for some types. Its
    // content rectangle is always overwritten.
    RBaseStyle::GetClientRects(control, frame, content);
    if (type == RControlType::Rotator) frame = control.GetOwnRect();
    if (type == RControlType::Tracker)
        if (const RRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) frame = button;
    // The offset moves only the left and top edges, so the frame gets smaller and its right and
    // bottom edges stay.
    const RPoint offset = GetContentOffset(type);
    frame.left += offset.x;
    frame.top += offset.y;
    content = frame;
}

RPoint RTexturedStyle::GetMinimalClientSize(const RControl& control) const {
    const RPoint least = RBaseStyle::GetMinimalClientSize(control);
    if (!GetCaptionRecord(control)) return least;
    return {std::max(least.x, GetInnerSize(control, false, RCaptionBar::GetNeededWidth(control, *this))),
            least.y};
}

RPoint RTexturedStyle::GetCollapsedSize(const RControl& control) const {
    const RTexturedStyleCaption* caption = GetCaptionRecord(control);
    const int border = GetBorders(control.GetControlType()).y;
    // A caption of 20 with a border of 4 gives 24; without a caption the two borders alone give 8.
    return {0, (caption ? caption->height : border) + border};
}

void RTexturedStyle::AdjustContentRect(const RControl& control, RRect& rect) const {
    const RControlType type = control.GetControlType();
    if (type != RControlType::Button && type != RControlType::CaptionButton) return;
    if (control.GetDrawState() & kDrawClicked)
        rect = rect.Moved(
            (type == RControlType::Button ? elements->button : elements->captionButton).contentMove);
}

RRect RTexturedStyle::GetTrackerValueButtonRect(const RControl& control) const {
    const auto* tracker = dynamic_cast<const RTracker*>(&control);
    if (!tracker || !tracker->hasValueButton || !elements->tracker.valueButton) return {};
    // In a narrow tracker the value stands on the bar.
    const int width = elements->tracker.valueButton->GetNaturalSize().x;
    // The tracker must be at least 1.3 times as wide as the button: for a button of 50 that means
    // 65. The products are 64 bits wide so that large sizes do not overflow.
    if (10 * int64_t{control.GetWidth()} < 13 * int64_t{width}) return {};
    RRect rect = control.GetOwnRect();
    rect.left = control.GetWidth() - width;
    return rect;
}

double RTexturedStyle::GetTrackerValueAt(const RControl& tracker, int x) const {
    const RRect button = GetTrackerValueButtonRect(tracker);
    // The result is not limited to 0 to 1. With a length of 159 and a border of 5, x = 5 gives 0,
    // x = 154 gives 1, and smaller x go below 0. The divisor stays at least 1 in a tracker
    // narrower than its borders.
    const int length = button.IsEmpty() ? tracker.GetWidth() : button.left - 1;
    const int border = elements->tracker.borderSize;
    return static_cast<double>(x - border) / std::max(length - 2 * border, 1);
}

int RTexturedStyle::GetScrollBarArrowSize(const RControl& bar) const {
    const bool horizontal = bar.GetControlType() == RControlType::HScrollBar;
    return (horizontal ? elements->hScrollBar : elements->vScrollBar).arrowSize;
}

void RTexturedStyle::UpdateContentInversion(RControl& control) {
    RBaseStyle::UpdateContentInversion(control);
    RCaptionBar::Update(control, *this);
}

void RTexturedStyle::ReleaseControl(RControl& control) {
    RCaptionBar::Remove(control);
}

RButton* RTexturedStyle::GetCaptionButton(const RControl& control, const RCaptionButton& button) const {
    const RCaptionBar* bar = RCaptionBar::Of(control);
    return bar ? bar->FindButton(button) : nullptr;
}
