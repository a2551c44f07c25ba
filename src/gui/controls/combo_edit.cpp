#include "gui/controls/combo_edit.h"

#include "gui/controls/button.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/xml_loader.h"
#include "gui/lists/menu.h"
#include "gui/window/system_event.h"
#include "xml/xml_item.h"

RComboEdit::RComboEdit(RControl* parent, const RString& name, const RString& text)
    : REdit(parent, name, text, true) {
    auto& button = AddLayout<RLayoutRight>().Add<RButton>("Menu", RStdIcon::Down);
    button.OnClick.Connect(this, &RComboEdit::OnMenuButtonClick);
    button.flags.useParentHelp = true;
}

RComboEdit::~RComboEdit() = default;

void RComboEdit::SetItems(const RArray<RString>& texts) {
    menu.reset();  // its places are those of the old ones
    proposals = texts;
}

void RComboEdit::ShowMenu() {
    menu = std::make_unique<RMenu>(this);
    for (int i = 0; i < proposals.Count(); i++) menu->AddItem(RContentDataPtr(proposals[i]), i);
    menu->OnChoice.Connect(this, &RComboEdit::OnMenuItem);
    menu->ShowModeless(this);
}

void RComboEdit::OnMenuItem(const ROnItemParams<int64_t>& choice) {
    const RString& proposal = proposals[static_cast<int>(choice.item)];
    if (proposal == GetText()) return;
    SetText(proposal);
    PostNotify();
}

bool RComboEdit::OnSystemEvent(const RSystemEvent& event) {
    const bool isKey = event.kind == RSystemEvent::KeyDown || event.kind == RSystemEvent::KeyUp;
    if (!isKey || (event.code != RKey::Up && event.code != RKey::Down)) return REdit::OnSystemEvent(event);
    if (event.kind == RSystemEvent::KeyDown) ShowMenu();
    return true;
}

void RComboEdit::Describe(RXmlItem& info) const {
    REdit::Describe(info);
    DescribeType(info, "Combo-edit",
                 "Combo-edit control is editable like normal editor, however you can use button located on "
                 "the right side to show a menu containing predefined values ",
                 {"<control>Up, Down or Space key</control> or a click on the button shows the menu."});
}

void RComboEdit::Load(const RXmlItem& element) {
    REdit::Load(element);
    RArray<RString> texts;
    for (const RXmlItem* item : RXmlLoader::GetItems(element)) texts.Append(item->GetAttribute("text"));
    SetItems(texts);
}
