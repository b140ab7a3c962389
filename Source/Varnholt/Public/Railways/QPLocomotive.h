#pragma once

#include "Math/Interval.h"
#include "Railways/QPRailroadVehicle.h"
#include "UObject/SoftObjectPtr.h"
#include "QPLocomotive.generated.h"

class UQPInteractWidget;
class UQPLocomotiveMovementComponent;
class UQPPowerInfoComponent;

UENUM(BlueprintType)
enum class ELocomotiveHeadlightsMode : uint8
{
	LHM_Off,
	LHM_On,
	LHM_Taillights,
	LHM_MAX
};

/** Whose levers a locomotive follows. */
UENUM(BlueprintType)
enum class EMultipleUnitControl : uint8
{
	MUC_Disabled,
	MUC_Master,
	MUC_Slave
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FHeadlightParams
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool ShowBeam = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FLinearColor Color = FLinearColor(0, 0, 0, 0);
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Intensity = 0;
};

/** Pulls a train with power from the third rail. Players drive it, or the train drives itself. One of a train is the master of the others. */
UCLASS()
class VARNHOLT_API AQPLocomotive : public AQPRailroadVehicle
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UQPLocomotiveMovementComponent* GetLocomotiveMovementComponent() const { return mVehicleMovement; }
	UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const override;
	UQPPowerConnectionComponent* GetSlidingShoe() const override { return mSlidingShoe; }
	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfo; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	UFUNCTION(BlueprintPure)
	ELocomotiveHeadlightsMode GetHeadlightsMode() const { return mHeadlightMode; }

protected:
	/** MW: standing, and pulling with all its force. */
	UPROPERTY(EditDefaultsOnly)
	FFloatInterval mPowerConsumption = FFloatInterval(0, 15);
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> mSlidingShoe;
	UPROPERTY()
	TObjectPtr<UQPPowerInfoComponent> mPowerInfo;
	UPROPERTY(Replicated)
	bool mHasPower = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPLocomotiveMovementComponent> mVehicleMovement;
	UPROPERTY(Replicated)
	ELocomotiveHeadlightsMode mHeadlightMode = ELocomotiveHeadlightsMode::LHM_Off;
	UPROPERTY(EditDefaultsOnly)
	FHeadlightParams mHeadlightModes[3];
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPInteractWidget> mLocomotiveMenuWidgetClass;
};
