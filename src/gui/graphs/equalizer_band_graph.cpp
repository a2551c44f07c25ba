/*
 * Shows the bands of an equalizer as points with handles for Q and dynamic gain, and turns mouse
 * input into changes of these bands. HitTest finds the band and the part under the pointer, a drag
 * keeps that hit until it ends, and mouse edits go through Change, which locks, clamps and
 * announces. The bands are shared with the equalizer under its settingsLock: painting and hit
 * testing work on copies, and OnBandChanged is fired after the lock is released. While a band is
 * dragged, bandUnderEdit holds its index, otherwise EndDrag leaves it at -1.
 */
#include "gui/graphs/equalizer_band_graph.h"

#include "core/string_format.h"
#include "gui/graphs/equalizer_pictures.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"
#include "values/units.h"

namespace {

constexpr int kBands = REqualizerProcessor::kBands;
constexpr RGraphRange kDynamicGains{-kMaxBandGain, kMaxBandGain};

// In pixels. A handle reaches from the rim of its point over the shortest length and its share of the travel.
constexpr int kPlainRadius = 5, kShortestHandle = 10, kHandleTravel = 40, kHalfCap = 3;
constexpr uint8_t kHandleOpacity = 221, kDisabledOpacity = 51;

// Shares of a range, for each pixel or notch.
constexpr double kDragStep = 0.005, kWheelStep = 0.025, kFineStep = 0.0005;

// Half the width of the band's picture, or a fixed radius when there is no picture and a plain
// circle is drawn.
int RadiusOf(int band) {
    const RBitmap& image = GetBandPointImage(band);
    return image.IsEmpty() ? kPlainRadius : image.GetWidth() / 2;
}

/// A stem with a cap across its end. `direction` is one step along an axis.
void DrawHandle(RDrawer& drawer, RPoint center, RPoint direction, int radius, double share, RColor tint) {
    // For a radius of 5 and a share of 0.5 the length is 5 + 10 + 20 = 35 pixels from the center.
    const int length = RoundToPixel(radius + kShortestHandle + share * kHandleTravel);
    const auto fill = [&](int from, int to, int halfWidth) {
        // Turns a distance along the stem and one across it into a point, so the same code serves
        // all four directions.
        const auto corner = [&](int along, int across) {
            return center + RPoint{direction.x * along + direction.y * across,
                                   direction.y * along + direction.x * across};
        };
        const RPoint a = corner(from, -halfWidth), b = corner(to, halfWidth);
        // For directions to the left or up the corners come out in reverse order, so they are
        // sorted.
        drawer.FillRectangle({Min(a, b).x, Min(a, b).y, Max(a, b).x, Max(a, b).y}, tint);
    };
    fill(radius, length - 1, 1);
    fill(length - 1, length + 1, kHalfCap);
}

}  // namespace

// Callers get a snapshot and can paint or search without holding the lock.
REqualizerBandGraph::Bands REqualizerBandGraph::CopyBands() const {
    const RLocker lock(equalizer.settingsLock);
    return equalizer.bands;
}

// --- Painting ---

void REqualizerBandGraph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    const Bands bands = CopyBands();
    const RClipScope clip(drawer, editor.GetOverlayRect());
    // Runs backwards so that lower bands end up on top, just as HitTest prefers the lowest enabled
    // band where points overlap.
    for (int index = kBands; index-- > 0;) PaintBand(drawer, bands[index], index);
    if (drag) editor.SetHoverText(GetDragText(editor, bands[drag->band]));
}

void REqualizerBandGraph::PaintBand(RDrawer& drawer, const RBandPoint& band, int index) const {
    const RPoint center = ToPaintedPixel({band.x, band.y});
    const int radius = RadiusOf(index);
    // A disabled band keeps about a fifth of its opacity: 255 becomes 255 * 51 / 256 = 50.
    const uint8_t alpha = band.enabled ? drawer.GetOpacity() : drawer.GetOpacity() * kDisabledOpacity / 256;
    const RColor tint = GetBandColor(index).Faded(alpha * kHandleOpacity / 256);

    const RBandTypeInfo& type = BandTypeInfo(band.type);
    if (band.enabled && type.hasQ)
        for (const int side : {-1, 1}) DrawHandle(drawer, center, {side, 0}, radius, band.q, tint);
    if (band.enabled && type.hasGain && dynamicGain.shown)
        PaintDynamicGain(drawer, band.dynamicGain, center, radius, tint);

    const RRect square = RRect::FromSize(center, {1, 1}).Grown(radius, radius);
    const RBitmap& image = GetBandPointImage(index);
    // A picture takes the place of both the circle and the number.
    if (!image.IsEmpty()) return drawer.BitBlt(square, image, {}, alpha);
    drawer.FillCircle(center, radius, tint);
    drawer.AlignedTextOut(drawer.GetFont(RStdFont::Small), square, RString::FromInteger(index + 1),
                          RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine,
                          {255, 255, 255, alpha});
}

