#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPVersionFunctionLibrary.generated.h"

/** Release branch of a build. */
UENUM(BlueprintType)
enum class EGameVersion : uint8
{
	GV_Main = 0,
	GV_Experimental = 1,
	GV_ClosedBeta = 2,
	GV_Other = 3
};

UCLASS()
class VARNHOLT_API UQPVersionFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static EGameVersion GetGameVersion();
	/** For example "CL#1234". */
	UFUNCTION(BlueprintPure)
	static FString GetVersionString();
	UFUNCTION(BlueprintPure)
	static bool IsPublicBuild() { return true; }
	UFUNCTION(BlueprintPure)
	static bool IsClosedBetaBuild() { return false; }
	UFUNCTION(BlueprintPure)
	static bool IsWatermarkVisible() { return false; }
};
