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
	/** Returns the kind of session that the world belongs to, or null. Already valid when listeners are told that the map is loaded. */
	static USessionDefinition* GetSessionDefinitionForWorld(const UWorld* world);
};
