#pragma once

#include "GameFramework/Pawn.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "Saving/QPSaveInterface.h"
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
 * Whatever a player can sit in and drive. In the seat the player's controller has this pawn, and this pawn owns the player's body.
 *
 * The server decides who sits here, and all machines follow `mDriver`. Whoever loses the line stays in the seat, and makes room for the
 * next one. What happens to the body is told in QPCharacterDriving.cpp.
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
	/** To whoever sits here. */
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;

	// The seat.

	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetDriver() const { return mDriver; }
	/** By a player or by itself. */
	UFUNCTION(BlueprintPure)
	bool IsDriving() const { return mIsDriving; }
	/** Somebody has the pawn, on every machine. */
	UFUNCTION(BlueprintPure)
	bool IsPossessed() const { return mIsPossessed; }
	/** Somebody sits here who has not left the game. */
	UFUNCTION(BlueprintPure)
	bool HasActiveDriver() const;
	/** No seat is promised to anybody who is not in it. */
	UFUNCTION(BlueprintPure)
	bool HasPendingDriver() const { return false; }
	UFUNCTION(BlueprintPure)
	virtual bool CanDriverEnter(AQPCharacterPlayer* character) const;
	/** Photo mode keeps its player where they are. */
	UFUNCTION(BlueprintPure)
	virtual bool CanLeaveVehicle(AQPCharacterPlayer* character) const;

	// Server. False when nothing has changed.

	UFUNCTION(BlueprintCallable)
	virtual bool DriverEnter(AQPCharacterPlayer* driver);
	/** The pawn may go on by itself: then it counts as driven. */
	UFUNCTION(BlueprintCallable)
	virtual bool DriverLeave(bool keepDriving = false);
	/** Puts the driver beside the pawn, still as its driver. */
	UFUNCTION(BlueprintCallable)
	void PlaceExitingDriver();
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_DriverLeave();

	/** Where there is room for somebody who gets out; false when that is only on top. */
	UFUNCTION(BlueprintCallable)
	bool GetSafeExitLocation(const AQPCharacterPlayer* exitingCharacter, const FVector& exitOffset, FVector& out_location,
		FRotator& out_rotation) const;
	/** On every machine: takes the body along, if this seat does so. */
	virtual void AttachDriver(AQPCharacterPlayer* driver);
	/** What others know the driver by has changed. */
	virtual void UpdatePlayerStatus();

	/** Its own mark on the map shows where the driver is. */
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

	// The player who has it.

	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void OnRep_PlayerState() override;
	void SetupPlayerInputComponent(UInputComponent* inputComponent) override;
	void DestroyPlayerInputComponent() override;
	void CalcCamera(float deltaTime, FMinimalViewInfo& inOutView) override;
	/** Null for others than the player at this machine. */
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const;

protected:
	/** On every machine. */
	virtual void OnDrivingStatusChanged() {}
	void SetDriving(bool isDriving);
	/** The player at this machine gets out, or the server takes somebody out. */
	virtual void LeavesVehicle() {}
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnDriverLeave();

	/** For the player at this machine. They end with the pawn's input component. */
	virtual void AddInputBindings(UInputComponent* inputComponent);
	void Input_LeaveVehicle(const FInputActionValue& actionValue);
	void ActivateCameraComponents();
	void DeactivateCameraComponents();

	UFUNCTION()
	void OnRep_Driver(AQPCharacterPlayer* previousDriver);
	UFUNCTION()
	void OnRep_IsDriving();

	/** The driver goes where the pawn goes. Off: the body stays behind. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldAttachDriver = true;
	UPROPERTY(EditDefaultsOnly)
	bool mIsDriverVisible = false;
	UPROPERTY(EditDefaultsOnly)
	FName mDriverSeatSocket;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> mDriverSeatAnimation;
	/** As the pawn sees it. */
	UPROPERTY(EditDefaultsOnly)
	FVector mDriverExitOffset = FVector::ZeroVector;
	UPROPERTY(Replicated)
	bool mIsPossessed = false;
	UPROPERTY(Replicated, Transient)
	FQPConditionalPropertyReplicator mPropertyReplicator;

	/** The keys that count in this seat. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 mMappingContextPriority = 0;
	/** The first ones that the pawn has. They only work for a driver at this machine. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<USpringArmComponent> mSpringArmComponent;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UCameraComponent> mCameraComponent;

	UPROPERTY(ReplicatedUsing = OnRep_Driver)
	TObjectPtr<AQPCharacterPlayer> mDriver;
	UPROPERTY(ReplicatedUsing = OnRep_IsDriving)
	bool mIsDriving = false;

private:
	TArray<UActorComponent*> GetCameraParts() const;

	/** Whoever got this pawn's keys, on the machine where they are pressed. */
	TWeakObjectPtr<AQPPlayerController> mControllerWithKeys;
};