/// A single handle grows over the whole range; of two, each has its half.
void REqualizerBandGraph::PaintDynamicGain(RDrawer& drawer, double gain, RPoint center, int radius,
                                           RColor tint) const {
    // With two handles, the sign of the gain picks the one to draw. Within this share of zero both
    // conditions hold, so both appear at their shortest and either can be seen and pulled.
    constexpr double kNoGain = 0.002;
    const bool both = dynamicGain.upper && dynamicGain.lower;
    const double signedShare = gain / kMaxBandGain;
    // At half the maximum gain, the upper one of two handles has a share of 0.5. A single handle
    // measures from the lowest gain, so it has 0.75 there and 0.5 at no gain.
    const double share = both ? std::abs(signedShare) : kDynamicGains.FractionOf(gain);
    if (both ? signedShare > -kNoGain : dynamicGain.upper)
        DrawHandle(drawer, center, {0, -1}, radius, share, tint);
    if (both ? signedShare < kNoGain : dynamicGain.lower)
        DrawHandle(drawer, center, {0, 1}, radius, share, tint);
}

// May be called only during a drag. A `pointText` that is set replaces the editor's own format.
RString REqualizerBandGraph::GetDragText(const RGraphEditor& editor, const RBandPoint& band) const {
    if (drag->handle == Handle::Width) return "Q\n" + kFilterQ.show(band.q);
    if (drag->handle == Handle::DynamicGain) return "Dynamic gain\n" + DecibelText(band.dynamicGain);
    return pointText ? pointText(band) : editor.FormatPoint({band.x, band.y});
}

// --- The mouse ---

/// Points come before handles, and enabled points before the others.
std::optional<REqualizerBandGraph::Hit> REqualizerBandGraph::HitTest(RPoint point) const {
    const Bands bands = CopyBands();
    // Handles can be grabbed along their full travel, however short they are drawn. With the plain
    // radius this is 5 + 10 + 40 = 55 pixels from the center.
    const int radius = RadiusOf(0), reach = radius + kShortestHandle + kHandleTravel;
    std::optional<Hit> disabled, width, dynamic;
    for (int index = 0; index < kBands; index++) {
        const RBandPoint& band = bands[index];
        const RPoint offset = point - ToHitPixel({band.x, band.y});
        const int dx = std::abs(offset.x), dy = std::abs(offset.y);
        // A square around the center, not a circle, counts as the point.
        if (dx <= radius && dy <= radius) {
            // Nothing beats an enabled point, so the search ends here. A disabled one has to wait,
            // as an enabled point may still follow.
            if (band.enabled) return Hit{Handle::Point, index};
            disabled = Hit{Handle::Point, index};
        }
        // Disabled bands are painted without handles, so none can be hit.
        if (!band.enabled) continue;
        const RBandTypeInfo& type = BandTypeInfo(band.type);
        // The first band that matches keeps the handle. The side is stored because a drag on the
        // left has to count the other way round.
        if (!width && type.hasQ && dy <= radius && dx <= reach)
            width = Hit{Handle::Width, index, offset.x < 0};
        // Above the center only the upper handle counts, otherwise only the lower one.
        const bool hasHandle = dynamicGain.shown && (offset.y < 0 ? dynamicGain.upper : dynamicGain.lower);
        if (!dynamic && type.hasGain && hasHandle && dx <= radius && dy <= reach)
            dynamic = Hit{Handle::DynamicGain, index};
    }
    return disabled ? disabled : width ? width : dynamic;
}

std::optional<RStdCursor> REqualizerBandGraph::GetCursor(const RGraphEditor&, RPoint point) const {
    // During a drag the held part decides, even if the pointer has moved over something else.
    if (drag) return drag->handle == Handle::Point ? RStdCursor::Move : RStdCursor::Hollow;
    const std::optional<Hit> hit = HitTest(point);
    if (!hit) return {};
    if (hit->handle == Handle::Point) return RStdCursor::Move;
    return hit->handle == Handle::Width ? RStdCursor::ArrowLR : RStdCursor::ArrowUD;
}

