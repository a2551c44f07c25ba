#pragma once
#include "gui/controls/button.h"

class RMenu;
class RParameterToEditContainer;

/// What sets the buttons of modulators and multiparameters apart.
struct RLearnButtonOwner {
    /// Plain text. It is asked for again after every edit and every replacement of settings.
    std::function<RString()> getCaption;
    std::function<void()> openEditor, closeEditor;
    const char *help, *pencilHelp;
    bool documented;
    /// Further items of the learn menu, with identifiers from `RLearnButton::kFirstOwnItem` on.
    std::function<void(RMenu& menu)> addMenuItems = {};
    std::function<void(int64_t id)> onMenuItem = {};
};

/// Stands for something that has targets. A click opens its editor; the pencil at its right and a right click
/// offer learning. While it learns it reads "REC", and each of these ends that instead.
///
/// Further controls go into further layouts of the button.
class RLearnButton final : public RButton {
public:
    enum Item : int64_t { Learn, ClearAndLearn, kFirstOwnItem };

    RLearnButton(RControl* parent, const RString& name, RParameterToEditContainer& targets,
                 RLearnButtonOwner user);
    ~RLearnButton() override;

    void UpdateCaption();

    /// The user's words are clipped: they must not decide how large the editor is.
    RPoint GetContentSize() const override { return {0, RButton::GetContentSize().y}; }

private:
    bool StopLearning();
    void OnOpen(const ROnClickParams&);
    void ShowLearnMenu(const ROnClickParams&);
    void OnLearnMenuItem(const ROnItemParams<int64_t>& choice);

    RParameterToEditContainer& targets;
    std::vector<double> rangesBefore;  // as the host knows them while learning changes them
    const RLearnButtonOwner user;
    std::unique_ptr<RMenu> menu;
};
