#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "CommonSessionStatics.generated.h"

class USessionDefinition;
class UWorld;

UCLASS()
class NETLACE_API UCommonSessionStatics : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	/** What kind of session the world belongs to; null for none. Known before listeners hear that the map is loaded. */
	static USessionDefinition* GetSessionDefinitionForWorld(const UWorld* world);
};
