#pragma once

class RControl;

/// What controls ask of the help, which stands above them.
class RHelpService {
public:
    virtual void ShowControlHelp(RControl& about) = 0;
    virtual void GenerateDocumentation(RControl& about) = 0;
    virtual void SavePicture(RControl& about) = 0;

    /// Null until a service is installed; there is no help then.
    static RHelpService* Get();
    static void Install(RHelpService* service);

protected:
    ~RHelpService() = default;
};
