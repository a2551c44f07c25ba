/*
 * Gives tests a window that is filled from an XML description. Load parses the contents into the
 * window, and Show looks up the control "it", connects the counter, shows the window and pumps its
 * events. The counter is connected after loading but before showing, and Show does not reset it.
 */
#pragma once
#include "control_fixture.h"
#include "gui/lists/menu.h"
#include "streams/memory_stream.h"
#include "xml/xml_item.h"

/// A window whose controls come from a description.
class DescribedWindow : public ControlFixture, public REventTarget {
public:
    /// Takes single quotes for double ones.
    static RXmlItem Parse(std::string xml) {
        std::ranges::replace(xml, '\'', '"');
        // The stream reads from the parameter's own buffer, which lives until the return.
        RMemoryStream stream(xml.data(), static_cast<int>(xml.size()));
        RXmlItem item;
        item.LoadFromStream(stream);
        return item;
    }
    void Load(const std::string& contents) {
        window.Load(Parse("<window autosavestate='0'>" + contents + "</window>"));
    }
    /// Gives the control "it", whose notifications are counted.
    template <class T>
    T& Show(const std::string& contents) {
        Load(contents);
        return Show(Find<T>(window, "it"));
    }
    template <class T>
    T& Show(T& control) {
        control.OnNotify.Connect(this, &DescribedWindow::Count);
        window.Show();
        Pump();
        return control;
    }
    // Throws std::bad_cast if the topmost window is not a menu.
    RMenu& OpenMenu() { return dynamic_cast<RMenu&>(Top()); }
    void Choose(int index) {
        Click(OpenMenu(), OpenMenu().GetVisibleItemRect(index).TopLeft() + RPoint{5, 5});
    }
    void Count(const ROnNotifyParams&) { notifications++; }

    RWindow window{nullptr, "described", "Described"};
    int notifications = 0;
};
