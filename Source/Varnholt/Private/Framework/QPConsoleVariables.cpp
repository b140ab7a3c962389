#include "HAL/IConsoleManager.h"
#include "Settings/QPGameUserSettings.h"

// Console variables that options and tools read by name. All others are defined next to the code that reads them

namespace
{
	const TAutoConsoleVariable<FString> QueryMagicHeader(
		TEXT("net.DS.QueryMagicHeader"), FString(), TEXT("Prefix for the dedicated server"));
	const TAutoConsoleVariable<int32> RepDetailCleanupFrequency(TEXT("net.QPRepDetailCleanupFrequency"), 500,
		TEXT("ZRT: Time in MS between attempted replicaiton detail removal."), ECVF_RenderThreadSafe | ECVF_Scalability);
	const TAutoConsoleVariable<int32> EnableSSR(TEXT("ZRT.EnableSSR"), 2,
		TEXT("ZRT: Control SSR on render pass level and shader level.\n"
			 "0 : Material SSR and render pass SSR disabled\n"
			 "1 : Material SSR disabled and render pass SSR enabled\n"
			 "2 : Material SSR enabled and Render pass SSR enabled"),
		ECVF_Scalability);
	const TAutoConsoleVariable<float> AssetDataOffset(
		TEXT("BDH.Offset"), 0.01f, TEXT("Maximum number of task running in parallel to fetch AssetData information."));

	/** Updates the game's options when one of their console variables was changed outside the options menu. */
	const FAutoConsoleVariableSink OptionsSink(FConsoleCommandDelegate::CreateStatic(&UQPGameUserSettings::CVarSinkHandler));
}
