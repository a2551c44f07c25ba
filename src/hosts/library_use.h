#pragma once

/// Keeps the library's module alive. Every instance of either host interface holds one from before its
/// plug-in object is made until after that has gone; the module ends with the last of them.
class RLibraryUse {
public:
    RLibraryUse();
    ~RLibraryUse();
    RLibraryUse(const RLibraryUse&) = delete;
    RLibraryUse& operator=(const RLibraryUse&) = delete;
};
