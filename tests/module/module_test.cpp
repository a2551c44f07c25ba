/*
 * Checks how the module finds resources, documentation and services by name, and what a dynamic
 * library reports when it is not loaded or offers no services. The tests of the module share one
 * RModule, which GetInstance makes anew after RLibraryShutdown.
 */
#include "module/module.h"

#include <gtest/gtest.h>

#include <fstream>

#include "module/dynamic_library.h"
#include "temp_folder.h"

TEST(Module, FindsItsResources) {
    RXmlAttachment& presets = RModule::GetInstance().LoadResource("RPresets");
    RXmlItem document;
    document.LoadFromStream(presets.Open());
    EXPECT_EQ(document.GetName(), "presets");
    // Case makes no difference, and the same object comes back, not a second copy.
    EXPECT_EQ(&RModule::GetInstance().LoadResource("rpresets"), &presets);
    try {
        RModule::GetInstance().LoadResource("logo2");
        FAIL();
    } catch (const RException& exception) {
        EXPECT_EQ(exception.GetMessage(), "Cannot find requested resource (logo2).");
    }
}

TEST(Module, KeepsItsFilesInTheMakersFolder) {
    TempFolder data;
    setenv("XDG_DATA_HOME", data.Path().c_str(), 1);
    EXPECT_EQ(GetModuleDataPath().ToUTF8(), data / "Sundrel/Sundrel Brivokel");
    EXPECT_TRUE(std::filesystem::is_directory(data / "Sundrel/Sundrel Brivokel"));
    // Asked for before and after the file is written, so a failed search must not be remembered.
    EXPECT_EQ(RModule::GetInstance().LoadDocumentation("intro"), "");
    std::filesystem::create_directories(data / "Sundrel/Data/Doc");
    std::ofstream(data / "Sundrel/Data/Doc/intro.txt") << "Hello";
    EXPECT_EQ(RModule::GetInstance().LoadDocumentation("intro"), "Hello");

    // A file holds over the built-in text, in whichever of the two encodings it was saved.
    EXPECT_GE(RModule::GetInstance().LoadDocumentation("FAGC").FindNoCase("<name>AGC"), 0);
    // 0xFC alone is not valid UTF-8, so the third text has to be read as one byte for each
    // character. The mark in front of the second must not appear in the result.
    for (const char* bytes : {"Gr\xC3\xBCn", "\xEF\xBB\xBFGr\xC3\xBCn", "Gr\xFCn"}) {
        std::ofstream(data / "Sundrel/Data/Doc/FAGC.txt") << bytes;
        EXPECT_EQ(RModule::GetInstance().LoadDocumentation("FAGC"), u"Gr\u00FCn");
    }
    // The environment outlives this test, the folder does not.
    unsetenv("XDG_DATA_HOME");
}

TEST(Module, AnswersServicesByName) {
    RModule& module = RModule::GetInstance();
    module.AddService("Double", [](RDispatchArguments& arguments) { return 2 * arguments.Int(0); });
    RDispatchArguments seven(7);
    EXPECT_EQ(module.CallService("double", seven), 14);
    EXPECT_EQ(module.CallService("Triple", seven), -1);
    // Ends the module that the reference above belongs to, so the next line asks for the instance
    // again.
    RLibraryShutdown();
    EXPECT_EQ(RModule::GetInstance().CallService("Double", seven), -1);  // a new module
    RLibraryShutdown();
    // By now there is no module, and the call must manage without one.
    RLibraryShutdown();
}

TEST(DynamicLibrary, TellsWhatIsMissing) {
    RDynamicLibrary library;
    RDispatchArguments none;
    const auto message = [&] {
        try {
            library.CallService("x", none);
        } catch (const RException& exception) {
            return exception.GetMessage();
        }
        return RString();
    };
    EXPECT_EQ(message(), "Dynamic link library has not been loaded.");
    EXPECT_THROW(library.Load("/no/such.so"), RException);
    // The maths library loads but has no services, which leads to a different message.
    library.Load("libm.so.6");
    EXPECT_EQ(message(), "The library does not support Sundrel service access.");
}
