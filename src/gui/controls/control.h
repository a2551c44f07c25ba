#pragma once
#include <climits>
#include <functional>
#include <memory>
#include <vector>

#include "core/array.h"
#include "core/color.h"
#include "core/keyboard_shortcut.h"
#include "core/weak_ptr.h"
#include "gui/controls/control_flags.h"
#include "gui/controls/control_types.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RBitmap;
class RCaptionButton;
class RContentDataPtr;
class RControlWindow;
class RCursor;
class RDrawer;
class RFont;
class RLayout;
class RNativeWindow;
class RStyle;
class RWindowSystem;
class RXmlItem;
struct RSystemEvent;

/// Base of every window, panel and control. A control without a parent is a window.
///
/// A parent owns its children, and makes them:
///
///     auto& panel = window.Add<RPanel>("Filter");               // RPanel(&window, "Filter")
///     auto& row = panel.AddLayout<RLayoutTop>();
///     row.Add<RButton>("reset", "Reset").OnClick.Connect(this, &RMyWindow::OnReset);
///
/// So the first argument of every control's constructor is its parent, and nobody calls `new`. Controls are
/// touched only from their editor's own stack and take no locks. Any handler, and anything that waits for a
/// dialog, may end a control: whoever goes on afterwards holds an `RWeakPtr` and looks.
///
/// Rectangles are in the control's own coordinates; events carry those of its window.
class RControl : public REventTarget, public RWatched {
public:
    /// Without a name the control gets a number, and keeps no state. With a type, see `InitializeType`.
    RControl(RControl* parent, const RString& name);
    RControl(RControl* parent, const RString& name, RControlType type);
    ~RControl() override;

    // --- The tree (control_tree.cpp) ---

