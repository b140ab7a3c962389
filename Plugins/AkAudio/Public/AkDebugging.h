#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "AkDebugging.generated.h"

/** Lists sound components in the log. */
UCLASS()
class AKAUDIO_API UAkDebugging : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	static void TrackAkComponents(const UObject* worldContext, bool byClass);
	static void TrackAkComponentsWithNoPositionOrOwner(const UObject* worldContext);
};
