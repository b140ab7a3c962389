#include "Framework/QPGameModeStatics.h"

FName UQPGameModeStatics::GetStartingAreaNameFromOptions(const TMap<FString, FString>& options)
{
	return FName(*options.FindRef(TEXT("startloc")));
}

bool UQPGameModeStatics::HasAdvancedGameSettings(const TMap<FString, FString>& options)
{
	return options.Contains(TEXT("enableAdvancedGameSettings")) || options.Contains(TEXT("advancedGameSettings"));
}

bool UQPGameModeStatics::HasSkipOnboardingOption(const TMap<FString, FString>& options)
{
	return options.Contains(TEXT("skiponboarding"));
}
