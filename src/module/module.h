#pragma once
#include <functional>

#include "core/dispatch_arguments.h"
#include "core/product.h"
#include "xml/xml_document.h"

class RDynamicLibrary;

/// The one object that stands for this library as long as anybody uses it: where it lies, what is built into
/// it, where its files go and which services it offers to programs that were built on the same framework.
class RModule : public RObject {
public:
    /// Makes the module at the first call and after every shut-down; throws when that fails.
    static RModule& GetInstance();
    ~RModule() override;

    /// For what higher layers keep for the whole process: `release` runs when this module ends, the last one
    /// first.
    void AtShutdown(void (*release)());

    /// -1 when there is no such service. Programs call it from outside this library.
    virtual int64_t CallService(const char* name, RDispatchArguments& arguments);
    using Service = std::function<int64_t(RDispatchArguments& arguments)>;
    void AddService(const char* name, Service service);

    /// What a higher layer does when a module is made, and when this library has loaded another.
    struct Extension {
        void (*initialize)(RModule& module);
        void (*libraryLoaded)(const RDynamicLibrary& library);
    };
    static void SetExtension(const Extension* extension);
    static void DLLLoaded(const RDynamicLibrary& library);

    const RString& GetPath() const { return path; }
    const RString& GetName() const { return name; }

    /// A built-in resource; throws when there is none of this name.
    RXmlAttachment& LoadResource(const RString& id);

    /// The folder of this name among the maker's folders of the user; made when it is missing.
    static RString GetDataPath(const RString& name);
    static RString GetGlobalDataPath() { return GetDataPath("Data"); }
    /// Where the user may keep documentation texts. The folder need not exist.
    static RString GetDocumentationPath();
    /// The user's text of this name, or else the built-in one; empty without either.
    RString LoadDocumentation(const RString& name) const;

private:
    RModule();

    RString path;
    RString name = RString(kProduct.maker) + " " + kProduct.name;
    RXmlDocument resources;
    std::vector<std::pair<RString, Service>> services;
    std::vector<void (*)()> releases;
};

/// The folder of this product's own files.
RString GetModuleDataPath();

/// Ends the module, if there is one: when its last user has gone and when the library is unloaded.
void RLibraryShutdown();
