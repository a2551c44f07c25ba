#pragma once
#include <functional>

#include "core/array.h"
#include "core/path.h"

class RStream;

/// A kind of file that a dialog offers; one without extensions takes every file.
struct RFileTypeFilter {
    RArray<RString> extensions;  ///< without the dot

    bool Accept(const RString& fileName) const;
};

/// Files and folders by path. A failure throws what went wrong together with the system's reason.
struct RFile {
    enum class SystemPath {
        data,      ///< the maker's folder for all users
        userdata,  ///< the maker's folder of this user
        user,
        documents,
        userdocuments,
        programfiles,
        components,
        startmenu,
        userstartmenu,
        startmenuprograms,
        userstartmenuprograms,
        desktop,
        userdesktop,
        system,
        fonts,
        temp,
    };
    /// Creates nothing. Some kinds have no counterpart on this machine and throw.
    static RString GetSystemPath(SystemPath kind);

    // The empty path stands for the whole machine, the list of its drives.
    static bool Exists(const RString& path);
    static bool IsDirectory(const RString& path);
    static bool IsAccessibleDirectory(const RString& path);
    static void GetLogicalDrives(RArray<RString>& drives);

    struct Entry {
        RString name;
        bool isFolder = false;
        bool isLink = false;
    };
    /// The entries of one folder in the system's order; folders pass every filter.
    static RArray<Entry> ReadDirectory(const RString& path, bool folders, bool files,
                                       const RArray<RFileTypeFilter>& filters = {});

    struct Listing {
        bool folders = false, files = true;
        bool recursive = false;  ///< links are listed but not followed
        RString base = "";       ///< gives paths relative to this folder
        RArray<RFileTypeFilter> filters = {};
        std::function<bool(const RString& folder)> enter = {};  ///< false leaves a folder out
    };
    /// The paths of what a folder holds, sorted; each folder before its contents when recursive.
    static RArray<RString> GetFileList(const RString& path, const Listing& wanted);

    static void CreateDirectory(const RString& path);
    /// Creates every folder of the path that is missing.
    static void CreatePath(const RString& path);
    /// Renames or moves; refuses a name that is taken.
    static void Rename(const RString& from, const RString& to);
    static void Delete(const RString& path);
    static void RemoveDirectory(const RString& path);
    /// Names everything below the path, each folder after its contents, and then the path itself unless that
    /// is a folder to skip. A link counts as a file and is not followed.
    using Visitor = std::function<void(const RString& path, bool isFolder)>;
    static void FindFiles(const RString& path, const Visitor& visit, bool skipRoot = false);
    /// Deletes a folder with everything in it; of links only the link itself.
    static void DeleteTree(const RString& path);
    /// A file that is missing writes nothing. Needs the streams, which have its body.
    static void CopyToStream(const RString& path, RStream& target);

    /// Starts a program, or opens a document with the program that is registered for it. Gives the exit code
    /// when it waits for a program's end.
    static int Execute(const RString& file, const RArray<RString>& arguments = {}, const RString& folder = "",
                       bool wait = false);
    /// Has a file shown by the program that is registered for it; never starts the file itself.
    static void OpenDocument(const RString& path);
    /// Whether the user's browser took the address. One without a scheme counts as a web address.
    static bool ExecuteWWW(const RString& address);
    /// Whether the user's mail program began a message.
    static bool ExecuteMail(const RString& address, const RString& subject = "");
};
