#pragma once

#include "GameFramework/Actor.h"
#include "Controller.generated.h"

class ACharacter;
class APawn;
class APlayerState;

/**
 * Somebody's will: it takes a pawn over and lets it go again, and has a view direction of its own.
 *
 * A pawn that is let go stays in the world.
 */
UCLASS(Abstract, NotPlaceable)
class ENGINE_API AController : public AActor
{
	GENERATED_BODY()

public:
	explicit AController(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Possession.

	/** Lets the old pawn go first, and takes the new one away from whoever has it. Server. */
	virtual void Possess(APawn* pawn) final;
	virtual void UnPossess() final;
	/** Writes the pawn down, on every machine that knows the controller. The old pawn is still there before the base runs. */
	virtual void SetPawn(APawn* pawn);
	APawn* GetPawn() const { return Pawn; }
	template <typename T>
	T* GetPawn() const
	{
		return Cast<T>(GetPawn());
	}
	ACharacter* GetCharacter() const { return Character; }
	/** The pawn ends: lets it go. */
	virtual void PawnPendingDestroy(APawn* pawn);

	// Player state.

	template <typename T>
	T* GetPlayerState() const
	{
		return Cast<T>(PlayerState.Get());
	}
	virtual void InitPlayerState();
	virtual void CleanupPlayerState();
	virtual bool IsPlayerController() const { return false; }
	/** Runs on the machine whose player or computer this is. */
	virtual bool IsLocalController() const;
	bool IsLocalPlayerController() const { return IsPlayerController() && IsLocalController(); }

	// View.

	virtual FRotator GetControlRotation() const { return ControlRotation; }
	virtual void SetControlRotation(const FRotator& rotation);
	virtual void GetPlayerViewPoint(FVector& outLocation, FRotator& outRotation) const;
	void GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const override;
	virtual AActor* GetViewTarget() const;

	// Input that is put aside: one false for each true.

	virtual void SetIgnoreMoveInput(bool ignore);
	virtual void ResetIgnoreMoveInput() { IgnoreMoveInput = 0; }
	virtual bool IsMoveInputIgnored() const { return IgnoreMoveInput > 0; }
	virtual void SetIgnoreLookInput(bool ignore);
	virtual void ResetIgnoreLookInput() { IgnoreLookInput = 0; }
	virtual bool IsLookInputIgnored() const { return IgnoreLookInput > 0; }
	virtual void ResetIgnoreInputFlags();

	UFUNCTION()
	virtual void OnRep_Pawn();
	UFUNCTION()
	virtual void OnRep_PlayerState();

	void PostInitializeComponents() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	UPROPERTY(ReplicatedUsing = OnRep_PlayerState)
	TObjectPtr<APlayerState> PlayerState;
	/** Where the next pawn starts. */
	TWeakObjectPtr<AActor> StartSpot;

protected:
	/** The bodies of the two above. Called on a change only. */
	virtual void OnPossess(APawn* pawn);
	virtual void OnUnPossess();

	UPROPERTY()
	FRotator ControlRotation = FRotator::ZeroRotator;
	int32 IgnoreMoveInput = 0;
	int32 IgnoreLookInput = 0;

private:
	UPROPERTY(ReplicatedUsing = OnRep_Pawn)
	TObjectPtr<APawn> Pawn;
	/** The last one that SetPawn was given: a received pawn is already in the member when the notify runs. */
	TWeakObjectPtr<APawn> ShownPawn;
	UPROPERTY()
	TObjectPtr<ACharacter> Character;
};
