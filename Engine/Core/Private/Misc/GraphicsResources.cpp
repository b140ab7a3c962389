#include "HAL/IConsoleManager.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CString.h"

DEFINE_LOG_CATEGORY_STATIC(RHIResources, Log, All);

/**
 * Writes the largest resources to the log. The first argument limits their number. Other programs read the first and third field of each
 * line, so the format must not change.
 */
static void DumpResourceMemory(const TArray<FString>& arguments)
{
	TArray<FGraphicsResource> resources;
	FCoreDelegates::OnGetGraphicsResources.Broadcast(resources);
	resources.StableSort([](const FGraphicsResource& a, const FGraphicsResource& b) { return a.Bytes > b.Bytes; });
	const int32 asked = arguments.Num() > 0 ? FCString::Atoi(*arguments[0]) : 0;
	if (asked > 0 && asked < resources.Num())
	{
		resources.SetNum(asked);
	}
	UE_LOG(RHIResources, Log, TEXT("Name,Type,Size (MB)"));
	for (const FGraphicsResource& resource : resources)
	{
		UE_LOG(RHIResources, Log, TEXT("%s,%s,%.3f"), *resource.Name, *resource.Type, double(resource.Bytes) / (1 << 20));
	}
}

static FAutoConsoleCommand DumpResourceMemoryCommand(TEXT("rhi.DumpResourceMemory"),
	TEXT("Lists the largest resources in graphics memory, for example rhi.DumpResourceMemory 50 -csv"),
	FConsoleCommandWithArgsDelegate::CreateStatic(&DumpResourceMemory));
