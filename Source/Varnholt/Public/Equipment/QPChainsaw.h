#pragma once

#include "Environment/Foliage/QPFoliageRecords.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Equipment/QPEquipment.h"
#include "QPChainsaw.generated.h"

class AQPFoliagePickup;
class UQPNoise;
class USceneComponent;

UENUM(BlueprintType)
enum class EQPChainsawState : uint8
{
	None,
	SpinningUp,
	Idle,
	/** The player holds the fire key, but there is nothing to cut. */
	Engaged,
	Sawing
};

USTRUCT()
struct VARNHOLT_API FQPChainsawItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float EnergyStored = 0.f;
};

/**
 * Cuts down the trees and bushes that the player looks at, and gives the player their items. Uses fuel from the player's inventory.
 *
 * The player's computer finds the plant and reports the cut. The server checks the cut and uses up the fuel. The other clients only show
 * the chainsaw.
 */
UCLASS()
class VARNHOLT_API AQPChainsaw : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPChainsaw();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Tick(float dt) override;
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void DisableEquipment() override;
	FQPDynamicStruct SaveToItemState_Implementation() const override;
	void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) override;

	UFUNCTION(BlueprintPure)
	static bool DoesPlayerHaveChainsawEquipped(const AQPCharacterPlayer* player);
	/** Returns true for an actor that can be cut down now. */
	static bool IsChainsawable(const AActor* actor);

	UFUNCTION(BlueprintPure)
	EQPChainsawState GetChainsawState() const { return mChainsawState; }
	UFUNCTION(BlueprintPure)
	bool IsSpinningUp() const { return mChainsawState == EQPChainsawState::SpinningUp; }
	UFUNCTION(BlueprintPure)
	bool IsSawEngaged() const { return mChainsawState == EQPChainsawState::Engaged || IsSawing(); }
	UFUNCTION(BlueprintPure)
	bool IsSawing() const { return mChainsawState == EQPChainsawState::Sawing; }
	/** Progress until the target falls, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float SawProgress() const { return mSawDownTreeTime > 0.f ? mSawingProgress / mSawDownTreeTime : 0.f; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetFuelClass() const { return mFuelClass; }
	UFUNCTION(BlueprintPure)
	bool HasAnyFuel() const;
	bool IsAOEOn() const { return mIsAOEOn; }
	/** Sets whether plants around the target are cut, too. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleAOE(bool isOn);

protected:
	void AddEquipmentActionBindings() override;
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UFUNCTION(BlueprintNativeEvent)
	void OnChainsawStateTransition(EQPChainsawState oldState);
	virtual void OnChainsawStateTransition_Implementation(EQPChainsawState oldState);
	/** Returns true if the saw has finished starting up and can cut. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsSpinningUpTransitionFinished() const;
	virtual bool IsSpinningUpTransitionFinished_Implementation() const { return true; }

private:
	/** Target that the player looks at: an instance of a plant, or an actor. For an actor, Instance is INDEX_NONE. */
	struct FTarget
	{
		USceneComponent* Component = nullptr;
		int32 Instance = INDEX_NONE;
		FTransform Transform;
	};

	UFUNCTION(Server, Reliable)
	void Server_TransitionToNewState(EQPChainsawState newState);
	UFUNCTION(Server, Reliable)
	void Server_RemoveChainsawableObject(AActor* object);
	UFUNCTION(Server, Reliable)
	void Server_RemoveFoliageInstance(const FFoliageInstanceStableId& stableId);
	UFUNCTION(NetMulticast, Unreliable)
	void BroadcastPickup(const TArray<FPickedUpInstance>& pickups, AQPFoliagePickup* instigatorPlayer);
	UFUNCTION()
	void OnRep_ChainsawState(EQPChainsawState oldState);

	void TransitionToNewState(EQPChainsawState newState);
	void StartSawing();
	void StopSawing();
	void ForgetTarget();
	FTarget FindTarget() const;
	void ShowTarget(const FTarget& target);
	void Saw(const FTarget& target, float dt);
	void CutDown(const FTarget& target);
	bool ConsumeFuel(float dt);
	/** Server: checks a cut reported by the client. If it is possible, returns true and starts the waiting time until the next cut. */
	bool CanHaveCut(const FVector& location);
	void RemoveCollateralFoliage(const FVector& location, TArray<FPickedUpInstance>& out_pickups);
	/** Adds the stacks to the player's inventory. Items that do not fit are dropped. */
	void Give(TArray<FInventoryStack> stacks, const FVector& location);
	void Input_Toggle(const FInputActionValue& actionValue);

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mFuelClass;
	/** Energy used per second. */
	UPROPERTY(EditDefaultsOnly)
	float mEnergyConsumption = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mSawDownTreeTime = 2.f;
	/** Radius around the target in which other plants are cut, too, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mCollateralPickupRadius = 200.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mChainsawNoise;

	UPROPERTY(SaveGame, Replicated)
	bool mIsAOEOn = false;
	/** Energy left from the last fuel item. */
	UPROPERTY(SaveGame, Replicated)
	float mEnergyStored = 0.f;
	/** Set by the player's computer, and replicated to all other clients. */
	UPROPERTY(ReplicatedUsing = OnRep_ChainsawState)
	EQPChainsawState mChainsawState = EQPChainsawState::None;
	/** Server: true if there was fuel in the last frame. */
	bool mIsFuelled = false;
	/** Server: earliest time of the next cut, as world time in seconds. */
	double mNextCutTime = 0.;
	/** Seconds spent on the current target. */
	float mSawingProgress = 0.f;
	UPROPERTY()
	TObjectPtr<USceneComponent> mSawingComponent;
	int32 mSawingInstanceIndex = INDEX_NONE;
};
