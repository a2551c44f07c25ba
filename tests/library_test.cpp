#include <dlfcn.h>
#include <gtest/gtest.h>

#include "core/event.h"
#include "module/dynamic_library.h"
#include "module/module.h"

// Whatever stays behind at the end, the address sanitizer reports.
TEST(Library, LoadsAndUnloadsTwice) {
    for (int round = 0; round < 2; round++) {
        RDynamicLibrary library;
        library.Load(TEST_LIBRARY);
        RDispatchArguments none;
        EXPECT_EQ(library.CallService("RRegisterAllPlugins", none), 0);
        library.Unload();
        EXPECT_EQ(dlopen(TEST_LIBRARY, RTLD_NOLOAD | RTLD_NOW), nullptr) << "still in memory";
    }
}

TEST(Library, ExportsOnlyItsEntryPoints) {
    RDynamicLibrary library;
    library.Load(TEST_LIBRARY);
    EXPECT_NE(library.Find("RLibraryDLLInitialize"), nullptr);
    EXPECT_EQ(library.Find("DspLibInit"), nullptr);
}
