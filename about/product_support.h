// Where the product's about boxes and help commands lead.
#pragma once

namespace about {

constexpr int supportTopic = 5137;
constexpr int noticeTopic = 9473;

/// Shows a topic of the help in this version's installed help folder, else in the application's folder. False,
/// and nothing shows, when there is none.
bool ShowHelpTopic(int topic);
/// The same for the help that the installation put below the program's folder; without one, as `ShowHelpTopic`.
bool ShowDialogHelp(int topic);

/// Starts the machine's system information tool, or tells the user why not.
void showSystemInformation();

}  // namespace about
