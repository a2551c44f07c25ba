#pragma once

class REditor;

// The ways to the maker. Each waits, and tells the user when it has no address or no program to open it with.

void OpenProductPage(REditor& editor);
void OpenTutorialsPage(REditor& editor);
void SendMail(REditor& editor);
/// Offers the download page of another version. Without a connection it ends in silence.
void RunUpdateCheck(REditor& editor);
