#pragma once

#include "Math/Vector.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPNoise.generated.h"

class AActor;

/** A type of noise that creatures can distinguish. The game content has a subclass for each type. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPNoise : public UObject
{
	GENERATED_BODY()
public:
	/** Server: reports a noise to the creatures, which react to the instigator. */
	static void MakeNoiseOfType(TSubclassOf<UQPNoise> noise, AActor* instigator, const FVector& location);
};
