#pragma once

#include "Environment/QPEvents.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableFactorySimpleProducer.generated.h"

/** Hands out one kind of item, every so often. Some do so only while a seasonal event is on. */
UCLASS()
class VARNHOLT_API AQPBuildableFactorySimpleProducer : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	/** Asked once, when it begins to play. */
	UFUNCTION(BlueprintPure)
	bool IsEventValid() const { return mIsEventValid; }

	// Factory workers.

	void Factory_Tick(float dt) override;
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mItemType;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeToProduceItem = 0;
	/** None: always. */
	UPROPERTY(EditDefaultsOnly)
	EEvents mEventType = EEvents::EV_None;

private:
	bool HasItem() const { return mIsEventValid && mItemType && mTimeSinceLastItem > mTimeToProduceItem; }

	float mTimeSinceLastItem = 0;
	bool mIsEventValid = true;
};
