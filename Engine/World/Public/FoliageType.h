#pragma once

#include "CoreMinimal.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Interval.h"
#include "UObject/Object.h"
#include "FoliageType.generated.h"

/** A kind of plant or rock that is spread over a landscape. Worker threads read it. Old saves refer to it by its object name. */
UCLASS(Abstract)
class ENGINE_API UFoliageType : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the asset that each instance shows. */
	virtual UObject* GetSource() const { return nullptr; }

	UPROPERTY()
	float Density = 100.f;
	UPROPERTY()
	FInt32Interval CullDistance = FInt32Interval(0, 0);
	UPROPERTY()
	FFloatInterval GroundSlopeAngle = FFloatInterval(0.f, 45.f);
	UPROPERTY()
	FFloatInterval ScaleX = FFloatInterval(1.f, 1.f);
	UPROPERTY()
	FBoxSphereBounds MeshBounds;
	UPROPERTY()
	uint8 CastShadow : 1 = true;
};
