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
	/** True if the volume affects all locations, not only those inside. */
	bool bIsUnbound = false;
};

UINTERFACE()
class ENGINE_API UInterface_PostProcessVolume : public UInterface
{
	GENERATED_BODY()
};

/** A volume that changes the image of cameras inside it. Worlds list these volumes by priority. */
class ENGINE_API IInterface_PostProcessVolume
{
	GENERATED_BODY()

public:
	/** The distance is 0 inside. */
	virtual bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) = 0;
	virtual FPostProcessVolumeProperties GetProperties() const = 0;
};
