#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildableRailroadSwitchControl.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPRailroadTrackConnectionComponent;

/** Replicated position of a switch. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSwitchData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	uint8 Position = 0;
	UPROPERTY(BlueprintReadOnly)
	uint8 NumPositions = 1;
};

/**
 * The lever beside a switch. Shows the switch position and lets players change it.
 *
 * The track connection stores the position, because trains also set it. A lever cannot exist without a switch.
 */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadSwitchControl : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildableRailroadSwitchControl();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Sets the switch that the lever controls. Null for none. */
	void SetControlledConnection(UQPRailroadTrackConnectionComponent* connection);
	UQPRailroadTrackConnectionComponent* GetControlledConnection() const { return mControlledConnection; }
	/** Changes to the next position, unless something stands on the switch. Server only. */
	void ToggleSwitchPosition();
	UFUNCTION(BlueprintPure)
	uint8 GetSwitchPosition() const { return mSwitchData.Position; }
	UFUNCTION(BlueprintPure)
	uint8 GetNumSwitchPositions() const { return mSwitchData.NumPositions; }
	/** Value for the material that shows the direction of the lever. */
	int32 GetVisualState() const { return mVisualState; }

	// Use and dismantling. A lever can be dismantled only if it no longer controls a switch.

	bool IsUseable_Implementation() const override { return true; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	bool CanDismantle_Implementation() const override;
	void Dismantle_Implementation() override;
	bool ShouldBlockDismantleSample_Implementation() const override { return !Execute_CanDismantle(this); }

	// Significance: changes when a player comes near or moves away

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }
	UFUNCTION(BlueprintPure)
	bool IsSignificant() const { return mIsSignificant; }

protected:
	void OnBuildEffectFinished() override;
	void OnBuildEffectActorFinished() override;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mSwitchComponent;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 75000;

private:
	/** Registers the lever at its switch. The server also subscribes to changes of the position. */
	void FollowConnection();
	void OnSwitchPositionChanged(int32 newPosition, int32 numPositions);
	void UpdateVisuals();
	void UpdateVisualsNextTick();
	void ApplyVisualState(int16 state);
	UFUNCTION()
	void OnRep_ControlledConnection();
	UFUNCTION()
	void OnRep_VisualState();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ControlledConnection)
	TObjectPtr<UQPRailroadTrackConnectionComponent> mControlledConnection;
	UPROPERTY(Replicated)
	FSwitchData mSwitchData;
	UPROPERTY(ReplicatedUsing = OnRep_VisualState)
	int16 mVisualState = 0;
	bool mIsSignificant = false;
};
