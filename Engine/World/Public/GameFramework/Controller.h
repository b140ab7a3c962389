#pragma once

#include "GameFramework/Actor.h"
#include "Controller.generated.h"

class ACharacter;
class APawn;
class APlayerState;

/**
 * Controls a pawn, for a player or for an AI.
 *
 * A controller can take over a pawn and release it again. It has its own view rotation. A released pawn stays in the world.
 */
UCLASS(Abstract, NotPlaceable)
class ENGINE_API AController : public AActor
{
	GENERATED_BODY()

public:
	explicit AController(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Server only. Releases the old pawn first, and takes the new one from its current controller. */
	virtual void Possess(APawn* pawn) final;
	virtual void UnPossess() final;
	/** Sets the pawn that GetPawn returns. Called on the server and on the owning client. */
	virtual void SetPawn(APawn* pawn);
	APawn* GetPawn() const { return Pawn; }
	template <typename T>
	T* GetPawn() const
	{
		return Cast<T>(GetPawn());
	}
	ACharacter* GetCharacter() const { return Character; }
	/** Called when the pawn is about to be destroyed. The controller releases the pawn. */
	virtual void PawnPendingDestroy(APawn* pawn);

	template <typename T>
	T* GetPlayerState() const
	{
		return Cast<T>(PlayerState.Get());
	}
	virtual void InitPlayerState();
	virtual void CleanupPlayerState();
	virtual bool IsPlayerController() const { return false; }
	/** Returns true on the computer that controls the pawn: the player's own computer, or the server for AI. */
	virtual bool IsLocalController() const;
	bool IsLocalPlayerController() const { return IsPlayerController() && IsLocalController(); }

	virtual FRotator GetControlRotation() const { return ControlRotation; }
	virtual void SetControlRotation(const FRotator& rotation);
	virtual void GetPlayerViewPoint(FVector& outLocation, FRotator& outRotation) const;
	void GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const override;
	virtual AActor* GetViewTarget() const;

	// Ignored input. The calls are counted: input is ignored until each call with true was followed by one with false.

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
	/** Actor at whose location the next pawn is spawned, such as a player start. */
	TWeakObjectPtr<AActor> StartSpot;

protected:
	/** OnPossess and OnUnPossess do the work of Possess and UnPossess. They are called only if the pawn changes. */
	virtual void OnPossess(APawn* pawn);
	virtual void OnUnPossess();

	UPROPERTY()
	FRotator ControlRotation = FRotator::ZeroRotator;
	int32 IgnoreMoveInput = 0;
	int32 IgnoreLookInput = 0;

private:
	UPROPERTY(ReplicatedUsing = OnRep_Pawn)
	TObjectPtr<APawn> Pawn;
	/** The last pawn that was passed to SetPawn. Needed because replication has already overwritten Pawn when OnRep_Pawn runs. */
	TWeakObjectPtr<APawn> ShownPawn;
	UPROPERTY()
	TObjectPtr<ACharacter> Character;
};
