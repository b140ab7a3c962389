#pragma once

#include "Math/Vector.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPNoise.generated.h"

class AActor;

/** A kind of noise that creatures tell apart. Content has a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPNoise : public UObject
{
	GENERATED_BODY()
public:
	/** Server. The actor is who gets into trouble for it. */
	static void MakeNoiseOfType(TSubclassOf<UQPNoise> noise, AActor* instigator, const FVector& location);
};
