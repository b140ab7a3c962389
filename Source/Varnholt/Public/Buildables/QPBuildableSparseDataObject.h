#pragma once

#include "GameplayTagContainer.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPBuildableSparseDataObject.generated.h"

class AQPBuildEffectActor;
class UAkAudioEvent;
class UAkSwitchValue;
class UParticleSystem;
class UStaticMesh;

/** What only few kinds of buildings have. There is one for all buildings of a class, so that each holds no more than a pointer. */
UCLASS(Const, EditInlineNew)
class VARNHOLT_API UQPBuildableSparseDataObject : public UObject
{
	GENERATED_BODY()
public:
	/** Lets new buildings of the class appear; null for the usual one. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildEffectActor> mSparseBuildEffectActorTemplate;

	// How it looks and sounds while its production is boosted.

	/** The mesh's sockets name them by number. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UParticleSystem>> AlienOverClockingParticles;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> AlienOverClockingLayeredLoopingEvent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> AlienOverClockingLayeredLoopingStopEvent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkSwitchValue> AlienOverclockingSweetenerValue;
	UPROPERTY(EditDefaultsOnly)
	float AlienOverClockingZOffset = 0;
	UPROPERTY(EditDefaultsOnly)
	float AlienOverClockingAttenuationScalingFactor = 12;
	UPROPERTY(EditDefaultsOnly)
	float AlienOverClockingVolumeDB_RTPC = 0;
	UPROPERTY(EditDefaultsOnly)
	float AlienOverClockingHighpass_RTPC = 0;
	UPROPERTY(EditDefaultsOnly)
	float AlienOverClockingPitch_RTPC = 0;

	/** Says that one was built. */
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mBuildableTag;

	// Fog that lies in it.

	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mFogPlaneLocations;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> FogPlaneMesh;
};
