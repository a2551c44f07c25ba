/*
 * Holds the one textured style of the process and carries the user's choice between it and the
 * configuration file. Whichever comes first, `GetSharedStyle` or `LoadStyleConfiguration`, makes
 * the object; later loads restart it in place, so references to it hold until the module shuts
 * down.
 */
#include "gui/style/shared_style.h"

#include "core/exception.h"
#include "core/path.h"
#include "core/permanent.h"
#include "gui/style/textured_style.h"
#include "module/module.h"

namespace {
constexpr const char* kRootName = "StyleConfiguration";
constexpr const char* kDefaultMainColors[kMainColorCount] = {"506B877C", "008ADDFF", "BDCA26DC", "E3C812FF"};

/// Only one editor of the process runs at a time, so there is no lock.
constinit RPermanent<std::unique_ptr<RTexturedStyle>> owner;
constinit std::unique_ptr<RTexturedStyle>& sharedStyle = owner.object;

/// For as long as the module lives.
void Share(std::unique_ptr<RTexturedStyle> style) {
    RModule::GetInstance().AtShutdown([] { sharedStyle.reset(); });
    sharedStyle = std::move(style);
}

RXmlItem ReadConfiguration() {
    RXmlItem item(kRootName);
    try {
        item.LoadFromFile(GetStyleConfigurationPath());
    } catch (const RException&) {
        // The defaults go into the item as attributes, so `Start` reads them the same way as a
        // user's file.
        item.SetAttribute("Style", RTexturedStyle::kDefaultName);
        for (int i = 0; i < kMainColorCount; i++)
            item.SetAttribute(GetMainColorName(i), kDefaultMainColors[i]);
    }
    return item;
}

/// All that the user can choose, as one text.
RString Summarize(const RTexturedStyle& style) {
    RString text = style.GetStyleName();
    for (int i = 0; i < kMainColorCount; i++) text += style.GetMainColor(i).ToHexString();
    return text + RString::FromDouble(style.GetResizeX(), 12) + " " +
           RString::FromDouble(style.GetResizeY(), 12);
}
}  // namespace

RTexturedStyle& GetSharedStyle() {
    if (!sharedStyle) {
        auto style = std::make_unique<RTexturedStyle>();
        style->Initialize();
        Share(std::move(style));
    }
    return *sharedStyle;
}

RStyle& GetDefaultStyle() {
    return GetSharedStyle();
}

RString GetStyleConfigurationPath() {
    return RPath::Combine(GetModuleDataPath(), "Style.cfg");
}

bool LoadStyleConfiguration() {
    if (!sharedStyle) {
        auto style = std::make_unique<RTexturedStyle>();
        style->Start(ReadConfiguration());
        Share(std::move(style));
        return true;
    }
    // Has to be taken before `Start`, which changes the same object. A file that was rewritten
    // with the same choices gives an equal text, and so false.
    const RString before = Summarize(*sharedStyle);
    sharedStyle->Start(ReadConfiguration());
    return Summarize(*sharedStyle) != before;
}

void SaveStyleConfiguration() {
    RXmlItem item(kRootName);
    // Makes the built-in style if there is none yet, so saving before the first load writes that
    // style's settings.
    GetSharedStyle().StoreConfiguration(item);
    item.SaveToFile(GetStyleConfigurationPath());
}
