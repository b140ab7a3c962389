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

/** Role of a locomotive in its train. The slaves copy the controls of the master. */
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

/** Pulls a train with power from the third rail. All locomotives of a train copy the controls of one of them, the master. */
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
	void ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData) override;

	UQPLocomotiveMovementComponent* GetLocomotiveMovementComponent() const { return mVehicleMovement; }
	UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const override;
	UQPPowerConnectionComponent* GetSlidingShoe() const override { return mSlidingShoe; }
	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfo; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	/** Power consumption at full tractive effort, in MW. */
	float GetMaxPowerConsumption() const { return mPowerConsumption.Max; }
	/** Sets the power consumption according to the tractive effort, and the regenerated power according to the braking force. */
	void UpdatePower() override;
	UFUNCTION(BlueprintCallable)
	void SetPowerConsumption(float fraction);
	UFUNCTION(BlueprintCallable)
	void SetPowerRegeneration(float fraction);
	UFUNCTION(BlueprintPure)
	ELocomotiveHeadlightsMode GetHeadlightsMode() const { return mHeadlightMode; }
	/** Called when the locomotive gains or loses power, or when its position among the locomotives of the train has changed. */
	void UpdateHeadlightsMode();

	// Master and slaves, server only

	UFUNCTION(BlueprintPure)
	EMultipleUnitControl GetMultipleUnitRole() const;
	UFUNCTION(BlueprintPure)
	bool CanSetTrainMultipleUnitMaster() const;
	UFUNCTION(BlueprintCallable)
	bool SetMultipleUnitControlMaster(bool force);
	UFUNCTION(BlueprintCallable)
	void ClearMultipleUnitControlMaster();

	// Driver

	bool DriverEnter(AQPCharacterPlayer* driver) override;
	bool DriverLeave(bool keepDriving = false) override;
	bool CanLeaveVehicle(AQPCharacterPlayer* character) const override;
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void UpdatePlayerStatus() override;
	void OnDerail(const FVector& velocity) override;
	/** Resets the controls for a player who takes over. The air brake is applied until the player uses the controls. */
	void GiveHumanDriverControl();
	UFUNCTION(BlueprintPure)
	bool IsInputEnabled() const;
	UFUNCTION(BlueprintCallable)
	void OpenLocomotiveMenu();
	/** Both events are broadcast only on the server. */
	static FLocomotivePossessed OnPossessedBy;
	static FLocomotivePossessed OnUnPossessed;

	/** Calls HonkShort on the server and on all clients that have the locomotive. */
	UFUNCTION(NetMulticast, Unreliable)
	void NetMulticast_HonkShort();

	// Events for Blueprints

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
	/** Called each frame while a player is near the locomotive. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateVFX();
	UFUNCTION()
	void OnRep_HeadlightMode();

	/** Power consumption in MW. The minimum applies at standstill, the maximum at full tractive effort. */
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
	/** True if OnHonkBegin was called last, and false if OnHonkEnd was called last. */
	bool mIsHonking = false;
	/** True after a player has taken over the train, until this player sets the train in motion. */
	bool mAwaitsDriver = false;
	/** Direction in which the driver steers: -1, 0 or 1. */
	int32 mHeldSteering = 0;
	/** World time at which a held key steers again. */
	double mNextSteeringTime = 0;
};
