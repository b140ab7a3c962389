#pragma once

#include "Engine/DataAsset.h"
#include "Equipment/QPEquipment.h"
#include "QPJetPack.generated.h"

class UQPInventoryComponent;
class UQPNoise;
class UQPRecipe;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnFuelAmountChanged, int32, newAmount);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBurnPercentChanged, float, newPercent);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnFuelTypeChanged, int32, newFuelType);

/** Properties of one type of fuel in a jet pack. Rates are per second. */
UCLASS()
class VARNHOLT_API UQPJetPackFuelParameters : public UDataAsset
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere)
	float mThrustPower = 4000.f;
	/**
	 * Above this vertical speed (cm/s), the thrust changes by mVelocityZExtremeDamper: 0.9 means 90% less when rising, 90% more when
	 * falling.
	 */
	UPROPERTY(EditAnywhere)
	float mVelocityZExtreme = 350.f;
	UPROPERTY(EditAnywhere)
	float mVelocityZExtremeDamper = 0.9f;
	/** Seconds after a jump until the pack can thrust. */
	UPROPERTY(EditAnywhere)
	float mJumpBeforeThrustTime = 0.3f;
	UPROPERTY(EditAnywhere)
	float mFuelRegenRate = 0.5f;
	UPROPERTY(EditAnywhere)
	float mFuelConsumeRate = 0.2f;
	/** Seconds for which the pack cannot thrust after the tank has become empty. */
	UPROPERTY(EditAnywhere)
	float mThrustCooldownDefault = 0.4f;
	/** Fraction of the tank that one fuel item fills. Also the fill level below which the tank is refilled. */
	UPROPERTY(EditAnywhere)
	float mFuelWorth = 0.5f;
	/** Despite its name, a factor for mFuelRegenRate and mFuelConsumeRate. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mMaxFuel = 1.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mThrustAirControl = 0.3f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> mFuelTypeDesc;
};

USTRUCT()
struct VARNHOLT_API FQPJetPackItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float CurrentFuel = 0.f;
	/** Fuel that is not in the tank yet, although its fuel item was already consumed. */
	UPROPERTY(SaveGame)
	float PendingRefuel = 0.f;
	UPROPERTY(SaveGame)
	int32 CurrentFuelType = 0;
	UPROPERTY(SaveGame)
	int32 SelectedFuelType = 0;
};

/**
 * Lifts a player who is in the air and holds the jump key. On the ground, the server refills the tank from the inventory. The movement
 * component applies the thrust and uses up the fuel (QPCharacterMovementTools.cpp). Fuel types are indices in mAllowedFuelTypes.
 */
UCLASS()
class VARNHOLT_API AQPJetPack : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPJetPack();
	void Tick(float dt) override;
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void DisableEquipment() override { SetIsThrusting(false); }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	FQPDynamicStruct SaveToItemState_Implementation() const override;
	void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) override;

	// Called by the player's movement component only

	/** Null if there is no valid fuel type. */
	const UQPJetPackFuelParameters* GetCurrentFuelParameters() const { return GetFuelParameters(mCurrentFuelType); }
	void CalculateVelocityWhenThrusting(FVector& inout_velocity, float deltaTime) const;
	float BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration) const;
	/** Starts or stops the thrust effects on the server and all clients. */
	void SetIsThrusting(bool isThrusting);
	/** Server: sets the fill level of the tank, from 0 to 1. */
	void SetCurrentFuel(float fuel);

	UFUNCTION(BlueprintPure)
	bool IsThrusting() const { return mIsThrusting; }
	/** Fill level of the tank, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetCurrentFuel() const { return mCurrentFuel; }
	UFUNCTION(BlueprintPure)
	int32 GetCurrentFuelType() const { return mCurrentFuelType; }
	UFUNCTION(BlueprintPure)
	int32 GetSelectedFuelType() const { return mSelectedFuelType; }

	// Selection of the fuel type

	void GetSupportedConsumableTypes(TArray<TSubclassOf<UQPItemDescriptor>>& out_itemDescriptors) const override;
	TSubclassOf<UQPItemDescriptor> GetSelectedConsumableType() const override;
	void SetSelectedConsumableType(TSubclassOf<UQPItemDescriptor> selectedConsumableType) override;

	/** Passes the number of items of the current fuel type in the wearer's inventory. */
	UPROPERTY(BlueprintAssignable)
	FOnFuelAmountChanged mOnFuelAmountChanged;
	UPROPERTY(BlueprintAssignable)
	FOnBurnPercentChanged mOnBurnPercentChanged;
	UPROPERTY(BlueprintAssignable)
	FOnFuelTypeChanged mOnFuelTypeChanged;

	UFUNCTION(BlueprintImplementableEvent)
	void OnStartThrusting();
	UFUNCTION(BlueprintImplementableEvent)
	void OnStopThrusting();

protected:
	UFUNCTION(Server, Reliable)
	void Server_SetSelectedFuelType(int32 fuelType);

private:
	const UQPJetPackFuelParameters* GetFuelParameters(int32 fuelType) const;
	UQPInventoryComponent* GetWearersInventory() const;
	void SetSelectedFuelType(int32 fuelType);
	/** Returns the selected fuel type if the inventory contains it, otherwise the first allowed fuel type that the inventory contains. */
	int32 FindPreferredFuelTypeFromInventory() const;
	void UpdateCurrentFuelType(bool force);
	void UpdateCurrentFuelAmount();
	void RegenerateFuel(float dt);
	void MakeThrustingNoise();
	UFUNCTION()
	void OnInventoryChanged(TSubclassOf<UQPItemDescriptor> itemClass, int32 num, UQPInventoryComponent* otherInventory);
	UFUNCTION()
	void OnRep_CurrentFuel() { mOnBurnPercentChanged.Broadcast(mCurrentFuel); }
	UFUNCTION()
	void OnRep_IsThrusting() { mIsThrusting ? OnStartThrusting() : OnStopThrusting(); }
	UFUNCTION()
	void OnRep_CurrentFuelType();

	// Not used by this module. For Blueprint classes, which can set and read them
	UPROPERTY(BlueprintReadWrite)
	float mDefaultAirControl = 0.f;
	UPROPERTY(BlueprintReadWrite)
	float mRTPCInterval = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UQPJetPackFuelParameters>> mAllowedFuelTypes;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mActiveNoise;
	/** Seconds between two noises. */
	UPROPERTY(EditDefaultsOnly)
	float mActiveNoiseFrequency = 0.2f;

	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_CurrentFuel)
	float mCurrentFuel = 0.f;
	/** Value of mCurrentFuel that was last stored in the jet pack's inventory item. */
	mutable float mRememberedFuel = 0.f;
	UPROPERTY(SaveGame)
	float mPendingRefuel = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_IsThrusting)
	bool mIsThrusting = false;
	UPROPERTY(SaveGame, Replicated)
	int32 mSelectedFuelType = 0;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentFuelType)
	int32 mCurrentFuelType = 0;
	int32 mCachedFuelItemCount = 0;
	FTimerHandle mActiveNoiseTimer;
};