    /// The child joins the list when its constructor has returned.
    template <class T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        return static_cast<T&>(Adopt(std::make_unique<T>(this, std::forward<Arguments>(arguments)...)));
    }
    /// As `Add`, for the child that fills what the layouts leave.
    template <class T, class... Arguments>
    T& AddClient(Arguments&&... arguments) {
        T& child = Add<T>(std::forward<Arguments>(arguments)...);
        SetClientControl(&child);
        return child;
    }
    /// Takes a control that was constructed with this one as its parent.
    RControl& Adopt(std::unique_ptr<RControl> child);
    void DeleteChild(RControl& child);
    /// Deletes the layouts too. Tells whether the focus was in what went.
    bool DeleteChildren(int start = 0);

    const RString& GetName() const { return name; }
    void SetName(const RString& newName);
    /// The names from the window down, each cut to `maximalLength` and joined by "_".
    RString GetPathName(int maximalLength = -1) const;
    RControl* GetParent() const { return parent; }
    RControl& GetRoot() const { return *root; }
    bool IsRoot() const { return !parent; }
    const RList<RControl>& GetChildren() const { return children; }
    /// Whether `other` is this control or lies within it.
    bool Contains(const RControl* other) const;
    /// The first visible child, or the deepest control, at a point of the window.
    RControl* FindChildAt(RPoint point) const;
    RControl& FindDeepestChildAt(RPoint point);

    bool IsVisible() const { return visible; }
    /// Visible with all its ancestors, and at least a pixel large.
    bool IsShown() const;
    void SetVisible(bool show);
    /// Whether the control and all that is around it are enabled.
    bool IsEnabled() const;
    bool IsEnabledItself() const { return enabled; }
    void SetEnabled(bool enable);
    /// Sets the flag `enablesChildren`. What it disables loses the keyboard, and the mouse in a drag.
    void EnableChildren(bool enable);
    bool IsCollapsed() const { return collapsed; }
    void SetCollapsed(bool collapse);
    void ToggleCollapsed() { SetCollapsed(!collapsed); }

    /// Lays the control out again and repaints it. Nothing happens before its window's first layout.
    void Refresh();
    void RelayoutTree();
    /// Whether the window had its first layout.
    bool IsLaidOut() const { return root->laidOut; }
    /// Makes many changes without a layout after each; the caller refreshes afterwards.
    void WithoutLayout(const std::function<void()>& changes);

    /// Keeps something for as long as the control lives. It ends before the children do.
    template <class T, class... Arguments>
    T& AddOwnedObject(Arguments&&... arguments) {
        auto object = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        ownedObjects.push_back(object);
        return *object;
    }
    /// Deletes the caption buttons too.
    void DeleteOwnedObjects();

    // --- Caption, look and help (control.cpp) ---

    const RString& GetCaption() const { return caption; }
    void SetCaption(const RString& text, RCaptionType type = RCaptionType::Normal);
    RCaptionType GetCaptionType() const { return captionType; }
    void SetCaptionType(RCaptionType type);
    /// A caption that is more than a text, until the next `SetCaption`.
    void ReplaceContentHolder(const RContentDataPtr& content);
    bool HasCaptionContent() const { return captionContent != nullptr; }
    RContentDataPtr GetCaptionContent() const;
    /// `RCaptionButtons`: which standard buttons the caption bar may show.
    uint8_t GetShowHelp() const { return standardButtons; }
    void SetShowHelp(uint8_t buttons);
    /// The first one added stands leftmost.
    RCaptionButton& AddCaptionButton(const RString& name, const RContentDataPtr& content);
    RCaptionButton& AddCaptionButton(std::unique_ptr<RCaptionButton> button, int index = INT_MAX);
    const std::vector<std::unique_ptr<RCaptionButton>>& GetCaptionButtons() const { return captionButtons; }

    RControlType GetControlType() const { return controlType; }
    void SetControlType(RControlType type);
    RStdFont GetStdFont() const { return font; }
    void SetFont(RStdFont newFont);
    const RFont& GetFont() const;
    /// That of its window, or the default style.
    RStyle& GetStyle() const;
    void SetStyle(RStyle* newStyle);
    void AdoptStyle(const RControl* other);
    /// Makes the style forget what it keeps for this control and all within it.
    void RefreshStyleRecursive();

    const RString& GetHelp() const { return help; }
    void SetHelp(const RString& markup) { help = markup; }
    /// Says what the control is and how it is used; see `DescribeType`.
    virtual void Describe(RXmlItem& info) const;
    /// Whether there is help although no help text was set.
    virtual bool HasHelpContent() const { return false; }
    /// Shows the help of `about`, or with `manual` writes the manual. Windows may answer it themselves.
    virtual void ShowHelp(bool manual, RControl* about);

    /// Takes attributes and children from an element of a description (control_xml.cpp).
    virtual void Load(const RXmlItem& element);
    /// What the user did to the control; false when there is nothing to keep (control_state.cpp).
    virtual bool StoreState(RXmlItem& state) const;
    virtual void LoadState(const RXmlItem& state);

    // --- Place and size (control_geometry.cpp, control_measuring.cpp) ---

    /// The size that counts now: that of a collapsed control is another.
    RPoint GetCurrentSize() const;
    int GetWidth() const { return GetCurrentSize().x; }
    int GetHeight() const { return GetCurrentSize().y; }
    RRect GetOwnRect() const { return RRect::FromSize({}, GetCurrentSize()); }
    /// In the coordinates of the parent.
    RRect GetRect() const { return RRect::FromSize(GetOffsetInParent(), GetCurrentSize()); }
    RPoint GetWindowOrigin() const { return windowOrigin; }
    RPoint ToOwn(RPoint inWindow) const { return inWindow - windowOrigin; }
    /// Inside the frame and the layouts: where the control's own content goes, and clicks count.
    const RRect& GetFrameRect() const { return frameRect; }
    /// Where children go: what the layouts left, and what there was before them.
    const RRect& GetContentRect() const { return contentRect; }
    const RRect& GetFullContentRect() const { return fullContentRect; }
    /// What its ancestors do not cut off.
    const RRect& GetVisibleRect() const { return visibleRect; }
    bool HitTest(RPoint inWindow) const;

    /// Not below the minimal size; a native window is not told.
    virtual void SetSize(RPoint newSize);
    /// Any size; the parent's layouts or the native window follow.
    void Resize(RPoint newSize);

    template <class T, class... Arguments>
    T& AddLayout(Arguments&&... arguments) {
        return static_cast<T&>(AdoptLayout(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    RLayout& AdoptLayout(std::unique_ptr<RLayout> layout);
    const std::vector<std::unique_ptr<RLayout>>& GetLayouts() const { return layouts; }
    RLayout* GetLastLayout() const { return layouts.empty() ? nullptr : layouts.back().get(); }
    void MoveLastLayoutTo(int index);
    void DeleteLayouts();
    RLayout* GetPlacingLayout() const { return placingLayout; }
    bool IsLayoutManaged() const { return layoutManaged; }
    RControl* GetClientControl() const { return clientControl; }
    void SetClientControl(RControl* child);

    /// Takes its place in a cell of its parent by its ratio, border and placement.
    void PlaceInRect(const RRect& cell);
    void UpdateAbsolutePosition();
    void UpdateClientRect();
    void ApplyLayouts();
    /// Frame, layouts and visible rectangle of this control alone.
    virtual void Arrange();
    virtual void AdjustClientRects(RRect& /*frame*/, RRect& /*content*/) {}

    virtual RPoint GetContentSize() const { return {}; }
    virtual RPoint GetMinimalContentSize() const { return GetContentSize(); }
    /// `RStretch`.
    virtual uint8_t GetResizableDirections() const;
    /// The width that the content takes at a height (`vertical`), or the height at a width.
    virtual int ComputePlasticSize(bool vertical, int length) const;
    /// The same with the frame around it.
    int ComputePlasticExtent(bool vertical, int extent) const;
    /// Grows to what its children need as they are now.
    virtual void AdaptSize();
    void AdaptSizeRecursive();
    /// At least `least`, and shaped like the screen as far as the content allows.
    RPoint AdaptPlasticSize(RPoint least);
    /// Finds the smallest size of everything within and of the control, and grows to it.
    void DetectMinimalSize();
    /// Has the window measured again, now or at its first layout.
    void ResetMinimalSize();
    void ApplyStyleSizesRecursive();

    // --- Painting (control_painting.cpp) ---

    void Invalidate() { InvalidateRect(visibleRect); }
    void InvalidateRect(const RRect& area);
    /// Shows what is stale at once.
    void UpdateWindow();
    void RepaintNow();
    /// Something that the control shows has changed.
    virtual void Update() { Invalidate(); }
    /// `RDrawState` bits.
    virtual uint8_t GetDrawState() const;
    virtual RColor GetColor(RStdColor color) const;
    /// The drawer paints into a bitmap of the control's size, clipped to what is stale. To measure outside of
    /// painting, make an `RStyleDrawer` for the control.
    virtual void DrawBackground(RDrawer& drawer);
    virtual void DrawContent(RDrawer& /*drawer*/) {}
    /// Drops the pictures of the control and all within it, and tells them that they are hidden.
    void ReleaseRendering();

    // --- Mouse (control_events.cpp) ---

    bool DispatchEvent(const RSystemEvent& event);
    /// Hands an event to a control of another window.
    bool ForwardEventTo(RControl& target, const RSystemEvent& event);
    /// The control's own handler; true for what it has used.
    virtual bool OnSystemEvent(const RSystemEvent& event);
    /// A look at what is meant for `child`, before the child gets it.
    virtual bool PreviewEvent(RControl* child, const RSystemEvent& event);
    /// What nobody used, for controls that asked for it.
    virtual bool OnUnhandledEvent(const RSystemEvent& event);
    void AddUnhandledEventReceiver();
    virtual void OnMouseEnter();
    virtual void OnMouseLeave();
    /// Another window took the mouse, or the control was hidden or disabled while it had it: no release will
    /// come. Overrides end their drags and call this one.
    virtual void OnCaptureLost();
    /// `point` is in own coordinates. A `custom` cursor holds over the result.
    virtual RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const;
    virtual bool OnDropFiles(const RArray<RString>& files);
    virtual void OnTimer() { RepaintNow(); }

    bool IsHovered() const { return hovered; }
    /// The mouse buttons, as modifier bits, that went down here and are still held.
    uint8_t GetPressedButtons() const { return pressedButtons; }
    bool IsLeftPressed() const;
    void SetMouseCapture();
    void ReleaseMouseCapture();
    bool HasMouseCapture() const;
    /// Ends a drag of this control or of one within it.
    void EndCaptureWithin();
    /// Lets the control under the mouse choose the cursor.
    void UpdateMouseCursor();
    RPoint GetMousePosition() const;
    RPoint GetMousePositionInControl() const { return ToOwn(GetMousePosition()); }
    /// False where the pointer may not be moved.
    bool SetMousePosition(RPoint own);
    /// The mouse buttons and modifier keys that are held now.
    uint8_t GetMouseKeyState() const;
    RPoint GetScreenOrigin() const;
    /// Calls `OnTimer` at this period until `KillTimer`.
    void SetTimer(int milliseconds);
    void KillTimer();
    bool HasTimer() const { return timer != nullptr; }

    // --- Keyboard focus (control_focus.cpp); the tab order is the order of the tree ---

    bool IsFocusable() const;
    void SetFocus();
    bool HasFocus() const { return GetFocusedControl() == this; }
    bool ContainsFocus() const { return Contains(GetFocusedControl()); }
    RControl* GetFocusedControl() const { return root->focusedControl; }
    RControl& NextFocusable();
    RControl& PreviousFocusable();
    void MoveFocusNext() { NextFocusable().SetFocus(); }
    void MoveFocusPrevious() { PreviousFocusable().SetFocus(); }
    /// Within a host, keys come only while the focused control wants them: text fields do.
    virtual bool WantsKeyboard() const { return false; }

    // --- As a window (window_showing.cpp, window_frame.cpp, control_state.cpp) ---

    /// Gives a control without a parent its native window. `newSize` is scaled by the style.
    void InitializeWindow(RControl* owner, const RString& title, bool inTaskbar = false,
                          RPoint newPosition = {}, RPoint newSize = {});
    /// Null for a tree that was not made a window.
    RNativeWindow* GetNativeWindow() const;
    RWindowSystem& GetWindowSystem() const;
    RControl* GetOwner() const { return root->owner; }
    void SetOwner(RControl* newOwner);
    const std::vector<RControl*>& GetOwnedWindows() const { return ownedWindows; }
    /// Every window of every editor.
    static std::vector<RWeakPtr<RControl>> GetAllWindows();

    void Show();
    /// The first full layout; showing does it by itself.
    void PrepareForDisplay();
    /// Shows the window and waits for its `RModalValue`; one that was ended from outside, or deleted, is
    /// cancelled. Anything may have gone meanwhile, the caller included.
    virtual int ShowModal(RControl* newOwner);
    int ShowModal() { return ShowModal(owner); }
    virtual void ShowModeless(RControl* newOwner);
    void ShowModeless() { ShowModeless(owner); }
    bool RunsAsWindow() const { return runsAsWindow; }
    bool IsWindowVisible() const;
    int GetModalResult() const { return modalResult; }
    /// The first result stands.
    void EndModal(int result);
    /// Cancels the window and those it owns.
    void CloseWindow();
    void Close();
    void TryClose();
    void HideWindow();
    virtual bool QueryClose();
    virtual void OnClosed();
    /// The window that this one waits for, if any.
    RControl* FindModalWindow() const;
    RControl* GetBlockingModal() const;
    void ActivateWindow();

    /// Puts the window into one of the host's, or frees it again with 0.
    void AttachNativeWindow(uintptr_t hostWindow);
    bool IsAttachedToHost() const { return attachedToHost; }
    void SetWindowRect(const RRect& onScreen);
    virtual void OnWindowResized(RPoint /*oldSize*/, RPoint /*newSize*/) {}
    RRect GetMonitorWorkArea() const;
    void CenterOnOwner();
    /// Moves the window's corner as near to a point as the screen allows.
    void MoveOnScreen(RPoint corner);
    bool IsMaximized() const;
    void Maximize();
    void Restore();
    void ToggleMaximize();
    void Minimize();
    bool IsFreeWindow() const;
    bool IsMovable() const { return flags.movable && !attachedToHost; }
    /// `REdges`.
    virtual uint8_t HitTestFrame(RPoint point) const;
    virtual void BeginSizing(RPoint point, uint8_t edges);
    virtual void BeginMove(RPoint point);
    /// Inverts a frame on the screen where the last sizing has led; the same call takes it away again.
    void DrawTrackingFrame() const;
    /// The window's picture as it is now, opaque.
    void RenderToBitmap(RBitmap& target);

    RString GetStateFilePath() const;
    /// Neither fails. Without the controls the file keeps what it holds of them.
    void SaveStateFile(bool withControls = true);
    void LoadStateFile();

    // --- Events ---

    /// Has `OnNotify` raised by the queue, or raises it at once.
    virtual void PostNotify() { OnNotify.Post({this}); }
    virtual void Notify() { OnNotify.Fire({this}); }

    // Clicks are posted: their handlers never run within the routing of an event.
    REvent<ROnClickParams> OnClick, OnRightClick, OnMiddleClick, OnLeftPress;
    REvent<ROnClickParams> OnDoubleClick, OnRightDoubleClick, OnMiddleDoubleClick;
    REvent<ROnNotifyParams> OnNotify;
    REvent<ROnNotifyParams> OnChange;  ///< a value was set from stored state
    REvent<ROnNotifyParams> OnClose;
    REvent<ROnNotifyParams> OnPaint;
    ROnKeyboardShortcut OnKeyboardShortcut;

    // --- What builders, layouts and the style set directly ---

    RControlFlags flags;
    RPoint position;  ///< of a window: on the screen
    RPoint size, minimalSize, maximalSize{INT_MAX, INT_MAX};
    RPoint minimalClientSize;  ///< scaled by the style
    RPoint collapsedSize;      ///< 0 leaves a direction alone
    RPoint scrollOffset;
    RPoint layoutRatio{100, 100};  ///< share of the free space; 0 keeps the size
    RPoint layoutBorder;
    RAlignment layoutPlacement = RAlignment::Left;
    RPoint layoutData;  ///< the placing layout's own: spans in a grid, extra space in a strip
    float plasticFactor = 1;
    int sizingBorder = 6;
    RWeakPtr<RControl> partner;                 ///< its label: shown and enabled with it
    RWeakPtr<RControl> collapseGroup;           ///< the next of a ring that collapses together
    const RBitmap* backgroundBitmap = nullptr;  ///< of a window, in place of the style's frame
    std::unique_ptr<RObject> styleData;         ///< whatever the style keeps for the control

protected:
    /// Sets the type and takes the style's default size for it.
    void InitializeType(RControlType type);
    /// For `Describe`: the name of the kind, what it is, and lines on how it is used.
    static void DescribeType(RXmlItem& info, const RString& typeName, const RString& description,
                             std::initializer_list<RString> usage = {});
    static void AddUsage(RXmlItem& info, const RString& line);
    virtual void OnCollapse() {}

private:
    friend class RControlWindow;
    friend class RLayout;
    friend class RRenderer;
    struct Layer;

    RPoint GetOffsetInParent() const;
    RPoint ComputeNeededSize(bool minimal);
    void DropUselessHelpButton();
    void GiveFocusAway();
    bool DispatchMouseEvent(const RSystemEvent& event);
    bool DispatchOtherEvent(const RSystemEvent& event);
    bool HandleItself(const RSystemEvent& event);
    bool FinishDispatch(const RSystemEvent& event, bool handled);
    void UpdateHover(RControl* child);
    void UpdateCursor(RPoint own);
    void LoadWindowGeometry(const RXmlItem& state);
    bool StoreWindowGeometry(RXmlItem& state) const;
    bool KeepsStateFile() const;
    bool WaitsForResult() const;
    bool ContinueFrameDrag(const RSystemEvent& event);
    RRect ComputeSizingRect(RPoint pointer) const;
    void RetireWindow();
    void ShowFor(RControl* newOwner, bool withoutLoop);

    RString name, caption, help;
    bool numbered = false;
    RControl* parent;
    RControl* root;
    RList<RControl> children;
    std::vector<std::unique_ptr<RLayout>> layouts;
    std::vector<std::unique_ptr<RCaptionButton>> captionButtons;
    std::vector<std::shared_ptr<void>> ownedObjects;
    std::unique_ptr<RContentDataPtr> captionContent;
    RControlType controlType = RControlType::Control;
    RCaptionType captionType = RCaptionType::None;
    RStdFont font = RStdFont::Normal;
    uint8_t standardButtons = kCaptionClose | kCaptionMaximize | kCaptionMinimize | kCaptionHelp;
    bool visible = true, enabled = true, collapsed = false;

    RPoint windowOrigin;
    RRect frameRect, contentRect, fullContentRect, visibleRect;
    RLayout* placingLayout = nullptr;
    RControl* clientControl = nullptr;
    bool layoutManaged = false;

    RRect dirtyRect;
    std::unique_ptr<Layer> layer;

    RControl *hoverChild = nullptr, *captureChild = nullptr;
    bool hovered = false;
    uint8_t pressedButtons = 0;
    std::shared_ptr<void> timer;

    // Only a root uses the rest.
    RStyle* style = nullptr;
    std::unique_ptr<RControlWindow> window;
    RControl* focusedControl = nullptr;
    std::vector<RWeakPtr<RControl>> unhandledEventReceivers;
    RControl* owner = nullptr;
    std::vector<RControl*> ownedWindows;
    int modalResult = kModalNone;
    bool laidOut = false, minimalSizeDetected = false, stateLoaded = false, positionRestored = false;
    bool runsAsWindow = false, shownAsWindow = false, modeless = false, attachedToHost = false;
};
