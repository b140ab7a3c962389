#pragma once

#include "UObject/Object.h"
#include "CineCameraSettings.generated.h"

/** Default values for new objects of the class UCineCameraComponent. */
UCLASS(Config = Engine)
class ENGINE_API UCineCameraSettings : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY(Config)
	float DefaultLensFStop = 2.8f;
};
