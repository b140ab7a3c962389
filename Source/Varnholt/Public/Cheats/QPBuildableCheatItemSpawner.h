#pragma once

#include "HAL/CriticalSection.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableCheatItemSpawner.generated.h"

/** For trying out factories: gives its belts as many items of one kind as they take, or so many a minute, and counts them. */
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
	/** A minute. 0 = no limit. */
	UFUNCTION(BlueprintPure)
	float GetItemRateLimit() const { return mItemRateLimit; }
	/** A second, in the last minute that is over. */
	UFUNCTION(BlueprintPure)
	float GetCurrentItemRate() const { return mCurrentItemRate; }
	/** Since somebody changed its settings. */
	UFUNCTION(BlueprintPure)
	int32 GetTotalItemsSpawned() const { return mTotalItemsSpawned; }
	/** Null for none. */
	UFUNCTION(BlueprintCallable)
	void SetItemDescriptor(TSubclassOf<UQPItemDescriptor> itemDescriptor);
	UFUNCTION(BlueprintCallable)
	void SetItemRateLimit(float itemRateLimit);

	// Factory workers. Several belts may ask at once.

	void Factory_Tick(float dt) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;

protected:
	/** Seconds over which the rate is measured. */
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
