#pragma once
#include <cstdint>

/// Size of an editor window in pixels.
struct REditorSize {
    int width = 0, height = 0;
};

/// The only way back from a plug-in object to the host interface that wraps it.
class RAudioPluginAdapter {
public:
    /// A parameter moved in the plug-in; the host records it. The value is 0 to 1.
    virtual void SendAutomation(int index, double value) = 0;
    /// The same for a parameter that every block writes anew, so that an older value which the host sends
    /// back does no harm.
    virtual void SendOutput(int index, double value) { SendAutomation(index, value); }
    /// What the user moves in the editor, on the thread that the host runs it on: any number of values
    /// between a beginning and an end.
    virtual void BeginEdit(int /*index*/) {}
    virtual void EndEdit(int /*index*/) {}
    /// Not every host knows a bypass.
    virtual void SendBypassAutomation(bool /*bypass*/) {}
    /// Sends a short message of 4 bytes at a sample offset within the current block.
    virtual void GenerateMIDIEvent(int delta, const uint8_t* message) = 0;
    virtual void ReportLatency() = 0;
    /// Whether the host gave the editor window the size.
    virtual bool ChangeEditorSize(REditorSize /*size*/) { return false; }

protected:
    ~RAudioPluginAdapter() = default;
};
