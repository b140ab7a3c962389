#pragma once

#include "GameFramework/Volume.h"
#include "PhysicsVolume.generated.h"

/**
 * A volume that changes how objects move in it, such as water. If several volumes overlap, the volume with the highest priority is used.
 */
UCLASS(Config = Game)
class ENGINE_API APhysicsVolume : public AVolume
{
	GENERATED_BODY()

public:
	virtual float GetGravityZ() const;
	/** Returns true if the component's location is in this volume. With `bPhysicsOnContact`, touching the volume is enough. */
	virtual bool IsOverlapInVolume(const USceneComponent& component) const;
	virtual void ActorEnteredVolume(AActor* other) {}
	virtual void ActorLeavingVolume(AActor* other) {}
	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;

	UPROPERTY()
	float TerminalVelocity = 4000.f;
	UPROPERTY()
	int32 Priority = 0;
	UPROPERTY()
	float FluidFriction = 0.3f;
	UPROPERTY()
	uint8 bWaterVolume : 1 = false;
	UPROPERTY()
	uint8 bPhysicsOnContact : 1 = false;
};
