#pragma once

#include "Math/MathFwd.h"
#include "UObject/Interface.h"
#include "Interface_PostProcessVolume.generated.h"

struct FPostProcessSettings;

/** What a volume says of itself when views are blended. */
struct FPostProcessVolumeProperties
{
	const FPostProcessSettings* Settings = nullptr;
	float Priority = 0.f;
	float BlendRadius = 0.f;
	float BlendWeight = 0.f;
	bool bIsEnabled = false;
	/** Holds everywhere, not only inside. */
	bool bIsUnbound = false;
};

UINTERFACE()
class ENGINE_API UInterface_PostProcessVolume : public UInterface
{
	GENERATED_BODY()
};

/** A region that changes how the view from inside looks. Worlds list them by priority. */
class ENGINE_API IInterface_PostProcessVolume
{
	GENERATED_BODY()

public:
	/** The distance is 0 inside. */
	virtual bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) = 0;
	virtual FPostProcessVolumeProperties GetProperties() const = 0;
};
