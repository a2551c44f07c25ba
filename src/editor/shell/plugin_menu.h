#pragma once

class REditor;

/// The caption button "Settings", with the menu of the commands that concern the whole plug-in.
void AddPluginMenuButton(REditor& editor);
