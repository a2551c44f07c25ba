/*
 * Runs the preset exchange and the sending of notes against a small server on the same machine,
 * which plays back prepared answers and records the requests. An exchange first receives the
 * presets of the service, keeps those that are new, then uploads the user's own and needs an "ok"
 * for them. The tests compare the recorded requests, the number of presets added and the library
 * left behind. When any of these steps fails, the library must look as it did before.
 */
#include <gtest/gtest.h>

#include "failure_message.h"
#include "loopback_server.h"
#include "presets/preset_exchange.h"
#include "presets/submission.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "temp_folder.h"

namespace {

struct Nothing : RPresetTarget {
    void StorePreset(RXmlItem& preset) override { preset.SetAttribute("value", 1); }
    bool LoadPreset(RXmlItem) override { return true; }
};

// The length is taken from the body given, so even a shortened body arrives as a complete reply. A
// fault in it then has to be noticed when it is unpacked.
std::string Reply(const std::string& body, const char* status = "200 OK") {
    return std::string("HTTP/1.0 ") + status + "\nContent-Length: " + std::to_string(body.size()) + "\n\n" +
           body;
}
std::string GetForm(const std::string& request) {
    // The form begins after the empty line that ends the header.
    return request.substr(request.find("\n\n") + 2);
}
RMakerService ServiceAt(int port) {
    return {RString::FromUTF8("http://127.0.0.1:" + std::to_string(port)), 7};
}

std::string Compressed(const char* xml) {
    RXmlItem item;
    RMemoryStream text(xml, static_cast<int>(strlen(xml))), compressed;
    item.LoadFromStream(text);
    item.SaveToCompressedStream(compressed);
    return std::string(compressed.GetBytes());
}

struct Exchange : testing::Test {
    // The members exist by the time this runs, manager among them, so the folder counts for what
    // manager looks up later.
    Exchange() { setenv("XDG_DATA_HOME", home.Path().c_str(), 1); }
    /// One exchange with a service that gives these answers; -1 when it failed.
    int Run(std::vector<std::string> answers, const std::stop_token& stop = {}) {
        LoopbackServer server(std::move(answers));
        RMakerService service = ServiceAt(server.port);
        service.stop = stop;
        // Stays -1 if the exchange throws, because the assignment is then not reached;
        // FailureMessage turns the exception into text.
        int added = -1;
        failure = FailureMessage([&] { added = PerformOnlinePresetExchange(manager, service); });
        requests = server.Finish();
        return added;
    }
    TempFolder home;
    // Declared before manager, which is built with it and is destroyed first.
    Nothing target;
    RPresetManager manager{"Thing", target};
    std::vector<std::string> requests;
    std::string failure;
};

// With 5 as the last index known, "Old" at 3 is not new. "Mine" at 9 is new, but the user has that
// name already. "Growl" is taken, and the last one has no name to store it under.
constexpr char kOffer[] =
    R"(<x><preset name="Old" ExchangeIndex="3"/><preset name="Mine" ExchangeIndex="9"/>
       <Directory Name="Bass"><preset name="Growl" ExchangeIndex="9"/><preset ExchangeIndex="9"/></Directory></x>)";

}  // namespace

