#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPGameModeStatics.generated.h"

/** Reads the options of a travel URL for a new game. For menus that create these options. */
UCLASS()
class VARNHOLT_API UQPGameModeStatics : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Returns the area in which players start. None if the game chooses the area. */
	UFUNCTION(BlueprintPure)
	static FName GetStartingAreaNameFromOptions(const TMap<FString, FString>& options);
	UFUNCTION(BlueprintPure)
	static bool HasAdvancedGameSettings(const TMap<FString, FString>& options);
	UFUNCTION(BlueprintPure)
	static bool HasSkipOnboardingOption(const TMap<FString, FString>& options);
};
