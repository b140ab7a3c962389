#pragma once

#include "HAL/CriticalSection.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableCheatItemSpawner.generated.h"

/** For testing factories: supplies its belts with items of one kind, and counts them. The rate can be limited. */
UCLASS()
class VARNHOLT_API AQPBuildableCheatItemSpawner : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetItemDescriptor() const { return mItemDescriptor; }
	/** Maximum number of items per minute. 0 for no limit. Only GetCurrentItemRate returns items per second. */
	UFUNCTION(BlueprintPure)
	float GetItemRateLimit() const { return mItemRateLimit; }
	/** Items per second, averaged over the last complete period of mItemRatePeriod seconds. */
	UFUNCTION(BlueprintPure)
	float GetCurrentItemRate() const { return mCurrentItemRate; }
	/** Number of items that were spawned since the settings were last changed. */
	UFUNCTION(BlueprintPure)
	int32 GetTotalItemsSpawned() const { return mTotalItemsSpawned; }
	/** Null to spawn nothing. */
	UFUNCTION(BlueprintCallable)
	void SetItemDescriptor(TSubclassOf<UQPItemDescriptor> itemDescriptor);
	UFUNCTION(BlueprintCallable)
	void SetItemRateLimit(float itemRateLimit);

	// Factory worker threads. Several belts may call these at the same time.

	void Factory_Tick(float dt) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;

protected:
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mItemRatePeriod = 60.f;

private:
	bool Gives(TSubclassOf<UQPItemDescriptor> type) const { return mItemDescriptor && (!type || type == mItemDescriptor); }
	void StartCountingAnew();

	UPROPERTY(SaveGame, Replicated)
	float mItemRateLimit = 0.f;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mItemDescriptor;
	UPROPERTY(SaveGame)
	int32 mTotalItemsSpawned = 0;
	UPROPERTY(SaveGame)
	float mCurrentItemRate = 0.f;
	UPROPERTY(SaveGame)
	int32 mItemsSpawned = 0;
	UPROPERTY(SaveGame)
	float mCurrentPeriodTime = 0.f;
	UPROPERTY(SaveGame)
	float mTimeSinceLastItemSpawn = 0.f;
	FCriticalSection mHandOut;
};
