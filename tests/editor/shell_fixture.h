#pragma once
#include "editor_fixture.h"
#include "gui/controls/check_box.h"
#include "gui/lists/menu.h"

/// A person at the frame of the editor.
class ShellFixture : public EditorFixture {
public:
    /// The rows of the plug-in menu.
    enum Command {
        Settings,
        MIDISettings,
        Style,
        SetDefaultSize = 4,
        ResetDefaultSize,
        SetDefaultSettings,
        Sliders = 8,
        Knobs,
        Buttons,
        CheckForUpdates = 12,
        Home,
        Tutorials,
        ContactSupport,
        MailSupport,
        SubmitPreset,
    };

    /// In the menu that is open.
    void ChooseRow(int row) {
        auto& menu = dynamic_cast<RMenu&>(Top());
        const RRect rect = menu.GetVisibleItemRect(row);
        Click(menu, {rect.left + rect.Width() / 2, rect.top + rect.Height() / 2});
    }
    void Choose(Command command) {
        Click(CaptionButton(Editor(), "settings"));
        ChooseRow(command);
    }

    /// The plain text of the message box in front, which gets its first or second button.
    std::string Answer(bool yes = true) {
        const RString text = Find<RControlContent>("Info").GetContent().GetText();
        Click(yes ? "Button" : "Button2");
        return text.ToUTF8();
    }
};
