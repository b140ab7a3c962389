#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Pawn.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "QPDriveablePawn.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class UAnimSequence;
class UCameraComponent;
class UInputMappingContext;
class UQPGameUI;
class USpringArmComponent;
struct FInputActionValue;

/**
 * A pawn that a player can drive. The player's controller then possesses this pawn, and this pawn owns the player's character.
 *
 * A driver who loses the connection stays in the seat until another player enters.
 */
UCLASS()
class VARNHOLT_API AQPDriveablePawn : public APawn, public IQPSaveInterface, public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	AQPDriveablePawn();
	void PreInitializeComponents() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override {}
	/** Returns true for the connection of the driver. Only the driver receives the properties of GetConditionalReplicatedProps. */
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;

	// The seat and its driver

	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetDriver() const { return mDriver; }
	/** True while a player drives the pawn, or it drives itself. */
	UFUNCTION(BlueprintPure)
	bool IsDriving() const { return mIsDriving; }
	/** Replicated to all clients. */
	UFUNCTION(BlueprintPure)
	bool IsPossessed() const { return mIsPossessed; }
	/** True if the seat has a driver who is still connected to the game. */
	UFUNCTION(BlueprintPure)
	bool HasActiveDriver() const;
	/** Always false, because seats are never reserved. */
	UFUNCTION(BlueprintPure)
	bool HasPendingDriver() const { return false; }
	UFUNCTION(BlueprintPure)
	virtual bool CanDriverEnter(AQPCharacterPlayer* character) const;
	/** Returns false while the player is in photo mode. */
	UFUNCTION(BlueprintPure)
	virtual bool CanLeaveVehicle(AQPCharacterPlayer* character) const;

	// Getting in and out, server only. These functions return false if nothing has changed.

	UFUNCTION(BlueprintCallable)
	virtual bool DriverEnter(AQPCharacterPlayer* driver);
	/** Removes the driver from the seat. With keepDriving, the pawn drives on by itself, and IsDriving() stays true. */
	UFUNCTION(BlueprintCallable)
	virtual bool DriverLeave(bool keepDriving = false);
	/** Moves the driver's character to a free place beside the pawn. Does not change GetDriver(). */
	UFUNCTION(BlueprintCallable)
	void PlaceExitingDriver();
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_DriverLeave();

	/** If there is no free location, returns false and a location above the pawn. */
	UFUNCTION(BlueprintCallable)
	bool GetSafeExitLocation(const AQPCharacterPlayer* exitingCharacter, const FVector& exitOffset, FVector& out_location,
		FRotator& out_rotation) const;
	/** Attaches the driver's character to the pawn if mShouldAttachDriver is set. Called on server and clients. */
	virtual void AttachDriver(AQPCharacterPlayer* driver);
	/** Updates the driver's name tag, map marker and collision. Called when the driver changes, or loses or regains the connection. */
	virtual void UpdatePlayerStatus();

	/** True if the pawn has a map marker. The driver's marker is then hidden. */
	virtual bool HasMapMark() const { return true; }
	UFUNCTION(BlueprintPure)
	bool IsDriverVisible() const { return mIsDriverVisible; }
	UFUNCTION(BlueprintPure)
	bool ShouldAttachDriver() const { return mShouldAttachDriver; }
	UFUNCTION(BlueprintPure)
	FName GetDriverSeatSocket() const { return mDriverSeatSocket; }
	UFUNCTION(BlueprintPure)
	UAnimSequence* GetDriverSeatAnimation() const { return mDriverSeatAnimation; }
	UFUNCTION(BlueprintPure)
	FVector GetDriverExitOffset() const { return mDriverExitOffset; }

	// Controller, input and camera

	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void OnRep_PlayerState() override;
	void SetupPlayerInputComponent(UInputComponent* inputComponent) override;
	void DestroyPlayerInputComponent() override;
	void CalcCamera(float deltaTime, FMinimalViewInfo& inOutView) override;
	/** Null unless the local player controls this pawn. */
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const;

protected:
	/** Called on server and clients. */
	virtual void OnDrivingStatusChanged() {}
	void SetDriving(bool isDriving);
	/** Called when the local player gets out, and on the server whenever a driver leaves. */
	virtual void LeavesVehicle() {}
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnDriverLeave();

	/** Binds the input actions of the local player. The bindings are removed together with the pawn's input component. */
	virtual void AddInputBindings(UInputComponent* inputComponent);
	void Input_LeaveVehicle(const FInputActionValue& actionValue);
	void ActivateCameraComponents();
	void DeactivateCameraComponents();

	UFUNCTION()
	void OnRep_Driver(AQPCharacterPlayer* previousDriver);
	UFUNCTION()
	void OnRep_IsDriving();

	/** True if the driver's character moves with the pawn. False if the character stays where the player got in. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldAttachDriver = true;
	UPROPERTY(EditDefaultsOnly)
	bool mIsDriverVisible = false;
	UPROPERTY(EditDefaultsOnly)
	FName mDriverSeatSocket;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> mDriverSeatAnimation;
	/** Relative to the pawn. */
	UPROPERTY(EditDefaultsOnly)
	FVector mDriverExitOffset = FVector::ZeroVector;
	UPROPERTY(Replicated)
	bool mIsPossessed = false;
	UPROPERTY(Replicated, Transient)
	FQPConditionalPropertyReplicator mPropertyReplicator;

	/** Input mappings that are active for the driver. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 mMappingContextPriority = 0;
	/** First spring arm of the pawn. Active only for a local driver. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<USpringArmComponent> mSpringArmComponent;
	/** First camera of the pawn. Active only for a local driver. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UCameraComponent> mCameraComponent;

	UPROPERTY(ReplicatedUsing = OnRep_Driver)
	TObjectPtr<AQPCharacterPlayer> mDriver;
	UPROPERTY(ReplicatedUsing = OnRep_IsDriving)
	bool mIsDriving = false;

private:
	TArray<UActorComponent*> GetCameraParts() const;

	/** Local player controller to which the pawn's input mappings were added. Null while no local player drives the pawn. */
	TWeakObjectPtr<AQPPlayerController> mControllerWithKeys;
};
