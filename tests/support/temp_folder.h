#pragma once
#include <stdlib.h>

#include <filesystem>
#include <string>

/// An empty folder that goes, with everything in it, at the end of the test.
class TempFolder {
public:
    TempFolder() { path = mkdtemp(path.data()); }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    std::string operator/(const std::string& name) const { return path + "/" + name; }
    const std::string& Path() const { return path; }

private:
    std::string path = (std::filesystem::temp_directory_path() / "test-XXXXXX").string();
};
