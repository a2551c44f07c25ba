#pragma once

/// What the toolkit adds to the module: its services for programs that were built on the same framework.
class RWindowsModule {
public:
    /// Holds for every module that is made from now on. It makes no window system.
    static void Install();
};
