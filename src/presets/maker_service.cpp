/*
 * Reads the web service's host, key and support address from the user's configuration and makes
 * page addresses and check numbers from them.
 */
#include "presets/maker_service.h"

#include "core/date_time.h"
#include "core/file.h"
#include "core/translate.h"
#include "xml/configuration.h"

RMakerService RMakerService::Load(const std::stop_token& stop) {
    RXmlItem configuration;
    LoadConfiguration(configuration, RFile::GetSystemPath(RFile::SystemPath::userdata), kPluginConfiguration);
    // Filled by position, so the order must follow the members of RMakerService.
    return {configuration.GetAttribute("WebServiceHost"),
            configuration.GetAttribute("WebServiceKey").ToInteger(),
            configuration.GetAttribute("SupportAddress"), stop};
}

RString RMakerService::GetAddress(const RString& page) const {
    if (host.IsEmpty()) throw RException(RTranslate("There is no web service."));
    return host + page;
}

RString RMakerService::MakeSubmissionCheckNumber() const {
    // The year is taken in UTC, so the machine's time zone does not matter.
    return RString::FromInteger(RDateTime::NowUTC().date.year * keyMultiplier);
}
