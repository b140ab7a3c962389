#pragma once

#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPPortableMiner.generated.h"

class AQPPlayerState;
class AQPResourceNode;
class UQPInteractWidget;
class UQPInventoryComponent;
struct FPlayerCustomizationData;

/** A small machine that players place on a resource node and empty by hand. */
UCLASS()
class VARNHOLT_API AQPPortableMiner : public AActor,
									  public IQPUseableInterface,
									  public IQPSaveInterface,
									  public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	AQPPortableMiner();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Server: has to be called before BeginPlay. */
	void SetExtractResourceNode(AQPResourceNode* node) { mExtractResourceNode = node; }
	/** Server only. */
	void SetOwningPlayerState(AQPPlayerState* playerState);

	UFUNCTION(BlueprintPure)
	bool CanProduce() const;
	UFUNCTION(BlueprintPure)
	bool IsProducing() const { return mIsProducing; }
	UFUNCTION(BlueprintPure)
	float GetExtractCycleTime() const { return mExtractCycleTime; }
	/** Progress of the current extraction, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetExtractionProgress() const { return mCurrentExtractProgress; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetOutputInventory() const { return mOutputInventory; }
	/** Items that a player gets in addition to the miner when dismantling it. */
	UFUNCTION(BlueprintCallable)
	void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const;

	bool IsUseable_Implementation() const override { return true; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Add(mClearanceData); }

protected:
	void StartProducing() { mIsProducing = true; }
	void StopProducing() { mIsProducing = false; }
	virtual void TickProducing(float dt);
	UFUNCTION()
	virtual void OnRep_IsProducing() {}
	UFUNCTION()
	void OnRep_OwningPlayerState(AQPPlayerState* previousOwner);
	UFUNCTION()
	void OnPlayerCustomizationDataChanged(const FPlayerCustomizationData& customizationData) { UpdateCustomizationData(); }
	void UpdateCustomizationData();

	/** Time in which one item is extracted at normal extraction speed, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mExtractCycleTime = 1.f;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPResourceNode> mExtractResourceNode;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mOutputInventory;
	UPROPERTY(Replicated)
	float mCurrentExtractProgress = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mInteractWidgetClass;
	/** Number of slots. */
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 1;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_OwningPlayerState)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;
	UPROPERTY(ReplicatedUsing = OnRep_IsProducing)
	bool mIsProducing = false;
	UPROPERTY(EditDefaultsOnly)
	FQPClearanceData mClearanceData;
};
