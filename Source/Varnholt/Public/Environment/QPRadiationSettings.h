#pragma once

#include "Engine/DeveloperSettings.h"
#include "Resources/QPResourceTypes.h"
#include "Templates/SubclassOf.h"
#include "QPRadiationSettings.generated.h"

class UDamageType;

/** How strong radiation is and what it does. Worlds read it when they begin. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPRadiationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<UDamageType> mRadiationDamageType;
	/** Nothing is worse than this. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxIntensity = 0.f;
	/** Seconds between two wounds of a player, at full and at least exposure. */
	UPROPERTY(EditAnywhere, Config)
	float mMinDamageInterval = 0.f;
	UPROPERTY(EditAnywhere, Config)
	float mMaxDamageInterval = 0.f;
	UPROPERTY(EditAnywhere, Config)
	float mDamagePerInterval = 0.f;
	/** Metres. Nearer is no worse. */
	UPROPERTY(EditAnywhere, Config)
	float mMinDistanceToSource = 0.f;
	/** What is not stronger does nothing. */
	UPROPERTY(EditAnywhere, Config)
	float mMinRadiationThreshold = 0.f;
	/** Part that each metre of air takes. */
	UPROPERTY(EditAnywhere, Config)
	float mRadiationFalloffByDistance = 0.f;
	/** A resource node radiates like so many of its items. */
	UPROPERTY(EditAnywhere, Config)
	TMap<EResourcePurity, int32> mNodeRadiationPurityAmounts;
};
