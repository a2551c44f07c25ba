#pragma once
#include "gui/controls/window.h"
#include "gui/dialogs/files/file_selector.h"

class REdit;

/// A kind of file, with the words that the user knows it by.
struct RFileFilter : RFileTypeFilter {
    /// `extensionList` is joined by ";".
    RFileFilter(const RString& description, const RString& extensionList);

    RString description;
};

/// Asks for a file to open or to save. Confirmed, it remembers folder, file and filter under its name.
/// Most callers are served by ready_dialogs.h.
class RFileDialog : public RWindow {
public:
    enum class Mode { Open, Save };

    /// The user stays below `rootPath`, unless that is empty.
    RFileDialog(const RString& name, Mode mode, const RString& title, RArray<RFileFilter> filters = {},
                const RString& rootPath = {}, uint16_t options = RFileSelectorUsual);

    /// `path` leads there from the root. What is `fixed` holds over what was remembered. A folder that cannot
    /// be read is reported in a box, so this may wait.
    void SetPath(const RString& path, bool fixed = false);
    void SetFileName(const RString& fileName, bool fixed = false);

    /// Waits for the path. There is none either when `asker` was deleted meanwhile.
    std::optional<RString> Ask(RControl& asker);
    /// A name to save under gets the filter's extension, if that has just one. Empty without a name.
    RString GetFileName() const;
    RString GetSelectedPath() const;

    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

private:
    RLayout& AddRowAtFoot();
    void AddPathRow(bool shown);
    void AddButtons();
    void AddFilterButton();
    void AddNameRow();

    bool CanEnter(const RString& path) const;
    std::optional<RString> GetAddedExtension() const;
    RString WithoutAddedExtension(const RString& fileName) const;
    void OfferName(const RString& fileName);
    RString FormatFilterName(int index) const;
    void ApplyFilter(int index);
    void Confirm();

    void ShowFilterMenu(const ROnClickParams&);
    void OnPathEntered(const ROnNotifyParams&);
    void OnDirectoryChanged(const ROnNotifyParams&);
    void OnFileSelected(const ROnNotifyParams&);
    void OnFileActivated(const ROnNotifyParams&);
    void OnOk(const ROnClickParams&);

    const RArray<RFileFilter> filters;
    const bool reachesWholeMachine;
    int filterIndex = 0;
    RString offeredName;  // the last one that was set or picked, with its extension

    REdit* pathEdit = nullptr;
    RFileSelector* selector = nullptr;
    RControl* customArea = nullptr;
    RButton* filterButton = nullptr;  // only with filters
    REdit* nameEdit = nullptr;        // only to save
};
