// Tells the user of settings that are damaged or can't be saved. They come to light anywhere, in destructors and on
// other threads too, so they are gathered and shown when the tool's work is done; each once a session.
#pragma once

namespace gridman {

void watchSettingsFaults();
/// Shows what has been gathered.
void tellSettingsFaults();
/// The same, and later ones go to standard error again.
void stopWatchingSettingsFaults();

}  // namespace gridman
