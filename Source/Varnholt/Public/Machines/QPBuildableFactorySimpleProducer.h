#pragma once

#include "Common/QPEvents.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableFactorySimpleProducer.generated.h"

/** Produces one kind of item at a fixed interval. Some classes do so only during a seasonal event. */
UCLASS()
class VARNHOLT_API AQPBuildableFactorySimpleProducer : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	/** True if the building does not depend on a seasonal event, or if its event was active when play began. */
	UFUNCTION(BlueprintPure)
	bool IsEventValid() const { return mIsEventValid; }

	// Called on the worker threads of the factory tick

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
	/** Seasonal event during which the building produces. If EV_None, the building always produces. */
	UPROPERTY(EditDefaultsOnly)
	EEvents mEventType = EEvents::EV_None;

private:
	bool HasItem() const { return mIsEventValid && mItemType && mTimeSinceLastItem > mTimeToProduceItem; }

	float mTimeSinceLastItem = 0;
	bool mIsEventValid = true;
};
