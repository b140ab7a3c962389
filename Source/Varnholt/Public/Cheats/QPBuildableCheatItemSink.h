#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableCheatItemSink.generated.h"

class UQPFactoryConnectionComponent;

/** For trying out factories: swallows whatever its belts bring, and counts it. */
UCLASS()
class VARNHOLT_API AQPBuildableCheatItemSink : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	/** A second, in the last minute that is over. */
	UFUNCTION(BlueprintPure)
	float GetItemSinkRate() const { return mCurrentItemRate; }
	UFUNCTION(BlueprintPure)
	int32 GetTotalItemsSunk() const { return mTotalItemsSunk; }

	// Factory workers.

	void Factory_Tick(float dt) override;
	/** One from each belt. */
	void Factory_CollectInput_Implementation() override;

protected:
	/** Seconds over which the rate is measured. */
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
