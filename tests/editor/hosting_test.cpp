// The editor in a small host on a real X server, over both interfaces. Another program moves the mouse.
#include <future>
#include <thread>

#include "control_fixture.h"
#include "editor/editor.h"
#include "editor/editor_view.h"
#include "geometry_printing.h"
#include "host/editor_window.h"
#include "host/performance.h"
#include "hosts/vst2/adapter.h"
#include "hosts/vst3/factory.h"
#include "platform/x11/connection.h"
#include "product/effect_factory.h"
#include "x_server.h"

namespace {

using namespace std::chrono_literals;
// Each Hosting test runs once for either value, so an expectation that differs between the two is
// chosen by GetParam() within the test.
enum class Interface { Vst2, Vst3 };

// Both branches pass the same two factory functions, so the tests compare the adapters around one
// effect and one editor.
std::unique_ptr<HostedPlugin> OpenPlugin(Interface interface) {
    if (interface == Interface::Vst2)
        return OpenVst2([](vst2::Callback host) {
            return RAudioPluginVSTAdapter::Create(host, CreateBrivokelPlugin, CreateEditorView);
        });
    return OpenVst3([]() -> vst3::PluginFactory* {
        static RPluginFactory factory(CreateBrivokelPlugin, CreateEditorView);
        // By the VST 3 convention the caller owns a reference to the factory it is given, so one
        // is added per call. The static object itself stays for the next plug-in.
        factory.addRef();
        return &factory;
    });
}

/// A plug-in with its editor open, on another thread than the one that made it.
struct Instance {
    // get() waits for the making thread, so the plug-in is complete before this thread touches it.
    // The body runs after the member initialisers, which is why the callbacks may use wet. They
    // are set before the editor opens, so nothing told during the opening is lost.
    explicit Instance(Interface interface)
        : plugin(std::async(std::launch::async, OpenPlugin, interface).get()) {
        plugin->onGesture = [this](int index, bool begins) {
            told += index != wet ? "" : begins ? "<" : ">";
        };
        plugin->onAutomation = [this](int index, double value) {
            if (index != wet) return;
            // A run of values leaves a single "v", so a drag reads "<v>" however many steps the
            // mouse made. A value after the end of a gesture would still show, as "<v>v".
            if (!told.ends_with("v")) told += "v";
            toldValue = value;
        };
        window.Show("Host", plugin->GetEditorSize().value());
        // The editor object exists before it is opened in a window. With several instances alive
        // the last REditor in the list is kept, which relies on the list being in the order of
        // creation.
        for (const RWeakPtr<RControl>& any : RControl::GetAllWindows())
            if (auto* newest = dynamic_cast<REditor*>(any.Get())) editor = newest;
        EXPECT_TRUE(plugin->OpenEditor(window.id));
    }

    // Gives the window and the plug-in a turn before each question, because edits, repaints and
    // dialogs move on only when idled. Gives up with false after 20 seconds, so a caller that
    // needs the result has to check it.
    bool Until(const std::function<bool()>& done) {
        for (const auto limit = std::chrono::steady_clock::now() + 20s;
             std::chrono::steady_clock::now() < limit;) {
            window.StaysOpen();
            idle();
            if (done()) return true;
            std::this_thread::sleep_for(2ms);
        }
        return false;
    }
    // Returns even when the work goes on to wait in a modal dialog. The tests that call Ask()
    // depend on this.
    void Run(std::function<void()> work) { editor->GetWindowSystem().Run(std::move(work)); }
    // The control named "Depth" is the one that edits the parameter in wet.
    RControlValue& Slider() { return ControlFixture::Find<RControlValue>(*editor, "Depth"); }
    // The point is relative to the control, and xdotool gets it relative to the editor's native
    // window. The commands in then go into the same xdotool call, so they follow the move
    // directly. Nothing is idled afterwards: the caller has to wait with Until() for the effect.
    void Mouse(RControl& control, RPoint point, const std::string& then) {
        const std::string id = std::to_string(editor->GetNativeWindow()->GetNativeHandle());
        // The pattern is the title given to Show(). A click before the window is visible would go
        // to whatever lies there instead.
        Until([&] { return Shell("xdotool search --onlyvisible --name '^Host$'") != ""; });
        const RPoint at = control.GetWindowOrigin() + point;
        Shell("xdotool mousemove --window " + id + " " + std::to_string(at.x) + " " + std::to_string(at.y) +
              " " + then);
    }
    /// The answer stays 0 while it waits.
    void Ask(int& answer) {
        // The dialog writes through this reference when it ends, so the caller's variable has to
        // outlive the dialog.
        Run([&answer, this] { answer = RWindow(editor, "", "Question", {200, 100}).ShowModal(); });
    }

