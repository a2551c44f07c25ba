#pragma once
#include "control_fixture.h"
#include "gui/style/textured_style.h"
#include "module/module.h"

/// A style of the test's own, made from a copy of the built-in definition that the test may edit.
class StyleFixture : public ControlFixture {
public:
    StyleFixture() { definition.LoadFromStream(RModule::GetInstance().LoadResource("rstyle").Open()); }

    /// Takes single quotes too.
    static RXmlItem Parse(std::string xml) {
        std::ranges::replace(xml, '\'', '"');
        RMemoryStream text(xml.data(), static_cast<int>(xml.size()));
        RXmlItem item;
        item.LoadFromStream(text);
        return item;
    }
    /// In place of the root's element of the same name.
    void Replace(const std::string& xml) {
        const RXmlItem item = Parse(xml);
        definition.GetRequiredSubItem(item.GetName()) = item;
    }
    void SetFactors(const char* x, const char* y) {
        definition.SetAttribute("ResizeX", x);
        definition.SetAttribute("ResizeY", y);
    }
    void Load() {
        RMemoryStream file;
        definition.SaveToStream(file);
        file.Seek(0);
        style.LoadResources(file);
        style.Initialize();
    }
    static std::string Hex(RColor color) { return color.ToHexString().ToUTF8(); }

    RXmlDocument definition;
    RTexturedStyle style;
};
