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

/** Data that only few building classes need. Shared by all buildings of a class to save memory. */
UCLASS(Const, EditInlineNew)
class VARNHOLT_API UQPBuildableSparseDataObject : public UObject
{
	GENERATED_BODY()
public:
	/** Build effect for the class. Null for the default effect. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildEffectActor> mSparseBuildEffectActorTemplate;

	// Effects of boosted production

	/** Particles at the numbered sockets of the mesh. The index in this array is the number of the socket. */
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

	/** Tag of the event that is sent when a building of this class was built */
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mBuildableTag;

	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mFogPlaneLocations;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> FogPlaneMesh;
};