    // May be replaced by a test that drives the editor in another way. The check is needed because
    // some tests destroy the plug-in while Until() is still running.
    std::function<void()> idle = [this] {
        if (plugin) plugin->IdleEditor();
    };
    // Declared before the plug-in and therefore destroyed after it: the editor's parent window and
    // the strings that the callbacks write to must still exist while the plug-in goes away.
    HostWindow window;
    std::string told;  // of one parameter: "<v>" is a gesture with values in it
    // Starts outside the range 0 to 1 of a parameter, so it can't be mistaken for a value that was
    // told.
    double toldValue = -1;
    std::unique_ptr<HostedPlugin> plugin;
    // Reads *plugin in its initialiser, so it has to stay below plugin.
    const int wet = FindParameter(*plugin, "dry/wet");
    // Weak, because the plug-in owns the editor's lifetime; tests check that it becomes empty when
    // the plug-in is removed.
    RWeakPtr<REditor> editor;
};

struct Hosting : testing::TestWithParam<Interface> {
    Hosting() {
        // An exception reported by the plug-in's code fails the running test. The hook is set
        // after the member one has been built, and cleared before it is destroyed.
        SetExceptionReportHook([](const RString& text) { ADD_FAILURE() << text.ToUTF8(); });
    }
    ~Hosting() override { SetExceptionReportHook(nullptr); }

    // The display is started once for the suite, before the first fixture, whose member one
    // already needs it. State on the server, such as a held mouse button, therefore carries over
    // from test to test.
    static void SetUpTestSuite() { desktop = std::make_unique<Desktop>(); }
    static void TearDownTestSuite() { desktop.reset(); }

