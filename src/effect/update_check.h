#pragma once
#include <optional>

#include "presets/maker_service.h"

/// Asks the maker's service, and gives the version that it offers unless that is ours. Throws when there is
/// no proper answer within a few seconds.
std::optional<RString> CheckForUpdate(const RMakerService& service, const RString& product);
/// Where a browser gets that version, on the service.
RString GetDownloadPage(const RString& product);
