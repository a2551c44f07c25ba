#pragma once
#include <functional>

#include "xml/xml_item.h"

/// The settings of this plug-in, in the module's data folder.
constexpr const char* kGlobalConfiguration = "GlobalConfiguration.xml";
/// The settings that all our plug-ins share, in the user's data folder.
constexpr const char* kPluginConfiguration = "RPluginConfiguration.xml";

/// A missing or damaged file gives an empty item, so that every setting has its standard value.
void LoadConfiguration(RXmlItem& item, const RString& folder, const char* file);
void SaveConfiguration(RXmlItem& item, const RString& folder, const char* file);
/// Reads the file anew, has it changed and saves it. A damaged file is put aside first, so that nobody's
/// settings are lost with it.
void ChangeConfiguration(const RString& folder, const char* file,
                         const std::function<void(RXmlItem& item)>& change);
