#include "HAL/IConsoleManager.h"

// Console variables for content, and for tools that help to find faults.

static TAutoConsoleVariable<int32> MarkAllItemsAsRadioActive(
	TEXT("ZRT.Debug.MarkAllItemsAsRadioActive"), 0, TEXT("ZRT: Debug command to stress test radioacivity"), ECVF_Cheat);
