#pragma once

#include "Engine/DeveloperSettings.h"
#include "Resources/QPResourceTypes.h"
#include "Templates/SubclassOf.h"
#include "QPRadiationSettings.generated.h"

class UDamageType;

/** Strength and effects of radiation. Read when a world begins. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPRadiationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<UDamageType> mRadiationDamageType;
	/** Intensity at which radiation has its full effect. Stronger radiation has no greater effect. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxIntensity = 0.f;
	/** Number of damage events per second at the lowest intensity. Despite its name, this is not an interval. */
	UPROPERTY(EditAnywhere, Config)
	float mMinDamageInterval = 0.f;
	/** Number of damage events per second at full intensity. Despite its name, this is not an interval. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxDamageInterval = 0.f;
	UPROPERTY(EditAnywhere, Config)
	float mDamagePerInterval = 0.f;
	/** Minimum distance to a radiation source, in meters. Closer actors receive the intensity at this distance. */
	UPROPERTY(EditAnywhere, Config)
	float mMinDistanceToSource = 0.f;
	/** Radiation up to this intensity has no effect. */
	UPROPERTY(EditAnywhere, Config)
	float mMinRadiationThreshold = 0.f;
	/** Fraction of the radiation that each meter of air absorbs. */
	UPROPERTY(EditAnywhere, Config)
	float mRadiationFalloffByDistance = 0.f;
	/** Key: purity of a resource node. Value: number of its items that emit as much radiation as the node. */
	UPROPERTY(EditAnywhere, Config)
	TMap<EResourcePurity, int32> mNodeRadiationPurityAmounts;
};
