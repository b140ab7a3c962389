#include "HAL/IConsoleManager.h"

// For content and tools that help to look for faults.

static TAutoConsoleVariable<int32> MarkAllItemsAsRadioActive(
	TEXT("ZRT.Debug.MarkAllItemsAsRadioActive"), 0, TEXT("ZRT: Debug command to stress test radioacivity"), ECVF_Cheat);
