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
	/** The key is held, and nothing is in the way. */
	Engaged,
	Sawing
};

/** What the item of a chainsaw remembers. */
USTRUCT()
struct VARNHOLT_API FQPChainsawItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	float EnergyStored = 0.f;
};

/**
 * Cuts down the trees and bushes that its player looks at, and gives what they are worth. It burns fuel out of the player's pockets.
 *
 * The player's own machine sees what there is to cut, and says when it falls. The server burns the fuel, and looks whether the player
 * can have cut that. All others only see the state.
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
	/** An actor that can be cut down now. */
	static bool IsChainsawable(const AActor* actor);

	UFUNCTION(BlueprintPure)
	EQPChainsawState GetChainsawState() const { return mChainsawState; }
	UFUNCTION(BlueprintPure)
	bool IsSpinningUp() const { return mChainsawState == EQPChainsawState::SpinningUp; }
	UFUNCTION(BlueprintPure)
	bool IsSawEngaged() const { return mChainsawState == EQPChainsawState::Engaged || IsSawing(); }
	UFUNCTION(BlueprintPure)
	bool IsSawing() const { return mChainsawState == EQPChainsawState::Sawing; }
	/** Until it falls, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float SawProgress() const { return mSawingProgress / mSawDownTreeTime; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetFuelClass() const { return mFuelClass; }
	UFUNCTION(BlueprintPure)
	bool HasAnyFuel() const;
	bool IsAOEOn() const { return mIsAOEOn; }
	/** Whether what stands around a tree goes with it. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleAOE(bool isOn);

protected:
	void AddEquipmentActionBindings() override;
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UFUNCTION(BlueprintNativeEvent)
	void OnChainsawStateTransition(EQPChainsawState oldState);
	virtual void OnChainsawStateTransition_Implementation(EQPChainsawState oldState);
	/** Whether it may be used by now. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsSpinningUpTransitionFinished() const;
	virtual bool IsSpinningUpTransitionFinished_Implementation() const { return true; }

private:
	/** What the player looks at: a plant, or an actor without an index. */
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
	/** Server: whether the player can have cut anything there. The next one takes its time again. */
	bool CanHaveCut(const FVector& location);
	void RemoveCollateralFoliage(const FVector& location, TArray<FPickedUpInstance>& out_pickups);
	/** What finds no room falls down. */
	void Give(TArray<FInventoryStack> stacks, const FVector& location);
	void Input_Toggle(const FInputActionValue& actionValue);

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mFuelClass;
	/** In a second. */
	UPROPERTY(EditDefaultsOnly)
	float mEnergyConsumption = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mSawDownTreeTime = 2.f;
	/** How far around a tree the others go with it. */
	UPROPERTY(EditDefaultsOnly)
	float mCollateralPickupRadius = 200.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mChainsawNoise;

	UPROPERTY(SaveGame, Replicated)
	bool mIsAOEOn = false;
	/** Left of the last piece of fuel. */
	UPROPERTY(SaveGame, Replicated)
	float mEnergyStored = 0.f;
	/** Its own player decides. */
	UPROPERTY(ReplicatedUsing = OnRep_ChainsawState)
	EQPChainsawState mChainsawState = EQPChainsawState::None;
	/** Server: there was fuel in the last frame. */
	bool mIsFuelled = false;
	/** Server: when the next one can fall, in seconds of the world. */
	double mNextCutTime = 0.;
	/** Seconds. */
	float mSawingProgress = 0.f;
	UPROPERTY()
	TObjectPtr<USceneComponent> mSawingComponent;
	int32 mSawingInstanceIndex = INDEX_NONE;
};
