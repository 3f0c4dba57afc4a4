// The program's one window with its icon in the system tray and the boss key, which hides and shows it from anywhere.
#pragma once

class QWindow;

namespace reader::MyWindow {

// Gives the window its smallest and its saved size; every later size is saved. Before it is shown.
void setupWindow(QWindow& window);
// The icon with its menu. Desktops without a tray go without.
void setupTray();
// Takes the boss key from the preferences; call it again when they change.
void setupHotKeys();
// The boss key does nothing until `setupHotKeys` is called again.
void pauseHotKeys();

// Restores a minimised window and brings it to the front.
void show();
// Minimises it where there is no tray: who doesn't know the boss key would think that the program has ended.
void hide();

// Ends the program, whatever still runs, after its last tasks. Preferences are saved.
void exit();

}
