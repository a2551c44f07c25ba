#pragma once

class RAudioPluginHostSync;
class RControl;

/// Fills an empty panel with the switch, note length, note type and phase of a synchronisation, and gives it
/// its caption. Every edit posts the panel's `OnNotify`.
void BuildHostSyncPanel(RAudioPluginHostSync& sync, RControl& panel);
