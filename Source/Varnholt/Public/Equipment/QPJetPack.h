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

/** What one kind of fuel does in a jet pack. Rates and speeds are a second. */
UCLASS()
class VARNHOLT_API UQPJetPackFuelParameters : public UDataAsset
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere)
	float mThrustPower = 4000.f;
	/** Beyond that speed up or down there is so much less thrust, or more. */
	UPROPERTY(EditAnywhere)
	float mVelocityZExtreme = 350.f;
	UPROPERTY(EditAnywhere)
	float mVelocityZExtremeDamper = 0.9f;
	/** Seconds after the jump. */
	UPROPERTY(EditAnywhere)
	float mJumpBeforeThrustTime = 0.3f;
	UPROPERTY(EditAnywhere)
	float mFuelRegenRate = 0.5f;
	UPROPERTY(EditAnywhere)
	float mFuelConsumeRate = 0.2f;
	/** Seconds without thrust after the tank ran dry. */
	UPROPERTY(EditAnywhere)
	float mThrustCooldownDefault = 0.4f;
	/** The share of the tank that one filling gives, and up to which it is filled. */
	UPROPERTY(EditAnywhere)
	float mFuelWorth = 0.5f;
	/** Of both rates. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mMaxFuel = 1.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mThrustAirControl = 0.3f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> mFuelTypeDesc;
};

/** What the item of a jet pack remembers. */
USTRUCT()
struct VARNHOLT_API FQPJetPackItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float CurrentFuel = 0.f;
	/** Paid for, and not in the tank yet. */
	UPROPERTY(SaveGame)
	float PendingRefuel = 0.f;
	UPROPERTY(SaveGame)
	int32 CurrentFuelType = 0;
	UPROPERTY(SaveGame)
	int32 SelectedFuelType = 0;
};

/**
 * Lifts its wearer, who holds the jump key in the air, and is filled on the ground with fuel out of the inventory.
 *
 * The player's movement thrusts and burns the fuel in its steps (QPCharacterMovementTools.cpp), on the player's machine and on the server
 * alike. The server fills the tank. Kinds of fuel are told apart by their place in mAllowedFuelTypes.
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

	// Only the player's movement calls these.

	/** Null without one. */
	const UQPJetPackFuelParameters* GetCurrentFuelParameters() const { return GetFuelParameters(mCurrentFuelType); }
	void CalculateVelocityWhenThrusting(FVector& inout_velocity, float deltaTime) const;
	float BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration) const;
	/** Every machine sees and hears it. */
	void SetIsThrusting(bool isThrusting);
	/** Server: what is left after a step. */
	void SetCurrentFuel(float fuel);

	UFUNCTION(BlueprintPure)
	bool IsThrusting() const { return mIsThrusting; }
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetCurrentFuel() const { return mCurrentFuel; }
	UFUNCTION(BlueprintPure)
	int32 GetCurrentFuelType() const { return mCurrentFuelType; }
	UFUNCTION(BlueprintPure)
	int32 GetSelectedFuelType() const { return mSelectedFuelType; }

	// What the player wants to burn, as long as there is some.

	void GetSupportedConsumableTypes(TArray<TSubclassOf<UQPItemDescriptor>>& out_itemDescriptors) const override;
	TSubclassOf<UQPItemDescriptor> GetSelectedConsumableType() const override;
	void SetSelectedConsumableType(TSubclassOf<UQPItemDescriptor> selectedConsumableType) override;

	/** How many pieces of the present fuel its wearer has. */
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
	/** The selected kind if there is some, else the first of which there is. */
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

	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UQPJetPackFuelParameters>> mAllowedFuelTypes;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mActiveNoise;
	/** Seconds from one noise to the next. */
	UPROPERTY(EditDefaultsOnly)
	float mActiveNoiseFrequency = 0.2f;

	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_CurrentFuel)
	float mCurrentFuel = 0.f;
	/** What its item knows. */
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
