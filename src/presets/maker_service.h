#pragma once
#include <stop_token>

#include "core/string.h"

/// Where the maker's web service is, as the configuration says. Without a host nothing is ever sent.
struct RMakerService {
    RString host;                 // "example.org" or "http://example.org:8080"
    int64_t keyMultiplier = 0;    // shared with the service, which checks the messages' digests with it
    RString supportAddress = {};  // for e-mail
    std::stop_token stop = {};    // makes what is asked of the service fail soon

    static RMakerService Load(const std::stop_token& stop = {});

    /// The address of a page; throws when there is no host.
    RString GetAddress(const RString& page) const;
    /// Proves the origin of a message.
    RString MakeSubmissionCheckNumber() const;
};