bool REqualizerBandGraph::OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) {
    const RPoint point = editor.ToOwn(event.Position());
    // Outside the frame nothing is hit, but moves and the release of the button still reach a
    // running drag.
    const bool inside = editor.GetFrameRect().Contains(point);
    const std::optional<Hit> hit = inside ? HitTest(point) : std::nullopt;
    bool taken = false;
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            taken = BeginDrag(hit, point);
            break;
        case RSystemEvent::LeftDoubleClick:
            // An empty hit is passed on too, since a double-click on free space can add a point.
            // That is why `inside` is checked here.
            taken = inside && OnDoubleClick(hit, point);
            break;
        case RSystemEvent::MouseMove:
            taken = drag.has_value();
            if (taken) ContinueDrag(editor, point, event);
            break;
        case RSystemEvent::LeftButtonUp:
            // Has to be read before EndDrag clears the drag.
            taken = drag.has_value();
            EndDrag();
            break;
        case RSystemEvent::RightButtonDown:
            // Only remembers the band. The action follows on release, and nothing needs repainting
            // yet.
            rightPressed = hit ? std::optional(hit->band) : std::nullopt;
            return hit.has_value();
        case RSystemEvent::RightButtonUp: {
            const std::optional<int> pressed = std::exchange(rightPressed, {});
            taken = inside && pressed;
            // Acts only if the button is released over the band where it was pressed. With no band
            // pressed the comparison fails as well. The release still counts as taken if it is
            // inside and a band was pressed.
            if (!hit || hit->band != pressed) break;
            if (hit->handle == Handle::Point)
                OnBandRightClick.Post({this, hit->band});
            else
                ResetHandle(*hit);
            break;
        }
        case RSystemEvent::MouseWheel:
            taken = hit && OnWheel(*hit, event);
            break;
        default:
            break;
    }
    if (taken) editor.Invalidate();
    return taken;
}

bool REqualizerBandGraph::BeginDrag(std::optional<Hit> hit, RPoint point) {
    // A drag that is still open is closed and announced first. This comes before the lock, which
    // EndDrag takes itself.
    EndDrag();
    if (!hit) return false;
    drag = hit;
    anchor = point;
    const RLocker lock(equalizer.settingsLock);
    equalizer.bandUnderEdit = hit->band;
    return true;
}

void REqualizerBandGraph::ContinueDrag(RGraphEditor& editor, RPoint point, const RSystemEvent& event) {
    // A copy, because Change may fire an event, and a listener could end the drag meanwhile.
    const Hit held = *drag;
    // The anchor is where the last move left off, so this is the way since then. If the pointer on
    // a handle cannot be put back there, the anchor follows it instead.
    const RPoint travel = point - anchor;
    const bool fine = event.Holds(RModifier::Ctrl);
    const double step = fine ? kFineStep : kDragStep;
    Change(held.band, [&](RBandPoint& band) {
        if (held.handle == Handle::Width) {
            // Pulling outwards raises Q on either side. 20 pixels add 20 * 0.005 = 0.1, or 0.01
            // with Ctrl.
            band.q += (held.isLeft ? -travel.x : travel.x) * step;
        } else if (held.handle == Handle::DynamicGain) {
            // Pixel rows grow downwards, so moving up raises the gain. 20 pixels up add a tenth of
            // the whole range.
            band.dynamicGain = kDynamicGains.Clamp(band.dynamicGain - travel.y * step * kDynamicGains.Span());
        } else {
            // Without Ctrl the point jumps to the pointer. With Ctrl it moves from its present
            // place, and 100 pixels make 5 percent of the range, so the pointer can run ahead of
            // it.
            const RPointF to = fine ? RPointF{band.x + travel.x * step * mappedRange.x.Span(),
                                              band.y - travel.y * step * mappedRange.y.Span()}
                                    : ToValue(point);
            if (!event.Holds(RModifier::Shift)) band.x = to.x;
            if (!event.Holds(RModifier::Alt)) band.y = to.y;
        }
    });
    // On a handle the pointer is hidden and kept in place, so that no edge of the screen stops it.
    if (held.handle == Handle::Point || (point != anchor && !editor.SetMousePosition(anchor))) anchor = point;
}

// Does nothing without a drag, so it can be called at any time. The drag is cleared before the
// event fires, so a listener already finds it over. The event also makes up for those that Change
// held back.
void REqualizerBandGraph::EndDrag() {
    if (!drag) return;
    const int band = std::exchange(drag, {})->band;
    {
        const RLocker lock(equalizer.settingsLock);
        equalizer.bandUnderEdit = -1;
    }
    OnBandChanged.Fire({this, band});
}

