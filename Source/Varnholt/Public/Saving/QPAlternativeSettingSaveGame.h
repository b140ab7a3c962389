#pragma once

#include "GameFramework/SaveGame.h"
#include "QPAlternativeSettingSaveGame.generated.h"

/** Values of settings by name. */
UCLASS()
class VARNHOLT_API UQPAlternativeSettingSaveGame : public USaveGame
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TMap<FString, int32> mIntValues;
	UPROPERTY()
	TMap<FString, float> mFloatValues;
};
