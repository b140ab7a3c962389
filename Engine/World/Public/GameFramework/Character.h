#pragma once

#include "GameFramework/CharacterMove.h"
#include "GameFramework/Pawn.h"
#include "Character.generated.h"

class UCapsuleComponent;
class UCharacterMovementComponent;
class UDamageType;
class USkeletalMeshComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FLandedSignature, const FHitResult&, Hit);

/** The component on which a character stands, and the character's transform relative to it. */
USTRUCT()
struct FBasedMovementInfo
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UPrimitiveComponent> MovementBase;
	UPROPERTY()
	FName BoneName;
	/** Location and rotation of the character, relative to the base. Only set if the base can move. */
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	FRotator Rotation = FRotator::ZeroRotator;
};

/** A walking pawn with an upright capsule, a mesh and a movement component. */
UCLASS(Config = Game, Blueprintable)
class ENGINE_API ACharacter : public APawn
{
	GENERATED_BODY()

public:
	explicit ACharacter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Names of the default components. Subclasses use these names to replace the class of a component. */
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

	// Movement base: the component on which the character stands

	UPrimitiveComponent* GetMovementBase() const final { return BasedMovement.MovementBase; }
	const FBasedMovementInfo& GetBasedMovement() const { return BasedMovement; }
	virtual void SetBase(UPrimitiveComponent* newBase, FName bone = NAME_None);
	FVector GetBaseTranslationOffset() const { return BaseTranslationOffset; }
	FQuat GetBaseRotationOffset() const { return BaseRotationOffset; }
	void CacheInitialMeshOffset(FVector translation, FRotator rotation);

	virtual void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode = 0);
	/** Called on landing, before the velocity of the fall is removed. */
	virtual void Landed(const FHitResult& hit);
	/** Makes the character fall with this velocity, starting with the next movement step. */
	virtual void LaunchCharacter(FVector velocity, bool overrideXY, bool overrideZ);
	virtual void ApplyDamageMomentum(float damage, const FDamageEvent& damageEvent, APawn* instigator, AActor* causer);
	void FaceRotation(FRotator controlRotation, float deltaTime = 0.f) override;

	virtual void Crouch(bool clientSimulation = false);
	virtual void UnCrouch(bool clientSimulation = false);
	virtual bool CanCrouch() const;
	virtual void OnStartCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust);
	virtual void OnEndCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust);
	UFUNCTION()
	virtual void OnRep_IsCrouched();

	virtual void Jump();
	virtual void StopJumping();
	bool CanJump() const { return CanJumpInternal(); }
	UFUNCTION(BlueprintNativeEvent)
	bool CanJumpInternal() const;
	virtual bool CanJumpInternal_Implementation() const;
	/** Returns true if JumpMaxCount and JumpMaxHoldTime allow another jump. Does not check what the character is doing. */
	bool HasJumpLeft() const;
	UFUNCTION(BlueprintNativeEvent)
	void OnJumped();
	virtual void OnJumped_Implementation() {}
	virtual void CheckJumpInput(float deltaTime);
	virtual void ClearJumpInput(float deltaTime);
	virtual void ResetJumpState();

	// Remote calls for moves, between the owning client and the server. See UCharacterMovementComponent.

	UFUNCTION(Server, Unreliable)
	void ServerMove(const TArray<FCharacterMove>& Moves);
	virtual void ServerMove_Implementation(const TArray<FCharacterMove>& moves);
	UFUNCTION(Client, Unreliable)
	void ClientAckMove(double TimeStamp);
	virtual void ClientAckMove_Implementation(double timeStamp);
	UFUNCTION(Client, Unreliable)
	void ClientAdjustPosition(const FCharacterMoveCorrection& Correction);
	virtual void ClientAdjustPosition_Implementation(const FCharacterMoveCorrection& correction);

	// Cheats, called by the server. GetFunctionCallspace lets them run on the server as well as on the owning client.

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
	/** True while moves are replayed after a correction. Sounds and effects must not be played again then. */
	uint8 bClientUpdating : 1 = false;
	UPROPERTY(Transient)
	float JumpKeyHoldTime = 0.f;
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
	/** Equal to BasedMovement while the base can move, otherwise empty. Other clients use it to place the character on the base. */
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedBasedMovement)
	FBasedMovementInfo ReplicatedBasedMovement;
	/** Movement mode and custom mode in one byte. */
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedMovementMode)
	uint8 ReplicatedMovementMode = 0;
	FVector BaseTranslationOffset = FVector::ZeroVector;
	FQuat BaseRotationOffset = FQuat::Identity;

private:
	/** Stores the transform of the base, so that UpdateBasedMovement can move the character with it. */
	void SaveBasePlace();

	/** Transform of the base at the last call of SaveBasePlace. */
	FTransform LastBaseTransform;
	UPROPERTY()
	TObjectPtr<USkeletalMeshComponent> Mesh;
	UPROPERTY()
	TObjectPtr<UCharacterMovementComponent> CharacterMovement;
	UPROPERTY()
	TObjectPtr<UCapsuleComponent> CapsuleComponent;
};
