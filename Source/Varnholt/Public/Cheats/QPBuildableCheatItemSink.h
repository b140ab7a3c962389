#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableCheatItemSink.generated.h"

class UQPFactoryConnectionComponent;

/** For testing factories: consumes everything that its belts bring, and counts it. */
UCLASS()
class VARNHOLT_API AQPBuildableCheatItemSink : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	/** Items per second, measured over mItemRatePeriod. Updated at the end of each period. */
	UFUNCTION(BlueprintPure)
	float GetItemSinkRate() const { return mCurrentItemRate; }
	UFUNCTION(BlueprintPure)
	int32 GetTotalItemsSunk() const { return mTotalItemsSunk; }

	// Called on factory worker threads

	void Factory_Tick(float dt) override;
	/** Takes one item from each belt. */
	void Factory_CollectInput_Implementation() override;

protected:
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mItemRatePeriod = 60.f;

private:
	UPROPERTY(SaveGame)
	int32 mTotalItemsSunk = 0;
	UPROPERTY(SaveGame)
	float mCurrentItemRate = 0.f;
	UPROPERTY(SaveGame)
	int32 mItemsRemoved = 0;
	UPROPERTY(SaveGame)
	float mCurrentPeriodTime = 0.f;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPFactoryConnectionComponent>> mInputConnections;
};
