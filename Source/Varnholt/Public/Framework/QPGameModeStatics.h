#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPGameModeStatics.generated.h"

/** What the options of a travel URL ask of a new game, for the screens that put them together. */
UCLASS()
class VARNHOLT_API UQPGameModeStatics : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** None: the game chooses. */
	UFUNCTION(BlueprintPure)
	static FName GetStartingAreaNameFromOptions(const TMap<FString, FString>& options);
	UFUNCTION(BlueprintPure)
	static bool HasAdvancedGameSettings(const TMap<FString, FString>& options);
	UFUNCTION(BlueprintPure)
	static bool HasSkipOnboardingOption(const TMap<FString, FString>& options);
};