TEST_F(Exchange, TakesWhatIsNewAndOffersTheUsersOwn) {
    manager.AddPreset("Mine");
    manager.AddPreset("Preset 2");
    manager.GetLibrary().Change([](RXmlItem& root) {
        root.SetAttribute("ExchangeIndex", 5);
        return true;
    });
    // The spaces and the line break around "ok" do not matter.
    EXPECT_EQ(Run({Reply(Compressed(kOffer)), Reply(" ok \n")}), 1)
        << "only the growl is both new and nameable";
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_TRUE(requests[0].starts_with("POST /ronlinepresetexchange.php")) << requests[0];
    EXPECT_EQ(GetForm(requests[0]), "id=Thing&cmd=receive");

    const std::string form = GetForm(requests[1]), head = "id=Thing&cmd=send&data=";
    ASSERT_TRUE(form.starts_with(head)) << form;
    RMemoryStream data(form.data() + head.size(), static_cast<int>(form.size() - head.size()));
    RHexaStream bytes(data);
    RXmlItem upload;
    upload.LoadFromCompressedStream(bytes);
    // Neither "Preset 2" nor the growl that has just arrived is uploaded.
    ASSERT_EQ(CollectPresets(upload).Count(), 1);
    EXPECT_EQ(CollectPresets(upload)[0]->GetAttribute("name"), "Mine");

    // One answer is enough here: the user's preset was offered in the first exchange, so no second
    // request follows.
    EXPECT_EQ(Run({Reply(Compressed(kOffer))}), 0) << "the service does not get its own presets back";

    // The list of the service shrank: what the user deletes now must not come back.
    manager.GetLibrary().DeleteFolder({{0, "Bass"}});
    // The growl now comes with index 2, far below what the library has seen, so it counts as known
    // and stays deleted.
    EXPECT_EQ(Run({Reply(Compressed(
                  R"(<x><Directory Name="Bass"><preset name="Growl" ExchangeIndex="2"/></Directory></x>)"))}),
              0);
    // One more than the highest index received, which was 9. The shorter list does not lower it.
    EXPECT_EQ(manager.GetLibrary().Read().GetAttribute("ExchangeIndex"), "10");
    EXPECT_FALSE(manager.GetLibrary().Read().FindSubItem("Directory"));
    EXPECT_EQ(requests.size(), 1u) << "nothing is offered twice";
}

TEST_F(Exchange, LeavesThePresetsAloneWhenTheServiceFails) {
    manager.AddPreset("Mine");
    std::stop_source closing;
    closing.request_stop();
    // The stop was requested beforehand, so the exchange ends without a result. Unlike the
    // failures below, this leaves the next exchange due.
    EXPECT_EQ(Run({""}, closing.get_token()), -1);
    EXPECT_TRUE(IsPresetExchangeDue(manager.GetLibrary().Read())) << "it was the user who ended it";
    const std::string offer = Compressed(kOffer);
    struct Case {
        const char* what;
        std::vector<std::string> answers;
    };
    for (const Case& c : {Case{"no reply", {""}}, Case{"no data", {Reply("\n<html><p>Log in</p></html>")}},
                          Case{"half a reply", {Reply(offer.substr(0, offer.size() / 2))}},
                          Case{"refused upload", {Reply(offer), Reply("no\n")}},
                          Case{"no answer to the upload", {Reply(offer), ""}}}) {
        EXPECT_EQ(Run(c.answers), -1) << c.what;
        EXPECT_EQ(failure, "Could not access the preset exchange server.") << c.what;
        const RXmlItem root = manager.GetLibrary().Read();
        // The last two cases do receive a valid offer. Its presets and index are still absent, so
        // nothing received is kept until the upload has been accepted.
        EXPECT_EQ(CollectPresets(root).Count(), 1) << c.what;
        EXPECT_FALSE(root.HasAttribute("ExchangeIndex")) << c.what;
    }
    EXPECT_FALSE(IsPresetExchangeDue(manager.GetLibrary().Read()))
        << "a dead server is asked once in a while only";
}

TEST(Submission, SendsASignedMessageAndReportsRefusals) {
    Nothing plugin;
    // For a note an empty body means success; any text is the reason for a refusal, and an error
    // status counts as a failure even with no text.
    LoopbackServer server({Reply(""), Reply("Too long."), Reply("", "500 Broken")});
    const RMakerService service = ServiceAt(server.port);
    SubmitPreset(service, plugin, {.name = "Ann", .notes = "Hi"});
    EXPECT_THROW(SendNote(service, "note", ""), RException);
    EXPECT_THROW(SendNote(service, "note", ""), RException);
    EXPECT_THROW(SendNote(service, "", ""), RException) << "an empty note is not sent";
    EXPECT_THROW(SendNote({}, "note", ""), RException) << "there is no service by default";

    const std::vector<std::string>& requests = server.Finish();
    // Five messages were attempted, but the empty note and the one without a service fail before
    // anything is sent.
    ASSERT_EQ(requests.size(), 3u);
    const std::string form = GetForm(requests[0]);
    // The text is percent-encoded: %20 is a space, %0A a line break and %3A a colon, so name and
    // notes each have a line of their own. For the attachment, the presence of the field is
    // enough.
    for (const char* field : {"text=TESTING%20PRESET%0AName%3A%20Ann%0ANotes%3A%20Hi%0A",
                              "subject=BRIVOKEL%20%28PRESET%29", "attachementhex="})
        EXPECT_NE(form.find(field), std::string::npos) << form;
}
