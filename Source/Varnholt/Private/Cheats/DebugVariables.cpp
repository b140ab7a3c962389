#include "HAL/IConsoleManager.h"

// Console variables that are read by Blueprint classes, and by tools that help to find faults

static TAutoConsoleVariable<int32> MarkAllItemsAsRadioActive(
	TEXT("ZRT.Debug.MarkAllItemsAsRadioActive"), 0, TEXT("ZRT: Debug command to stress test radioacivity"), ECVF_Cheat);