    // The order matters: the temporary home exists before the server starts and is removed after
    // it has ended.
    struct Desktop {
        TempHome home;
        XServer server;
    };
    static inline std::unique_ptr<Desktop> desktop;
    Instance one{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Over, Hosting, testing::Values(Interface::Vst2, Interface::Vst3),
                         [](const auto& info) { return info.param == Interface::Vst2 ? "Vst2" : "Vst3"; });

TEST_P(Hosting, EditsReachTheHostWhileNoBlockRuns) {
    one.Mouse(one.Slider(), {30, 5}, "mousedown 1 mousemove_relative 17 0 mouseup 1");
    ASSERT_TRUE(one.Until([&] { return one.told == "<v>"; })) << one.told;
    one.plugin->Process({});  // what the host sends back changes nothing
    EXPECT_NEAR(one.toldValue, one.Slider().GetShownRange().high, 1e-6);
    EXPECT_NEAR(one.plugin->GetParameter(one.wet), one.toldValue, 1e-6);

    // Snapshots are loaded by a thread that may not call the host.
    one.Run([&] { one.editor->plugin.SelectSnapshot(1); });
    // The same snapshot has to arrive in two places, at the host and on the slider, hence the
    // joint condition.
    EXPECT_TRUE(one.Until([&] { return one.toldValue == 1 && one.Slider().GetShownRange().high == 1; }));
}

// The mouse is held while another thread moves the same parameter. An extra gesture around that
// value would show as further brackets within "<v"; the value itself adds no letter, since a "v"
// already stands last.
TEST_P(Hosting, AMoveOfThePluginsOwnLeavesTheUsersGestureWhole) {
    one.Mouse(one.Slider(), {30, 5}, "mousedown 1 mousemove_relative 17 0");
    EXPECT_TRUE(one.Until([&] { return one.told == "<v"; })) << one.told;
    // After join() the call has been made, but the host hears of the value later, while this
    // thread idles. So the next line waits for it.
    std::thread([&plugin = one.editor->plugin, this] { plugin.SendAutomation(one.wet, 0.75); }).join();
    EXPECT_TRUE(one.Until([&] { return one.toldValue == 0.75; }));
    Shell("xdotool mouseup 1");
    EXPECT_TRUE(one.Until([&] { return one.told.ends_with(">"); }));
    EXPECT_EQ(one.told, "<v>");
}

// The editor is closed from inside the host's automation callback. VST 3 wraps the value in a
// gesture, which closing has to end at once, giving "<>"; the "v" is absent because this callback
// replaces the one that writes it. VST 2 tells the value without a gesture.
TEST_P(Hosting, NoGestureOutlastsAnEditorThatIsClosedWithinIt) {
    std::optional<std::string> toldAtClosing;
    // An optional, because under VST 2 the expected text is empty and could not be told from a
    // callback that has not run yet.
    one.plugin->onAutomation = [&](int, double) {
        one.plugin->CloseEditor();
        toldAtClosing = one.told;
    };
    std::thread([&plugin = one.editor->plugin, this] { plugin.SendAutomation(one.wet, 0.75); }).join();
    ASSERT_TRUE(one.Until([&] { return toldAtClosing.has_value(); }));
    EXPECT_EQ(toldAtClosing, GetParam() == Interface::Vst3 ? "<>" : "");
    // Nothing may follow after the closing, such as a second ">" from the code that called back.
    EXPECT_EQ(one.told, toldAtClosing);
}

TEST_P(Hosting, AModulatorsOutputReachesTheHostInTheFormThatItRecords) {
    const int automated = FindParameter(*one.plugin, "LFO 1 - Automated value");
    int values = 0, edits = 0;
    one.plugin->onAutomation = [&](int index, double) { values += index == automated; };
    one.plugin->onGesture = [&](int index, bool begins) { edits += begins && index == automated; };
    RLFO& modulator = one.editor->plugin.modulation.modulators[0];
    modulator.SetEnabled(true);
    modulator.settings.automationWrite = true;
    one.plugin->Start(48000, 64);
    const auto play = [&] {
        std::vector<float> left(64), right(64);
        one.plugin->Process({.frames = 64, .outputs = {{left.data(), right.data()}}});
    };

    one.plugin->IdleEditor();
    play();
    EXPECT_TRUE(one.Until([&] { return values == 1; }));
    // The comparison gives 1 for VST 3, which needs a gesture around the value for it to be
    // recorded, and 0 for VST 2.
    EXPECT_EQ(edits, GetParam() == Interface::Vst3);

    // Without an editor nothing is idled between this block and the check, so the second value has
    // to be told before Process returns.
    one.plugin->CloseEditor();
    play();
    EXPECT_EQ(values, 2);
}

TEST_P(Hosting, ShowsAutomationAndDoesNotSendItBack) {
    one.plugin->SetParameter(one.wet, 0.25);
    // VST 3 hands parameter changes over with a process call, so an empty block delivers the
    // value.
    one.plugin->Process({});
    EXPECT_TRUE(one.Until([&] { return one.Slider().GetShownRange().high == 0.25; }));
    EXPECT_EQ(one.told, "");
}

// A separate plug-in opens and closes its editor inside the window of other while a second thread
// keeps it processing. A block counts as silent when its last left sample is exactly 0, with a
// constant 0.5 going in.
TEST_P(Hosting, OpeningAndClosingChangesNothingAndSilencesNoBlock) {
    Instance other(GetParam());
    const auto plugin = OpenPlugin(GetParam());
    plugin->Start(48000, 64);
    const std::string before = plugin->SaveState();
    std::atomic<int> blocks = 0, silent = 0;
    {
        // The inner scope ends the jthread, which asks it to stop and joins it, before the
        // counters and the state are read.
        const std::jthread player([&](const std::stop_token& stop) {
            std::vector<float> in(64, 0.5f), left(64), right(64);
            for (; !stop.stop_requested(); blocks++, std::this_thread::sleep_for(100us)) {
                plugin->Process({64, {{in.data(), in.data()}}, {{left.data(), right.data()}}});
                silent += left.back() == 0;
            }
        });
        while (blocks == 0) std::this_thread::yield();
        for (int round = 0; round < 3; round++) {
            EXPECT_TRUE(plugin->OpenEditor(other.window.id));
            plugin->IdleEditor();
            plugin->CloseEditor();
        }
    }
    EXPECT_EQ(silent, 0);
    EXPECT_EQ(plugin->SaveState(), before);
}

TEST_P(Hosting, ClosingAndRemovingEndTheirOwnDialogsOnly) {
    Instance other(GetParam());
    int first = 0, second = 0;
    one.Ask(first);
    other.Ask(second);
    // The dialog has to be over when CloseEditor returns, as nothing is idled before the check.
    one.plugin->CloseEditor();
    EXPECT_EQ(first, kModalCancel);
    EXPECT_EQ(second, 0);

    ASSERT_TRUE(one.plugin->OpenEditor(one.window.id));
    ASSERT_TRUE(one.editor && one.editor->IsWindowVisible());
    // The assignment resets the variable and yields it as the reference that the new dialog will
    // write to.
    one.Ask(first = 0);
    other.plugin.reset();
    EXPECT_EQ(first, 0);
    EXPECT_EQ(second, kModalCancel);
    EXPECT_FALSE(other.editor);
    // The open dialog still refers to the local first, so the plug-in goes here and not with the
    // fixture, when that variable would be gone.
    one.plugin.reset();
}

TEST_P(Hosting, ClosingEndsAGesture) {
    one.Mouse(one.Slider(), {30, 5}, "mousedown 1");
    ASSERT_TRUE(one.Until([&] { return one.told == "<v"; })) << one.told;
    one.plugin->CloseEditor();
    EXPECT_EQ(one.told, "<v>");
    // The X server is shared with the tests that follow, so the button must not stay down.
    Shell("xdotool mouseup 1");
}

TEST_P(Hosting, MayBeRemovedInsideItsOwnCall) {
    // Destroying the plug-in also destroys the callback that is running, so nothing may follow the
    // reset. The captured pointer is to the unique_ptr in one, which stays.
    one.plugin->onAutomation = [plugin = &one.plugin](int, double) { plugin->reset(); };
    one.Run([&] { one.Slider().SetNormalizedValue(0.5); });
    EXPECT_TRUE(one.Until([&] { return !one.plugin; }));
    EXPECT_FALSE(one.editor);
}

// The answer to onEditorSize decides who resizes: under VST 3 the host does it and says so, under
// VST 2 it refuses and the plug-in has to resize the window itself.
TEST_P(Hosting, ItsHandleResizesTheHostsWindow) {
    // A VST 2.4 host that does not care has its window resized by the plug-in.
    one.plugin->onEditorSize = [&](REditorSize size) {
        if (GetParam() == Interface::Vst3) one.window.Resize(size);
        return GetParam() == Interface::Vst3;
    };
    const RPoint before = one.editor->size, wanted = before + RPoint{40, 10};
    const platform::x11::Connection connection;
    // This property holds a window's size limits. The request is sent at the latest with the
    // geometry request below, on the same connection and so in order.
    if (GetParam() == Interface::Vst2)
        xcb_delete_property(connection, one.window.id, XCB_ATOM_WM_NORMAL_HINTS);
    const auto getHostSize = [&] {
        const auto box =
            connection.Await(xcb_get_geometry_reply, xcb_get_geometry(connection, one.window.id));
        return RPoint{box->width, box->height};
    };
    ASSERT_EQ(getHostSize(), before);
    // The press is 2 pixels inside the corner and the move is 42 by 12, so the pointer ends 40 by
    // 10 beyond the old corner, which is the wanted size.
    one.Mouse(*one.editor, before - RPoint{2, 2}, "mousedown 1 mousemove_relative 42 12 mouseup 1");
    EXPECT_TRUE(one.Until([&] { return getHostSize() == wanted; }));
    EXPECT_EQ(one.plugin->GetEditorSize()->width, wanted.x);
}

TEST_P(Hosting, TakesTheKeysThatTheHostPassesOn) {
    constexpr int kBackspace = 1, kClear = 3, kEnter = 4;
    one.Run([&] { one.Slider().AskValue(); });
    // Types 427, of which Backspace takes the 7 away; Enter then confirms 42, which reaches the
    // host as 0.42. Clear is refused in between, so the host may use that key itself, and it
    // leaves the text alone.
    for (const char16_t character : {u'4', u'2', u'7'}) EXPECT_TRUE(one.plugin->SendKey(character, 0));
    EXPECT_FALSE(one.plugin->SendKey(0, kClear));
    one.plugin->SendKey(0, kBackspace);
    one.plugin->SendKey(0, kEnter);
    ASSERT_TRUE(one.Until([&] { return one.told == "<v>"; })) << one.told;
    EXPECT_NEAR(one.toldValue, 0.42, 1e-6);
}

TEST_P(Hosting, OutlivesItsDisplay) {
    // An optional, so that this second server can be ended in the middle of the test while other
    // lives on.
    std::optional<XServer> server(std::in_place);
    Instance other(GetParam());
    int answer = 0;
    other.Ask(answer);
    server->Kill();
    setenv("DISPLAY", "", 1);  // another test may already have a display of that number
    // Losing the display has to end the waiting dialog like a cancellation, or its caller would
    // wait for ever.
    EXPECT_TRUE(other.Until([&] { return answer == kModalCancel; }));
    other.plugin->CloseEditor();
    EXPECT_FALSE(other.plugin->GetEditorSize());
    EXPECT_FALSE(other.plugin->OpenEditor(other.window.id));

    server.reset();  // back to the first one
    EXPECT_TRUE(other.plugin->OpenEditor(one.window.id));
}

// As OBS Studio does.
TEST(Vst2Hosting, AnEditorThatIsNeverIdledLivesOnGLibsMainLoop) {
    const TempHome home;
    const XServer server;
    platform::Library glib;
    ASSERT_TRUE(glib.Load("libglib-2.0.so.0"));
    // Looked up at run time, so the test needs no GLib headers. A null context means the default
    // one, and false means that the call does not block.
    const auto iterate = reinterpret_cast<int (*)(void*, int)>(glib.Find("g_main_context_iteration"));
    Instance one(Interface::Vst2);
    // From here on Until() turns GLib's loop and no longer calls IdleEditor, so the editor lives
    // on what it has attached to that loop.
    one.idle = [&] { iterate(nullptr, false); };
    const auto linger = [&] {
        one.Until([end = std::chrono::steady_clock::now() + 100ms] {
            return std::chrono::steady_clock::now() > end;
        });
    };
    const auto clickIsHandled = [&] {
        one.told.clear();
        one.Mouse(one.Slider(), {30, 5}, "mousedown 1 mousemove_relative 17 0 mouseup 1");
        return one.Until([&] { return one.told == "<v>"; });
    };
    EXPECT_TRUE(clickIsHandled());
    int answer = 0;
    one.Ask(answer);
    one.plugin->CloseEditor();
    EXPECT_EQ(answer, kModalCancel);
    // Turns the loop with no editor open, where anything left attached from the closed one would
    // run.
    linger();
    ASSERT_TRUE(one.plugin->OpenEditor(one.window.id));
    EXPECT_TRUE(clickIsHandled());

    // Posted work must lie untouched while GLib's loop turns for 100 ms, and then run on the
    // host's own idle call. One such call is enough to move the editor from the loop to the host.
    const auto isLeftToTheHost = [&] {
        bool ticked = false;
        one.Run([&] { one.editor->GetWindowSystem().Post([&] { ticked = true; }); });
        linger();
        const bool early = ticked;
        one.plugin->IdleEditor();
        return !early && ticked;
    };
    one.plugin->IdleEditor();
    EXPECT_TRUE(isLeftToTheHost());
    // Opening from another thread must not put the editor back on GLib's loop.
    std::thread([&] { one.plugin->OpenEditor(one.window.id); }).join();
    EXPECT_TRUE(isLeftToTheHost());

    // Some hosts close the effect alone, and perhaps within a call from its editor.
    one.plugin->OpenEditor(one.window.id);
    one.plugin->onAutomation = [plugin = &one.plugin](int, double) { plugin->reset(); };
    one.Run([&] { one.Slider().SetNormalizedValue(0.5); });
    EXPECT_TRUE(one.Until([&] { return !one.plugin; }));
    // The plug-in is gone by now, so a source left in the loop would call into a destroyed object.
    linger();
}

// There are hosts that make a window of it whatever the answer is, and end with it when it is empty.
TEST(Vst2Hosting, NoEmptySizeIsToldWithoutADisplay) {
    const TempHome home;
    setenv("DISPLAY", "", 1);  // the other tests bring their own
    vst2::Effect* const effect = RAudioPluginVSTAdapter::Create(
        [](vst2::Effect*, int32_t, int32_t, intptr_t, void*, float) -> intptr_t { return 0; },
        CreateBrivokelPlugin, CreateEditorView);
    const auto ask = [&](vst2::Operation operation, void* pointer) {
        return effect->dispatcher(effect, static_cast<int32_t>(operation), 0, 0, pointer, 0);
    };
    // The effect has to point this at a rectangle even though it answers false.
    vst2::EditorRectangle* box = nullptr;
    EXPECT_FALSE(ask(vst2::Operation::EditGetRectangle, &box));
    EXPECT_LT(box->left, box->right);
    EXPECT_LT(box->top, box->bottom);
    // By the VST 2 convention the effect frees itself on this call, so it must come last.
    ask(vst2::Operation::Close, nullptr);
}

}  // namespace
