#pragma once

#include "Buildables/QPClearanceInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Saving/QPSaveInterface.h"
#include "Vehicles/QPVehicleDestroyableInterface.h"
#include "QPDestructibleActor.generated.h"

class UStaticMeshComponent;
struct FChaosPhysicsCollisionInfo;

UENUM(BlueprintType)
enum class EDestructibleActorState : uint8
{
	DSS_Intact,
	/** Its pieces fly. */
	DSS_Fracturing,
	DSS_Destroyed
};

/**
 * Something in the world that breaks for good: by damage that breaks such things, and, if it may, by what runs into it.
 *
 * The server breaks it. Every machine shows the state, and so does whoever joins or loads later.
 */
UCLASS()
class VARNHOLT_API AQPDestructibleActor : public AQPStaticReplicatedActor,
										  public IQPSaveInterface,
										  public IQPClearanceInterface,
										  public IQPVehicleDestroyableInterface
{
	GENERATED_BODY()
public:
	AQPDestructibleActor();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	float GetForceThreshold_Implementation() override;

	/** Server. The pieces fly away from there. Does nothing to what is broken. */
	void Fracture(const FVector& forceLocation, float radialForce);

	UFUNCTION(BlueprintPure)
	EDestructibleActorState GetDestructibleActorState() const { return mDestructibleActorState; }
	/** Where what broke it struck. */
	UFUNCTION(BlueprintPure)
	FVector GetForceLocation() const { return mDestroyedByForceLocation; }
	virtual UStaticMeshComponent* GetStaticMeshComponent() const { return mStaticMeshProxy; }

protected:
	// On every machine.

	/** It breaks now. */
	virtual void OnDestructibleFractured();
	/** It was broken before this machine saw it, or has come to rest. */
	virtual void OnDesctructibleDestroyed() {}

	/** What it looks like while it is whole. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mStaticMeshProxy;
	/** What runs into it breaks it. */
	UPROPERTY(EditDefaultsOnly)
	bool mBindChaosPhysicsCollisionEvent = false;

private:
	void ApplyState();
	void ComeToRest();
	UFUNCTION()
	void OnRep_DestructibleActorState() { ApplyState(); }
	UFUNCTION()
	void OnPhysicsCollision(const FChaosPhysicsCollisionInfo& collisionInfo);

	UPROPERTY(ReplicatedUsing = OnRep_DestructibleActorState, SaveGame)
	EDestructibleActorState mDestructibleActorState = EDestructibleActorState::DSS_Intact;
	UPROPERTY(Replicated)
	FVector mDestroyedByForceLocation = FVector::ZeroVector;
	UPROPERTY(Replicated)
	float mDestroyedByRadialForce = 0.f;
	/** How far its pieces fly. */
	UPROPERTY(EditDefaultsOnly)
	float mDestructionImpulseScale = 1.f;
	/** How fast whatever breaks it must be. */
	UPROPERTY(EditDefaultsOnly)
	float mForceThreshold = 500.f;
	/** Where nobody builds. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;
};
