#pragma once

#include "GameFramework/CharacterMove.h"
#include "GameFramework/Pawn.h"
#include "Character.generated.h"

class UCapsuleComponent;
class UCharacterMovementComponent;
class UDamageType;
class USkeletalMeshComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FLandedSignature, const FHitResult&, Hit);

/** What a character stands on, and where on it. */
USTRUCT()
struct FBasedMovementInfo
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UPrimitiveComponent> MovementBase;
	UPROPERTY()
	FName BoneName;
	/** Relative to the base, if that can move. */
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	FRotator Rotation = FRotator::ZeroRotator;
};

/** A pawn that walks: an upright capsule, a mesh in it, and a movement component that really moves it. */
UCLASS(Config = Game, Blueprintable)
class ENGINE_API ACharacter : public APawn
{
	GENERATED_BODY()

public:
	explicit ACharacter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** For classes that replace one of the parts. */
	static const FName MeshComponentName;
	static const FName CharacterMovementComponentName;
	static const FName CapsuleComponentName;

	USkeletalMeshComponent* GetMesh() const { return Mesh; }
	UCapsuleComponent* GetCapsuleComponent() const { return CapsuleComponent; }
	UCharacterMovementComponent* GetCharacterMovement() const { return CharacterMovement; }
	template <typename T>
	T* GetCharacterMovement() const
	{
		return CastChecked<T>(CharacterMovement.Get(), ECastCheckedType::NullAllowed);
	}
	UPawnMovementComponent* GetMovementComponent() const override;

	// What it stands on.

	UPrimitiveComponent* GetMovementBase() const final { return BasedMovement.MovementBase; }
	const FBasedMovementInfo& GetBasedMovement() const { return BasedMovement; }
	virtual void SetBase(UPrimitiveComponent* newBase, FName bone = NAME_None);
	FVector GetBaseTranslationOffset() const { return BaseTranslationOffset; }
	FQuat GetBaseRotationOffset() const { return BaseRotationOffset; }
	void CacheInitialMeshOffset(FVector translation, FRotator rotation);

	// Movement.

	virtual void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode = 0);
	/** The fall's velocity can still be read. */
	virtual void Landed(const FHitResult& hit);
	/** Falling, with this velocity, from the next movement step on. */
	virtual void LaunchCharacter(FVector velocity, bool overrideXY, bool overrideZ);
	virtual void ApplyDamageMomentum(float damage, const FDamageEvent& damageEvent, APawn* instigator, AActor* causer);
	void FaceRotation(FRotator controlRotation, float deltaTime = 0.f) override;

	// Crouch.

	virtual void Crouch(bool clientSimulation = false);
	virtual void UnCrouch(bool clientSimulation = false);
	virtual bool CanCrouch() const;
	virtual void OnStartCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust);
	virtual void OnEndCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust);
	UFUNCTION()
	virtual void OnRep_IsCrouched();

	// Jump.

	virtual void Jump();
	virtual void StopJumping();
	bool CanJump() const { return CanJumpInternal(); }
	UFUNCTION(BlueprintNativeEvent)
	bool CanJumpInternal() const;
	virtual bool CanJumpInternal_Implementation() const;
	/** Counts jumps and how long the key is held, whatever else stands against a jump. */
	bool HasJumpLeft() const;
	UFUNCTION(BlueprintNativeEvent)
	void OnJumped();
	virtual void OnJumped_Implementation() {}
	virtual void CheckJumpInput(float deltaTime);
	virtual void ClearJumpInput(float deltaTime);
	virtual void ResetJumpState();

	// Moves of a remote player, between the owning client and the server. See UCharacterMovementComponent.

	UFUNCTION(Server, Unreliable)
	void ServerMove(const TArray<FCharacterMove>& Moves);
	virtual void ServerMove_Implementation(const TArray<FCharacterMove>& moves);
	UFUNCTION(Client, Unreliable)
	void ClientAckMove(double TimeStamp);
	virtual void ClientAckMove_Implementation(double timeStamp);
	UFUNCTION(Client, Unreliable)
	void ClientAdjustPosition(const FCharacterMoveCorrection& Correction);
	virtual void ClientAdjustPosition_Implementation(const FCharacterMoveCorrection& correction);

	// Cheats, callable on the server for remote players. They take effect on both sides.

	UFUNCTION(Client, Reliable)
	void ClientCheatWalk();
	virtual void ClientCheatWalk_Implementation();
	UFUNCTION(Client, Reliable)
	void ClientCheatFly();
	virtual void ClientCheatFly_Implementation();
	UFUNCTION(Client, Reliable)
	void ClientCheatGhost();
	virtual void ClientCheatGhost_Implementation();

	void PostInitializeComponents() override;
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void PawnClientRestart() override;
	float GetDefaultHalfHeight() const;
	void GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const override;
	void PreReplication(IRepChangedPropertyTracker& changedPropertyTracker) override;
	void PostNetReceiveLocationAndRotation() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;
	UFUNCTION()
	virtual void OnRep_ReplicatedBasedMovement();
	UFUNCTION()
	virtual void OnRep_ReplicatedMovementMode();
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;

	UPROPERTY(BlueprintAssignable)
	FLandedSignature LandedDelegate;

	UPROPERTY()
	float CrouchedEyeHeight = 32.f;
	UPROPERTY(ReplicatedUsing = OnRep_IsCrouched)
	uint8 bIsCrouched : 1 = false;
	UPROPERTY(Transient)
	uint8 bPressedJump : 1 = false;
	UPROPERTY(Transient)
	uint8 bWasJumping : 1 = false;
	/** Replaying moves after a correction: effects keep quiet. */
	uint8 bClientUpdating : 1 = false;
	UPROPERTY(Transient)
	float JumpKeyHoldTime = 0.f;
	float JumpForceTimeRemaining = 0.f;
	UPROPERTY(Replicated)
	float JumpMaxHoldTime = 0.f;
	UPROPERTY(Replicated)
	int32 JumpMaxCount = 1;
	UPROPERTY()
	int32 JumpCurrentCount = 0;

protected:
	friend class UCharacterMovementComponent;

	UPROPERTY(Transient)
	FBasedMovementInfo BasedMovement;
	/** The same while the base can move, else empty: other machines place the character by it. */
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedBasedMovement)
	FBasedMovementInfo ReplicatedBasedMovement;
	/** Mode and custom mode in one byte. */
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedMovementMode)
	uint8 ReplicatedMovementMode = 0;
	FVector BaseTranslationOffset = FVector::ZeroVector;
	FQuat BaseRotationOffset = FQuat::Identity;

private:
	/** What the base moves from here on, it moves the character. */
	void SaveBasePlace();

	/** Where the base was then. */
	FTransform LastBaseTransform;
	UPROPERTY()
	TObjectPtr<USkeletalMeshComponent> Mesh;
	UPROPERTY()
	TObjectPtr<UCharacterMovementComponent> CharacterMovement;
	UPROPERTY()
	TObjectPtr<UCapsuleComponent> CapsuleComponent;
};