bool REqualizerBandGraph::OnDoubleClick(std::optional<Hit> hit, RPoint point) {
    EndDrag();
    if (hit) {
        if (hit->handle == Handle::Point)
            Change(hit->band, [](RBandPoint& band) { band.enabled = !band.enabled; });
        else
            ResetHandle(*hit);
        return true;
    }

    // Empty space gets a new peak, made of the nearest band that is not in use.
    const RPointF at = ToValue(point);
    const Bands bands = CopyBands();
    const auto nearest = std::ranges::min_element(bands, {}, [&](const RBandPoint& band) {
        // Bands in use count as infinitely far away. The nearest one is therefore enabled only if
        // all are, and then there is no room for a new point.
        return band.enabled ? double(INFINITY) : std::hypot(band.x - at.x, band.y - at.y);
    });
    if (nearest->enabled) return false;
    const int index = static_cast<int>(nearest - bands.begin());
    // The drag starts before the change, so the new point can be moved on while the button is
    // still down, and Change can leave the event to EndDrag.
    BeginDrag(Hit{Handle::Point, index}, point);
    Change(index, [&](RBandPoint& band) {
        // Drops what the unused band had before, so only the position comes from the click.
        band = RBandPoint();
        band.x = at.x;
        band.y = at.y;
    });
    return true;
}

bool REqualizerBandGraph::OnWheel(const Hit& hit, const RSystemEvent& event) {
    // Over a handle, or for a type without Q, the wheel is not taken.
    if (hit.handle != Handle::Point || !BandTypeInfo(CopyBands()[hit.band].type).hasQ) return false;
    const double step = event.Holds(RModifier::Ctrl) ? kFineStep : kWheelStep;
    Change(hit.band,
           [&](RBandPoint& band) { band.q += step * event.wheelDelta / RSystemEvent::kWheelNotch; });
    return true;
}

// Takes the default from a fresh RBandPoint. Only for hits on a handle, since whatever is not
// Width resets the dynamic gain.
void REqualizerBandGraph::ResetHandle(const Hit& hit) {
    const auto field = hit.handle == Handle::Width ? &RBandPoint::q : &RBandPoint::dynamicGain;
    Change(hit.band, [&](RBandPoint& band) { band.*field = RBandPoint().*field; });
}

// Runs `change` under the lock and clamps the result before others can take the lock, so callers
// may add steps without checking limits. `band` must be a valid index.
void REqualizerBandGraph::Change(int band, const std::function<void(RBandPoint&)>& change) {
    {
        const RLocker lock(equalizer.settingsLock);
        change(equalizer.bands[band]);
        equalizer.bands[band].Clamp();
    }
    // For the band being dragged the event waits until EndDrag, unless listeners want each step.
    // Changes to other bands, or without a drag, are announced right away.
    if (notifiesAtOnce || !drag || drag->band != band) OnBandChanged.Fire({this, band});
}

// --- Help and state ---

void REqualizerBandGraph::Describe(RXmlItem& info) const {
    for (const char* line : {
             "<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. "
             "Hold <control>Ctrl</control> for more accuracy. Hold <control>Shift</control> to keep X "
             "coordinate and move just with Y. Hold <control>Alt</control> to keep Y coordinate and move "
             "just with X.",
             "<control>Left mouse button double-click</control> enables or disables the point.",
             "<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> for "
             "more accuracy.",
             "<control>Right mouse button</control> can be used to change filter type of a band.",
         })
        RGraphEditor::AddUsage(info, line);
}

bool REqualizerBandGraph::StoreXML(RXmlItem& item) const {
    equalizer.ReadWriteBands(RXmlContext::Store(item));
    return true;
}

void REqualizerBandGraph::LoadXML(const RXmlItem& item) {
    // Comes before the lock, which EndDrag takes too, and before the bands it refers to are
    // replaced.
    EndDrag();
    RXmlItem copy = item;  // reading may add to it
    {
        const RLocker lock(equalizer.settingsLock);
        // Settings from before the load do not linger where the item says nothing. Resetting and
        // reading share one lock, so no other holder of it sees the state in between.
        equalizer.ResetBands();
        equalizer.ReadWriteBands(RXmlContext::Load(copy));
    }
    // Each band is announced, changed or not, once the lock is free.
    for (int band = 0; band < kBands; band++) OnBandChanged.Fire({this, band});
}
