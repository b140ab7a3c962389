#pragma once

#include "GameFramework/Actor.h"
#include "Pawn.generated.h"

class AController;
class APhysicsVolume;
class APlayerState;
class UInputComponent;
class UPawnMovementComponent;

/** A body that a controller can take over. It may be without one for frames, or for good. */
UCLASS(Config = Game, Blueprintable)
class ENGINE_API APawn : public AActor
{
	GENERATED_BODY()

public:
	explicit APawn(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Control. The two hooks run on the server.

	virtual void PossessedBy(AController* newController);
	/** The base clears the owner, so that the former driver's calls are refused. */
	virtual void UnPossessed();
	AController* GetController() const { return Controller; }
	template <typename T>
	T* GetController() const
	{
		return Cast<T>(GetController());
	}
	virtual bool IsPawnControlled() const { return Controller != nullptr; }
	virtual bool IsPlayerControlled() const;
	virtual bool IsLocallyControlled() const;
	virtual void DetachFromControllerPendingDestroy();
	virtual void SpawnDefaultController();
	/** On the owning client, whose controller may know before the pawn's own update arrives. */
	void ReceiveController(AController* controller);
	/** On the owning client: a controller took the pawn over there. */
	virtual void PawnClientRestart();
	/** A controller took the pawn over: whatever moved it before is forgotten. */
	virtual void Restart();

	APlayerState* GetPlayerState() const { return PlayerState; }
	template <typename T>
	T* GetPlayerState() const
	{
		return Cast<T>(GetPlayerState());
	}
	/** Gives a body its player state, with or without a controller. */
	void SetPlayerState(APlayerState* playerState);
	virtual void OnPlayerStateChanged(APlayerState* newPlayerState, APlayerState* oldPlayerState) {}

	UFUNCTION()
	virtual void OnRep_Controller();
	UFUNCTION()
	virtual void OnRep_PlayerState();

	UPROPERTY()
	TSubclassOf<AController> AIControllerClass;
	UPROPERTY()
	EAutoPossessAI AutoPossessAI = EAutoPossessAI::PlacedInWorld;

	// View.

	virtual FRotator GetViewRotation() const;
	virtual FVector GetPawnViewLocation() const;
	virtual FRotator GetBaseAimRotation() const;
	FRotator GetControlRotation() const;
	void GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const override;
	/** Turns with the controller. */
	virtual void FaceRotation(FRotator controlRotation, float deltaTime = 0.f);
	void SetRemoteViewPitch(float pitch);

	UPROPERTY()
	uint8 bUseControllerRotationPitch : 1 = false;
	UPROPERTY()
	uint8 bUseControllerRotationYaw : 1 = false;
	UPROPERTY()
	uint8 bUseControllerRotationRoll : 1 = false;
	UPROPERTY()
	float BaseEyeHeight = 64.f;
	/** The view's pitch in 256 steps, for machines without the controller. */
	UPROPERTY(Replicated)
	uint8 RemoteViewPitch = 0;

	// Movement.

	virtual UPawnMovementComponent* GetMovementComponent() const;
	/** Collected until the movement component takes it. */
	virtual void AddMovementInput(FVector worldDirection, float scale = 1.f, bool force = false);
	FVector GetLastMovementInputVector() const { return LastControlInputVector; }
	virtual FVector ConsumeMovementInputVector();
	virtual bool IsMoveInputIgnored() const;
	virtual void AddControllerPitchInput(float value);
	virtual void AddControllerYawInput(float value);
	FVector GetVelocity() const override;
	/** The component the pawn stands on. */
	virtual UPrimitiveComponent* GetMovementBase() const { return nullptr; }

	// Input, on the owning machine: a component made anew each time the pawn is taken over.

	virtual UInputComponent* CreatePlayerInputComponent();
	virtual void SetupPlayerInputComponent(UInputComponent* component) {}
	virtual void DestroyPlayerInputComponent();
	UPROPERTY()
	TSubclassOf<UInputComponent> OverrideInputComponentClass;

	// Damage.

	/** 0 when ShouldTakeDamage says no. */
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	virtual bool ShouldTakeDamage(
		float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) const;

	void PreInitializeComponents() override;
	void PostInitializeComponents() override;
	void Destroyed() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PreReplication(IRepChangedPropertyTracker& changedPropertyTracker) override;
	void PostNetReceiveLocationAndRotation() override;
	void PostNetReceiveVelocity(const FVector& velocity) override;
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const override;
	UNetConnection* GetNetConnection() const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UPROPERTY(ReplicatedUsing = OnRep_Controller)
	TObjectPtr<AController> Controller;
	UPROPERTY(Transient)
	TObjectPtr<AController> LastHitBy;

protected:
	UPROPERTY(Transient)
	FVector ControlInputVector = FVector::ZeroVector;
	UPROPERTY(Transient)
	FVector LastControlInputVector = FVector::ZeroVector;

private:
	UPROPERTY(ReplicatedUsing = OnRep_PlayerState)
	TObjectPtr<APlayerState> PlayerState;
	/** The last one that SetPlayerState was given: a received one is already in the member when the notify runs. */
	TWeakObjectPtr<APlayerState> ShownPlayerState;
};
