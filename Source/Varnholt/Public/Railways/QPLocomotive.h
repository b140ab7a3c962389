#pragma once

#include "Math/Interval.h"
#include "Railways/QPRailroadVehicle.h"
#include "UObject/SoftObjectPtr.h"
#include "QPLocomotive.generated.h"

class AController;
class AQPLocomotive;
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

using FLocomotivePossessed = TMulticastDelegate<void(AQPLocomotive*, AController*)>;

/** Pulls a train with power from the third rail. Players drive it, or the train drives itself. One of a train is the master of the others. */
UCLASS()
class VARNHOLT_API AQPLocomotive : public AQPRailroadVehicle
{
	GENERATED_BODY()
public:
	AQPLocomotive();
	void BeginPlay() override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UQPLocomotiveMovementComponent* GetLocomotiveMovementComponent() const { return mVehicleMovement; }
	UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const override;
	UQPPowerConnectionComponent* GetSlidingShoe() const override { return mSlidingShoe; }
	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfo; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	/** MW, pulling with all its force. */
	float GetMaxPowerConsumption() const { return mPowerConsumption.Max; }
	/** Asks for as much as it pulls, and gives back what it brakes. */
	void UpdatePower() override;
	UFUNCTION(BlueprintCallable)
	void SetPowerConsumption(float fraction);
	UFUNCTION(BlueprintCallable)
	void SetPowerRegeneration(float fraction);
	UFUNCTION(BlueprintPure)
	ELocomotiveHeadlightsMode GetHeadlightsMode() const { return mHeadlightMode; }
	/** Its place among the locomotives of the train has changed, or its power. */
	void UpdateHeadlightsMode();

	// Whose levers count. Server.

	UFUNCTION(BlueprintPure)
	EMultipleUnitControl GetMultipleUnitRole() const;
	UFUNCTION(BlueprintPure)
	bool CanSetTrainMultipleUnitMaster() const;
	UFUNCTION(BlueprintCallable)
	bool SetMultipleUnitControlMaster(bool force);
	UFUNCTION(BlueprintCallable)
	void ClearMultipleUnitControlMaster();

	// Its driver.

	bool DriverEnter(AQPCharacterPlayer* driver) override;
	bool DriverLeave(bool keepDriving = false) override;
	bool CanLeaveVehicle(AQPCharacterPlayer* character) const override;
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void UpdatePlayerStatus() override;
	/** The levers stand so that nothing happens before the player moves them. */
	void GiveHumanDriverControl();
	UFUNCTION(BlueprintPure)
	bool IsInputEnabled() const;
	UFUNCTION(BlueprintCallable)
	void OpenLocomotiveMenu();
	/** Server. */
	static FLocomotivePossessed OnPossessedBy;
	static FLocomotivePossessed OnUnPossessed;

	// For content.

	UFUNCTION(BlueprintImplementableEvent)
	void HonkShort();
	UFUNCTION(BlueprintImplementableEvent)
	void HonkDanger();
	UFUNCTION(BlueprintImplementableEvent)
	void OnNameChanged();

	void GainedSignificance_Implementation() override;

protected:
	void AddInputBindings(UInputComponent* inputComponent) override;
	void Input_ThrottleAxis_Started(const FInputActionValue& actionValue);
	void Input_ThrottleAxis(const FInputActionValue& actionValue);
	void Input_SteerAxis(const FInputActionValue& actionValue);
	void Input_Handbrake(const FInputActionValue& actionValue);
	void Input_Honk(const FInputActionValue& actionValue);
	void Input_OpenLocomotiveMenu(const FInputActionValue& actionValue);

	UFUNCTION(BlueprintImplementableEvent)
	void OnHonkBegin();
	UFUNCTION(BlueprintImplementableEvent)
	void OnHonkEnd();
	/** In each frame while somebody is near. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateVFX();
	UFUNCTION()
	void OnRep_HeadlightMode();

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
	UPROPERTY(ReplicatedUsing = OnRep_HeadlightMode)
	ELocomotiveHeadlightsMode mHeadlightMode = ELocomotiveHeadlightsMode::LHM_Off;
	UPROPERTY(EditDefaultsOnly)
	FHeadlightParams mHeadlightModes[3];
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPInteractWidget> mLocomotiveMenuWidgetClass;

private:
	/** As content was told last. */
	bool mIsHonking = false;
	/** The driver has taken over, and has not set it in motion yet. */
	bool mAwaitsDriver = false;
};
