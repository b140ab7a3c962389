#pragma once

#include "Equipment/QPEquipment.h"
#include "QPHoverPack.generated.h"

class AQPBuildableRailroadTrack;
class UQPNoise;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

UENUM(BlueprintType)
enum class EHoverPackMode : uint8
{
	HPM_Inactive,
	HPM_Hover,
	/** Without a power connection, the player falls slowly until the pack's energy reserve is empty. */
	HPM_HoverSlowFall
};

UENUM(BlueprintType)
enum class EHoverConnectionStatus : uint8
{
	HCS_NULL,
	HCS_OK,
	HCS_NO_POWER,
	HCS_OUT_OF_RANGE
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FConnectionLocationUpdated, FVector, newLocation);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FConnectionStatusUpdated, bool, hasConnection);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FHoverModeChanged, EHoverPackMode, newMode);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FRangeWarningToggle, bool, displayRangeWarning);

/** Lets the player hover near anything that has power: poles, machines, tracks. */
UCLASS()
class VARNHOLT_API AQPHoverPack : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPHoverPack();
	void BeginPlay() override;
	void Tick(float dt) override;
	void UnEquip() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float GetCharacterUseDistanceOverride() const override
	{
		return mCurrentHoverMode == EHoverPackMode::HPM_Hover ? mCharacterUseDistanceWhenActive : 0.f;
	}

	// Flight properties. Speeds are in cm/s

	UFUNCTION(BlueprintPure)
	float GetMaxSpeed(bool sprinting) const { return mHoverSpeed * (sprinting ? mHoverSprintMultiplier : 1.f); }
	UFUNCTION(BlueprintPure)
	float GetHoverAccelerationSpeed(bool sprinting) const
	{
		return mHoverAccelerationSpeed * (sprinting ? mHoverSprintMultiplier : 1.f);
	}
	float GetFriction() const { return mHoverFriction; }
	float GetFallSpeedLimitWhenPowered() const { return mFallSpeedLimitWhenPowered; }
	float GetJumpKeyHoldActivationTime() const { return mJumpKeyHoldActivationTime; }

	UFUNCTION(BlueprintPure)
	EHoverPackMode GetCurrentHoverMode() const { return mCurrentHoverMode; }
	UFUNCTION(BlueprintPure)
	bool IsHoverActive() const { return mCurrentHoverMode != EHoverPackMode::HPM_Inactive; }
	/** Stops hovering until the player jumps again. Called on the player's computer. */
	UFUNCTION(BlueprintCallable)
	void PlayerStopHover();

	// Power reserve of the pack. While the pack has no power connection, it uses the reserve to slow the player's fall

	UFUNCTION(BlueprintPure)
	float GetPowerCapacity() const { return mPowerCapacity; }
	float GetPowerDrainRate() const { return mPowerDrainRate; }
	UFUNCTION(BlueprintPure)
	float GetCurrentPowerLevel() const { return mCurrentPowerLevel; }
	UFUNCTION(BlueprintPure)
	float GetNormalizedPowerLevel() const { return mPowerCapacity > 0.f ? mCurrentPowerLevel / mPowerCapacity : 0.f; }
	/** Called by the player's movement component only. */
	void SetCurrentPowerLevel(float level) { mCurrentPowerLevel = level; }
	void SetShouldAutomaticallyHover(bool should) { mShouldAutomaticallyHoverWhenConnected = should; }

	UFUNCTION(BlueprintPure)
	bool HasConnection() const { return mHasConnection; }
	UFUNCTION(BlueprintPure)
	bool ShouldDisplayRangeWarning() const { return mDisplayRangeWarning; }
	/** Power connection from which the pack gets its power. Always null on clients. */
	UFUNCTION(BlueprintPure)
	UQPPowerConnectionComponent* GetConnectedToComponent() const { return mCurrentPowerConnection.Get(); }
	UFUNCTION(BlueprintPure)
	AQPBuildableRailroadTrack* GetCurrentRailroadTrack() const { return mCurrentRailroadTrack; }
	UFUNCTION(BlueprintPure)
	float GetMaxDistanceFromCurrentConnection() const { return mPowerConnectionSearchRadius; }
	UFUNCTION(BlueprintPure)
	FVector GetCurrentConnectionLocation() const;
	// Distance and height relative to the power connection, in cm. Without a connection, the distance is the search radius, and the height
	// is 0.
	UFUNCTION(BlueprintPure)
	float GetDistanceFromCurrentConnection() const;
	UFUNCTION(BlueprintPure)
	float GetHeightAboveCurrentConnection() const;
	/** Returns the squared distance from the power connection, divided by the squared range. 1 without a connection. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedDistanceFromConnection() const;
	UFUNCTION(BlueprintPure)
	EHoverConnectionStatus GetPowerConnectionStatus(const UQPPowerConnectionComponent* connection) const;
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void ConnectToNearestPowerConnection();

	UPROPERTY(BlueprintAssignable)
	FConnectionLocationUpdated ConnectionLocationUpdatedDelegate;
	UPROPERTY(BlueprintAssignable)
	FConnectionStatusUpdated ConnectionStatusUpdatedDelegate;
	UPROPERTY(BlueprintAssignable)
	FHoverModeChanged HoverModeChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FRangeWarningToggle RangeWarningToggleDelegate;

	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnHoverModeChanged(EHoverPackMode newMode, EHoverPackMode previousMode);
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnPowerConnectionUpdated(bool hasConnection, FVector connectionLocation);
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnRangeWarningToggle(bool displayRangeWarning);

protected:
	void AddEquipmentActionBindings() override;

private:
	void Input_Crouch(const FInputActionValue& actionValue);
	void SetHoverMode(EHoverPackMode mode);
	void MakeActiveNoise();

	void HandlePowerConnection(float dt);
	bool IsInRange(const FVector& place) const;
	bool IsPowerConnectionValid(const UQPPowerConnectionComponent* connection, bool inRangeRequired) const;
	bool IsRailroadTrackValid(const AQPBuildableRailroadTrack* track) const;
	FVector GetClosestPointOf(const AQPBuildableRailroadTrack& track) const;
	void ConnectTo(UQPPowerConnectionComponent* connection, AQPBuildableRailroadTrack* track);
	void DisconnectFromCurrentPowerConnection();
	void SetHasConnection(bool hasConnection);
	void UpdateShowRangeWarning();
	void SetDisplayRangeWarning(bool display);

	UFUNCTION()
	void OnRep_HasConnection();
	UFUNCTION()
	void OnRep_DisplayRangeWarning();
	UFUNCTION()
	void OnRep_CurrentConnectionLocation();

	UPROPERTY(EditDefaultsOnly)
	float mHoverSpeed = 800.f;
	UPROPERTY(EditDefaultsOnly)
	float mHoverAccelerationSpeed = 2000.f;
	/** Factor for speed and acceleration while the player sprints. */
	UPROPERTY(EditDefaultsOnly)
	float mHoverSprintMultiplier = 2.f;
	UPROPERTY(EditDefaultsOnly)
	float mHoverFriction = 0.99f;
	/** Minimum time between a jump and the start of hovering, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mJumpKeyHoldActivationTime = 0.3f;
	UPROPERTY(EditDefaultsOnly)
	float mFallSpeedLimitWhenPowered = 300.f;
	/** Range within which the pack finds a power connection, in cm. The horizontal and the vertical distance are checked separately. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConnectionSearchRadius = 3000.f;
	/** Seconds between two searches for the nearest power connection. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConnectionSearchTickRate = 0.1f;
	/** Time after which the pack disconnects from a power connection that is out of range, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConnectionDisconnectionTime = 0.5f;
	UPROPERTY(EditDefaultsOnly)
	float mPowerCapacity = 3.f;
	/** Amount of the power reserve that is used per second while the pack has no power connection. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerDrainRate = 0.5f;
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mRangeWarningNormalizedDistanceThreshold = 0.75f;
	/** Seconds within which a second press of the crouch key ends hovering. */
	UPROPERTY(EditDefaultsOnly)
	float mCrouchHoverCancelTime = 0.3f;
	UPROPERTY(EditDefaultsOnly)
	float mCharacterUseDistanceWhenActive = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mActiveNoise;
	/** Seconds between two noises. */
	UPROPERTY(EditDefaultsOnly)
	float mActiveNoiseFrequency = 0.2f;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPowerInfoComponent> mPowerInfo;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPowerConnectionComponent> mPowerConnection;

	UPROPERTY(Replicated)
	float mCurrentPowerLevel = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_DisplayRangeWarning)
	bool mDisplayRangeWarning = false;
	UPROPERTY(ReplicatedUsing = OnRep_HasConnection)
	bool mHasConnection = false;
	UPROPERTY(ReplicatedUsing = OnRep_CurrentConnectionLocation)
	FVector mCurrentConnectionLocation = FVector::ZeroVector;
	UPROPERTY(Replicated)
	TObjectPtr<AQPBuildableRailroadTrack> mCurrentRailroadTrack;
	/** True if the player hovers again as soon as the pack has power. */
	UPROPERTY(SaveGame)
	bool mShouldAutomaticallyHoverWhenConnected = false;

	/** Derived from the wearer's movement mode, on the server and all clients. */
	EHoverPackMode mCurrentHoverMode = EHoverPackMode::HPM_Inactive;
	TWeakObjectPtr<UQPPowerConnectionComponent> mCurrentPowerConnection;
	float mPowerConnectionSearchTimer = 0.f;
	float mOutOfRangeTime = 0.f;
	float mCrouchTimer = 0.f;
	FTimerHandle mActiveNoiseTimer;
};
