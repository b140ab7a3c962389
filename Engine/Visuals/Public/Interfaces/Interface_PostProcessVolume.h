#pragma once

#include "Math/MathFwd.h"
#include "UObject/Interface.h"
#include "Interface_PostProcessVolume.generated.h"

struct FPostProcessSettings;

struct FPostProcessVolumeProperties
{
	const FPostProcessSettings* Settings = nullptr;
	float Priority = 0.f;
	float BlendRadius = 0.f;
	float BlendWeight = 0.f;
	bool bIsEnabled = false;
	/** True if the settings apply everywhere in the world, and not only inside the volume. */
	bool bIsUnbound = false;
};

UINTERFACE()
class ENGINE_API UInterface_PostProcessVolume : public UInterface
{
	GENERATED_BODY()
};

/** Volume with post-processing settings for all cameras inside it. Each world has a list of these volumes, sorted by priority. */
class ENGINE_API IInterface_PostProcessVolume
{
	GENERATED_BODY()

public:
	/** Returns true if the sphere touches the volume. The distance is 0 inside. */
	virtual bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) = 0;
	virtual FPostProcessVolumeProperties GetProperties() const = 0;
};
