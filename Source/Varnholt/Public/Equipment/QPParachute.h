#pragma once

#include "Engine/DataAsset.h"
#include "Equipment/QPEquipment.h"
#include "QPParachute.generated.h"

/** How a kind of parachute flies. Speeds are a second. */
UCLASS()
class VARNHOLT_API UQPParachuteSettings : public UDataAsset
{
	GENERATED_BODY()
public:
	/** It opens only for those who fall as fast as that. */
	UPROPERTY(EditAnywhere)
	float mMinimumVelocityForDeploy = -1500.f;
	/** The share of the usual speed with which one comes down, and how much the speed sideways adds to it. */
	UPROPERTY(EditAnywhere)
	float mTerminalVelocityMultiplier = 0.33f;
	UPROPERTY(EditAnywhere)
	float mLateralToTerminalConversionRatio = 0.33f;
	/** Sideways, and while sprinting. */
	UPROPERTY(EditAnywhere)
	float mStrafeMaxSpeed = 1000.f;
	UPROPERTY(EditAnywhere)
	float mShiftStrafeMaxSpeed = 1500.f;
	UPROPERTY(EditAnywhere)
	float mBrakingDeceleration = 100.f;
	/** The share of the speed sideways that holding the jump key takes away in a second. */
	UPROPERTY(EditAnywhere)
	float mBrakingExponent = 2.4f;
};

/**
 * Opens above the player who holds the jump key while falling fast, and closes with the crouch key or on the ground.
 *
 * The player's movement decides that in its steps (QPCharacterMovementFlight.cpp), on all machines alike.
 */
UCLASS()
class VARNHOLT_API AQPParachute : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPParachute() { mEquipmentSlot = EEquipmentSlot::ES_BACK; }

	void UnEquip() override;
	UQPParachuteSettings* GetParachuteSettings() const { return mParachuteSettings; }
	UFUNCTION(BlueprintPure)
	bool IsDeployed() const { return mIsDeployed; }
	/** Only the player's movement calls it. */
	void SetDeployed(bool isDeployed);
	float GetCharacterUseDistanceOverride() const override { return mIsDeployed ? mUseDistanceOverride : 0.f; }

	UFUNCTION(BlueprintImplementableEvent)
	void OnDeployed();
	UFUNCTION(BlueprintImplementableEvent)
	void OnDeployStop();

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPParachuteSettings> mParachuteSettings;
	UPROPERTY(EditDefaultsOnly)
	float mUseDistanceOverride = 2000.f;
	bool mIsDeployed = false;
};
