#pragma once
#include <stop_token>

#include "core/string.h"

/// A message to the web service, with an attachment when that has a name.
struct RWebServiceMessage {
    RString subject, text, email;
    RString attachmentName, attachment;
    bool attachmentIsHex = false;
};

/// Returns when the service has accepted the message; throws the beginning of the service's own words when it
/// refuses. `check` proves where the message comes from and is never sent itself.
void SendWebServiceMessage(const RString& url, const RWebServiceMessage& message, const RString& check,
                           const std::stop_token& stop = {});
