#pragma once

#include "GameFramework/Actor.h"
#include "Pawn.generated.h"

class AController;
class APhysicsVolume;
class APlayerState;
class UInputComponent;
class UPawnMovementComponent;

/** An actor that a controller can take over. It may have no controller, temporarily or always. */
UCLASS(Config = Game, Blueprintable)
class ENGINE_API APawn : public AActor
{
	GENERATED_BODY()

public:
	explicit APawn(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Control. PossessedBy and UnPossessed are called on the server.

	virtual void PossessedBy(AController* newController);
	/** Clears the owner, so that remote calls of the former player are rejected. */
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
	/** Sets Controller on the owning client, without waiting for its replicated value. */
	void ReceiveController(AController* controller);
	/** Called on the player's computer once the player can control this pawn. */
	virtual void PawnClientRestart();
	/** Stops the pawn and discards its input, because another controller has taken it over. */
	virtual void Restart();

	APlayerState* GetPlayerState() const { return PlayerState; }
	template <typename T>
	T* GetPlayerState() const
	{
		return Cast<T>(GetPlayerState());
	}
	/** Can also be called for a pawn without a controller. */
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

	virtual FRotator GetViewRotation() const;
	virtual FVector GetPawnViewLocation() const;
	virtual FRotator GetBaseAimRotation() const;
	FRotator GetControlRotation() const;
	void GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const override;
	/** Uses only the angles whose setting is true, such as bUseControllerRotationYaw. */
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
	/** Pitch of the view in 256 steps. Replicated to clients that do not have the pawn's controller. */
	UPROPERTY(Replicated)
	uint8 RemoteViewPitch = 0;

	virtual UPawnMovementComponent* GetMovementComponent() const;
	/** Adds movement input, which is collected until the movement component consumes it. */
	virtual void AddMovementInput(FVector worldDirection, float scale = 1.f, bool force = false);
	FVector GetLastMovementInputVector() const { return LastControlInputVector; }
	virtual FVector ConsumeMovementInputVector();
	virtual bool IsMoveInputIgnored() const;
	virtual void AddControllerPitchInput(float value);
	virtual void AddControllerYawInput(float value);
	FVector GetVelocity() const override;
	/** Returns the component on which the pawn stands. Null if there is none. */
	virtual UPrimitiveComponent* GetMovementBase() const { return nullptr; }

	// Input. Only used on the player's own computer. The input component is created each time the player takes over the pawn.

	virtual UInputComponent* CreatePlayerInputComponent();
	virtual void SetupPlayerInputComponent(UInputComponent* component) {}
	virtual void DestroyPlayerInputComponent();
	UPROPERTY()
	TSubclassOf<UInputComponent> OverrideInputComponentClass;

	/** Returns 0 if ShouldTakeDamage returns false. */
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
	/**
	 * The last player state that was passed to SetPlayerState. Needed because replication has already overwritten PlayerState when
	 * OnRep_PlayerState runs.
	 */
	TWeakObjectPtr<APlayerState> ShownPlayerState;
};
