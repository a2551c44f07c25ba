#include "presets/preset_exchange.h"

#include <algorithm>
#include <set>

#include "core/date_time.h"
#include "core/translate.h"
#include "presets/preset_merge.h"
#include "streams/hex_stream.h"
#include "streams/http_stream.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"

namespace {

constexpr char kPage[] = "/ronlinepresetexchange.php";
constexpr char kLastExchange[] = "LastOnlineExchange", kIndex[] = "ExchangeIndex";

[[noreturn]] void ThrowNoAccess() {
    throw RException(RTranslate("Could not access the preset exchange server."));
}

/// The reply's body; throws when the service does not grant the request.
void Ask(const RMakerService& service, const RArray<RHTTPField>& form, RMemoryStream& reply) {
    const RHTTPStream::Address address = RHTTPStream::SplitURL(service.GetAddress(kPage));
    RHTTPStream http;
    http.stop = service.stop;
    http.OpenPost(address.host, address.path, form, address.port);
    if (!http.SendRequest()) ThrowNoAccess();
    http.CopyTo(reply);
    reply.Seek(0);
}

RXmlItem Download(const RMakerService& service, const RString& id) {
    RXmlItem received;
    RMemoryStream reply;
    Ask(service, {{"id", id}, {"cmd", "receive"}}, reply);
    // The service answers compressed. Plain text comes from somebody in between, such as a log-in page.
    char first;
    RZLibStream(reply, false).ReadExactly(&first, 1);
    reply.Seek(0);
    received.LoadFromCompressedStream(reply);
    return received;
}

/// Removes every element below the folder that the test finds.
template <class Test>
void RemoveIf(RXmlItem& folder, Test test) {
    for (int i = folder.GetSubItems().Count() - 1; i >= 0; i--) {
        RXmlItem& item = *folder.GetSubItems()[i];
        RemoveIf(item, test);
        if (test(item)) folder.TakeSubItem(i);
    }
}

int64_t GetIndex(const RXmlItem& item, int64_t missing) {
    const RString* index = item.FindAttribute(kIndex);
    return index ? std::min<int64_t>(index->ToInteger(), INT_MAX - 1) : missing;  // one is added to it
}

/// Where a preset stands in its file, as text.
std::u16string GetPlace(const RXmlItem& preset) {
    std::u16string place = preset.GetAttribute("name").ToWide();
    for (const RXmlItem* folder = preset.GetParent(); folder; folder = folder->GetParent())
        place += u'\n' + folder->GetAttribute("Name").ToWide();
    return place;
}

/// The user's own presets that the service has not seen and that bear a real name.
RXmlItem MakeUpload(const RXmlItem& local) {
    RXmlItem upload = local;
    RemoveIf(upload, [](const RXmlItem& item) {
        const RString name = item.GetAttribute("name");
        if (IsPreset(item))
            return item.HasAttribute(kIndex) || name.IsEmpty() || name.FindNoCase("preset") >= 0;
        return IsPresetFolder(item) && item.GetAttributes().IsEmpty() && item.GetSubItems().IsEmpty();
    });
    return upload;
}

void Upload(const RMakerService& service, const RString& id, const RXmlItem& presets) {
    RMemoryStream data, reply;
    presets.SaveToCompressedStream(data);
    RString answer;
    try {
        Ask(service, {{"id", id}, {"cmd", "send"}, {"data", RHexaStream::ToHexString(data, true)}}, reply);
        reply.ReadLine(answer);
    } catch (const RException&) {
    }
    answer.Trim();
    if (!answer.EqualsNoCase("OK")) ThrowNoAccess();
}

}  // namespace

int PerformOnlinePresetExchange(const RPresetManager& manager, const RMakerService& service,
                                const RExchangeProgress& progress) {
    auto advance = [&, stepsDone = 0]() mutable {
        if (progress) progress(++stepsDone);
    };
    service.GetAddress(kPage);  // without a service nothing is tried
    const RPresetLibrary library = manager.GetLibrary();
    const RString start = RDateTime::Now().ToString();
    RXmlItem received;
    try {
        received = Download(service, manager.GetName());
    } catch (const RException&) {
    }
    if (received.GetAttributes().IsEmpty() && received.GetSubItems().IsEmpty()) {
        if (service.stop.stop_requested()) ThrowNoAccess();
        // The attempt counts, so that nobody waits for a dead server every time.
        library.ChangeWithoutCompacting([&](RXmlItem& root) {
            root.SetAttribute(kLastExchange, start);
            return true;
        });
        ThrowNoAccess();
    }
    advance();

    int64_t newIndex = 1;
    for (const RXmlItem* preset : CollectPresets(received))
        newIndex = std::max(newIndex, GetIndex(*preset, -1) + 1);
    const auto merge = [&](RXmlItem& root) {
        const int64_t known = GetIndex(root, 0);
        RXmlItem fresh = received;
        RemoveIf(fresh, [&](const RXmlItem& item) {
            if (IsPresetFolder(item)) return item.GetSubItems().IsEmpty();  // the user may have deleted it
            return IsPreset(item) && (!item.HasAttribute("name") || GetIndex(item, -1) < known);
        });
        return MergePresetTrees(root, fresh, static_cast<int>(newIndex)).added;
    };

    // The file may change while the service is busy, so what it gets is made from a copy.
    RXmlItem copy;
    library.ChangeWithoutCompacting([&](RXmlItem& root) {
        copy = root;
        return false;
    });
    copy.SetAttribute(kLastExchange, start);
    merge(copy);
    advance();
    const RXmlItem upload = MakeUpload(copy);
    advance();
    std::set<std::u16string> offered;
    if (!CollectPresets(upload).IsEmpty()) {
        Upload(service, manager.GetName(), upload);
        for (const RXmlItem* preset : CollectPresets(copy)) offered.insert(GetPlace(*preset));
    }
    advance();

    // Compacting would hide the marks by which the service's presets are told from the user's.
    int added = 0;
    library.ChangeWithoutCompacting([&](RXmlItem& root) {
        added = merge(root);
        for (RXmlItem* preset : CollectPresets(root))
            if (!preset->HasAttribute(kIndex) && offered.contains(GetPlace(*preset)))
                preset->SetAttribute(kIndex, 0);
        // A service that starts anew must not bring back what the user has deleted.
        root.SetAttribute(kIndex, std::max(GetIndex(root, 0), newIndex));
        root.SetAttribute(kLastExchange, start);
        return true;
    });
    advance();
    return added;
}

bool IsPresetExchangeDue(const RXmlItem& root, int intervalDays) {
    constexpr int64_t kDay = 24 * 60 * 60;
    return Guarded("IsPresetExchangeDue", true, [&] {
        const int64_t last = RDateTime::Parse(root.GetRequiredAttribute(kLastExchange)).GetSeconds();
        return RDateTime::Now().GetSeconds() - last > intervalDays * kDay;
    });
}
