/*
 * Sets up a window with one panel for the help tests, which add controls to it, show it and then
 * ask for help. It also offers plain file access, so that tests can check what the help code has
 * written.
 */
#pragma once
#include <fstream>
#include <sstream>

#include "control_fixture.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/panel.h"
#include "gui/layout/side_layout.h"
#include "help/help.h"

/// A window with a panel, in which tests place what they ask about.
class HelpFixture : public ControlFixture {
public:
    HelpFixture() {
        RHelp::Install([](const RControl&) { return false; });
        panel.SetCaption("Filter");
    }

    // Puts the control into the given layout, or into the panel's column if there is none.
    template <class T = RButton>
    T& Add(const RString& key, const RString& help, RLayout* layout = nullptr) {
        T& control = (layout ? layout : &column)->Add<T>(key);
        control.SetHelp(help);
        return control;
    }
    void Show() {
        window.ShowModeless();
        Pump();
    }

    static std::string Read(const std::string& path) {
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
    static void Write(const std::string& path, const std::string& text) {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(path) << text;
    }

    // The order matters: the panel is created in the window and the column in the panel, so each
    // needs the one before it.
    RWindow window{nullptr, "Sundrel Test", "Test", {300, 240}};
    RPanel& panel = window.AddClient<RPanel>("Filter");
    RLayout& column = panel.AddLayout<RLayoutVertical>();
};
