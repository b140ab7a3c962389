#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "AkRtpc.generated.h"

/** A parameter of sounds. Its asset name is used if no other name is given. */
UCLASS()
class AKAUDIO_API UAkRtpc : public UObject
{
	GENERATED_BODY()
};

/** A state of a switch, such as the surface under a foot. */
UCLASS()
class AKAUDIO_API UAkSwitchValue : public UObject
{
	GENERATED_BODY()
};

/** Returns `name`, or the name of the parameter asset if `name` is empty. */
AKAUDIO_API FName GetParameterName(const UAkRtpc* parameter, const FString& name);
