#pragma once

#include "Engine/DataAsset.h"
#include "Equipment/QPEquipment.h"
#include "QPParachute.generated.h"

/** Flight properties of a parachute. Speeds are in cm/s. */
UCLASS()
class VARNHOLT_API UQPParachuteSettings : public UDataAsset
{
	GENERATED_BODY()
public:
	/** The parachute only opens if the vertical speed is below this value. */
	UPROPERTY(EditAnywhere)
	float mMinimumVelocityForDeploy = -1500.f;
	/** Maximum falling speed = terminal velocity * mTerminalVelocityMultiplier + horizontal speed * mLateralToTerminalConversionRatio */
	UPROPERTY(EditAnywhere)
	float mTerminalVelocityMultiplier = 0.33f;
	UPROPERTY(EditAnywhere)
	float mLateralToTerminalConversionRatio = 0.33f;
	/** Maximum horizontal speed without sprinting. */
	UPROPERTY(EditAnywhere)
	float mStrafeMaxSpeed = 1000.f;
	/** Maximum horizontal speed while sprinting. */
	UPROPERTY(EditAnywhere)
	float mShiftStrafeMaxSpeed = 1500.f;
	UPROPERTY(EditAnywhere)
	float mBrakingDeceleration = 100.f;
	/** The parachute brakes while the player holds the jump key: its horizontal speed decays exponentially at this rate per second. */
	UPROPERTY(EditAnywhere)
	float mBrakingExponent = 2.4f;
};

/**
 * A parachute that opens when the player holds the jump key while falling fast. Closes with the crouch key, or on the ground.
 *
 * Opened and closed by the player's movement component, on the server and on all clients (QPCharacterMovementFlight.cpp).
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
	/** Called by the player's movement component only. */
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
