#pragma once
#include "core/event.h"
#include "core/weak_ptr.h"
#include "gui/controls/content_data.h"
#include "gui/controls/control_types.h"

/// What lists, menus and trees need of a row.
class RListItem : public RObject, public RWatched {
public:
    /// Asked for whenever the row is painted or measured.
    virtual RContentDataPtr GetContent() const = 0;
    /// What stored state knows the row by; without one the row keeps no state.
    virtual RString GetIdentity() const { return {}; }
    /// Rows whose check lives elsewhere override both.
    virtual RCheckState GetCheck() const { return check; }
    virtual void SetCheck(RCheckState state) { check = state; }
    /// Leaves alone a check that lives elsewhere.
    void ClearState() {
        check = RCheckState::Off;
        selected = false;
    }

    bool enabled = true;
    bool selected = false;    ///< counts only where several rows can be selected
    bool hasCheckBox = true;  ///< counts only where check boxes are shown

    // The owner's own.
    int64_t data = 0;
    std::unique_ptr<RObject> userObject;

protected:
    /// Takes "check", "hascheckbox", "enabled" and "selected" from an element of a description.
    void LoadFeatures(const RXmlItem& element);

private:
    RCheckState check = RCheckState::Off;
};

/// A row with any caption.
class RListBoxItem : public RListItem {
public:
    explicit RListBoxItem(RContentDataPtr content = {}) : content(std::move(content)) {}
    RContentDataPtr GetContent() const override { return content; }
    RString GetIdentity() const override { return content.GetText(); }
    void Load(const RXmlItem& element);

    RContentDataPtr content;
};

/// A row that is one line of plain text.
class RStringListBoxItem : public RListItem {
public:
    explicit RStringListBoxItem(const RString& text, int64_t number = 0) : text(text) { data = number; }
    RContentDataPtr GetContent() const override { return text; }
    RString GetIdentity() const override { return text; }

    RString text;
};

/// Keeps a posted event from its handlers when its row has been removed meanwhile.
struct RHandlerOfLivingItems {
    template <class Params>
    bool Accept(Params& params) const {
        return params.item.Get() != nullptr;
    }
};
template <class Item>
using ROnRowParams = ROnItemParams<RWeakPtr<Item>>;
template <class Item>
using RRowEvent = REvent<ROnRowParams<Item>, RHandlerOfLivingItems>;

/// The check state in the two low bits of a stored number.
inline RCheckState CheckStateOf(int number) {
    return static_cast<RCheckState>(number & 3);
}
/// What a click makes of a check.
inline RCheckState Toggled(RCheckState state) {
    return state == RCheckState::Off ? RCheckState::On : RCheckState::Off;
}
