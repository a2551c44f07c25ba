#pragma once

class RControl;

/// What controls ask of the help, which stands above them.
class RHelpService {
public:
    /// A button always answers; the key does nothing where there is no help.
    enum class Request { Key, Button };
    virtual void ShowControlHelp(RControl& about, Request request) = 0;
    virtual void GenerateDocumentation(RControl& about) = 0;
    virtual void SavePicture(RControl& about) = 0;

    /// Null until a service is installed; there is no help then.
    static RHelpService* Get();
    static void Install(RHelpService* service);

protected:
    ~RHelpService() = default;
};
