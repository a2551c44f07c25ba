#include "module/module.h"

#include <ranges>

#include <atomic>

#include "core/file.h"
#include "core/lock.h"
#include "core/permanent.h"
#include "core/translation_table.h"
#include "module/resources.h"
#include "platform/library.h"
#include "streams/file_stream.h"

namespace {
constinit RLock creationLock;
constinit RPermanent<std::unique_ptr<RModule>> owner;
constinit std::unique_ptr<RModule>& instance = owner.object;
constinit std::atomic<const RModule::Extension*> extension = nullptr;

/// `narrow` has one character for each byte; a text in an older encoding stays so.
RString DecodeIfUTF8(const RString& narrow) {
    const std::u16string characters = narrow.ToWide();
    std::string bytes(characters.begin(), characters.end());
    if (bytes.starts_with("\xEF\xBB\xBF")) bytes.erase(0, 3);
    const RString decoded = RString::FromUTF8(bytes);
    return decoded.ToUTF8() == bytes ? decoded : narrow;
}
}  // namespace

RModule& RModule::GetInstance() {
    RLocker lock(creationLock);
    if (!instance) instance.reset(new RModule);
    return *instance;
}

void RLibraryShutdown() {
    std::unique_ptr<RModule> ending;  // ends after the lock is free again
    RLocker lock(creationLock);
    std::swap(ending, instance);
}

RModule::RModule() : path(RPath::MakeAbsolute(RString::FromFileName(platform::GetOwnPath()))) {
    RMemoryStream block(kResources, kResourcesSize);
    resources.LoadFromMemoryStream(block);
    AddService("RRegisterAllPlugins", [](RDispatchArguments&) { return 0; });
    if (const Extension* added = extension) added->initialize(*this);
}

void RModule::SetExtension(const Extension* added) {
    extension = added;
}

void RModule::DLLLoaded(const RDynamicLibrary& library) {
    if (const Extension* added = extension) added->libraryLoaded(library);
}

RModule::~RModule() {
    for (void (*release)() : std::views::reverse(releases)) Guarded("RModule::~RModule", release);
    RTranslationTable::Install(nullptr);
}

void RModule::AtShutdown(void (*release)()) {
    RLocker lock(creationLock);
    releases.push_back(release);
}

RXmlAttachment& RModule::LoadResource(const RString& id) {
    return resources.GetAttachment(id);
}

RString RModule::GetDataPath(const RString& name) {
    const RString folder = RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::userdata), name);
    RFile::CreatePath(folder);
    return folder;
}

RString GetModuleDataPath() {
    return RModule::GetDataPath(RModule::GetInstance().GetName());
}

RString RModule::GetDocumentationPath() {
    return RPath::Combine(RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::userdata), "Data"), "Doc");
}

RString RModule::LoadDocumentation(const RString& name) const {
    return Guarded("RModule::LoadDocumentation", RString(), [&] {
        RMemoryStream bytes;
        if (const RString file = RPath::Combine(GetDocumentationPath(), name + ".txt"); RFile::Exists(file))
            RFile::CopyToStream(file, bytes);
        else if (const RXmlAttachment* builtIn = resources.FindAttachment(name))
            builtIn->CopyTo(bytes);
        return DecodeIfUTF8(bytes.ReadAllText(true));
    });
}

void RModule::AddService(const char* name, Service service) {
    services.emplace_back(name, std::move(service));
}

int64_t RModule::CallService(const char* name, RDispatchArguments& arguments) {
    for (const auto& [offered, service] : services)
        if (offered.EqualsNoCase(RString::FromNarrow(name))) return service(arguments);
    return -1;
}
