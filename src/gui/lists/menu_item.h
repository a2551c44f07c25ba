#pragma once
#include <optional>

#include "gui/lists/list_item.h"

class RMenu;

/// The icon in front of a menu item; `{}` leaves its cell empty.
using RMenuIcon = std::optional<RStdIcon>;

/// An entry of a popup menu. Its texts are markup: those of users and files go through `EscapeMarkup`.
class RMenuItem : public RListItem {
public:
    RMenuItem(RContentDataPtr content, int64_t id);
    RMenuItem(const RString& text, RMenuIcon icon, int64_t id);
    RMenuItem(const RString& text, std::shared_ptr<const RBitmap> picture, int64_t id);
    ~RMenuItem() override;
    /// A bold title over a line that describes it.
    static std::unique_ptr<RMenuItem> CreateWithSTML(const RString& title, const RString& description,
                                                     RMenuIcon icon, int64_t id);
    static std::unique_ptr<RMenuItem> CreateSeparator();

    RContentDataPtr GetContent() const override { return content; }
    RMenu* GetSubmenu() const;
    void SetSubmenu(std::unique_ptr<RMenu> menu);
    /// A menu that stays somebody else's.
    void SetSubmenu(RMenu& menu);

    RContentDataPtr content;
    int64_t id;
    /// Posted, so it is lost when the menu is deleted at once.
    RRowEvent<RMenuItem> OnChosen;

private:
    std::unique_ptr<RMenu> ownedSubmenu;
    RWeakPtr<RMenu> submenu;
};
