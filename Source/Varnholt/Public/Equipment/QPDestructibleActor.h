#pragma once

#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Vehicles/QPVehicleDestroyableInterface.h"
#include "QPDestructibleActor.generated.h"

class UStaticMeshComponent;
struct FChaosPhysicsCollisionInfo;

UENUM(BlueprintType)
enum class EDestructibleActorState : uint8
{
	DSS_Intact,
	/** The actor has broken, and its pieces are still moving. */
	DSS_Fracturing,
	DSS_Destroyed
};

/** An actor that the server can break permanently, by damage or collisions. */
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

	/** Server: breaks the actor. The pieces fly away from forceLocation. Does nothing if it is already broken. */
	void Fracture(const FVector& forceLocation, float radialForce);

	UFUNCTION(BlueprintPure)
	EDestructibleActorState GetDestructibleActorState() const { return mDestructibleActorState; }
	/** Location of the hit that has broken the actor. */
	UFUNCTION(BlueprintPure)
	FVector GetForceLocation() const { return mDestroyedByForceLocation; }
	virtual UStaticMeshComponent* GetStaticMeshComponent() const { return mStaticMeshProxy; }

protected:
	// Events, called on the server and all clients

	virtual void OnDestructibleFractured();
	/** Called when the pieces have come to rest. Called immediately if the actor is created broken. */
	virtual void OnDesctructibleDestroyed() {}

	/** Mesh that is visible while the actor is intact. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mStaticMeshProxy;
	/** True if collisions can break the actor. */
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
	UPROPERTY(EditDefaultsOnly)
	float mDestructionImpulseScale = 1.f;
	/** Minimum impulse of a collision that breaks the actor. For vehicles, the minimum speed in cm/s. */
	UPROPERTY(EditDefaultsOnly)
	float mForceThreshold = 500.f;
	/** Space that buildings have to keep free. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;
};
