#include "HAL/IConsoleManager.h"

// Console variables that widget Blueprints read by name. Players can tune the gamepad with them.

static TAutoConsoleVariable<bool> DebugMenuActive(TEXT("DebugMenuActive"), false, TEXT("Enables the debug menu\n"));
static TAutoConsoleVariable<float> OverclockingDeadZone(TEXT("Overclocking.DeadZone"), 0.3f,
	TEXT("The threshold above which the right stick movement triggers the overclocking in production widgets."));
static TAutoConsoleVariable<float> RadialMenuClearSelectionDuration(TEXT("RadialMenu.ClearSelectionDuration"), 0.5f,
	TEXT("The time in seconds between a release of the stick and the deselection of the current item"));
static TAutoConsoleVariable<float> RadialMenuDeadZone(TEXT("RadialMenu.DeadZone"), 0.6f,
	TEXT("The threshold above which the right stick movement triggers the Radial Menu selection"));
