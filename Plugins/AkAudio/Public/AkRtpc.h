#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "AkRtpc.generated.h"

/** A parameter of sounds. Its own name counts where no other is given. */
UCLASS()
class AKAUDIO_API UAkRtpc : public UObject
{
	GENERATED_BODY()
};

/** A state of a switch, such as what a foot treads on. */
UCLASS()
class AKAUDIO_API UAkSwitchValue : public UObject
{
	GENERATED_BODY()
};

/** A name that was given goes before that of the asset. */
AKAUDIO_API FName GetParameterName(const UAkRtpc* parameter, const FString& name);
