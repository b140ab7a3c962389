#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableConveyorBase.generated.h"

class UQPFactoryConnectionComponent;

/** Where a conveyor stands in its line. */
enum EConveyorChainFlags : uint8
{
	CCF_Head = 1,
	CCF_Middle = 2,
	CCF_Tail = 4,
};

/** A belt or lift: moves items from its input end to its output end. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorBase : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorBase();

	/** A line through the wilderness is no base. */
	bool ShouldBeConsideredForBase_Implementation() override { return false; }

	UQPFactoryConnectionComponent* GetConnection0() const { return mConnection0; }
	UQPFactoryConnectionComponent* GetConnection1() const { return mConnection1; }

	/** The line that this conveyor is ticked with; INDEX_NONE while it belongs to none. */
	int32 GetConveyorBucketID() const { return mConveyorBucketID; }
	void SetConveyorBucketID(int32 id) { mConveyorBucketID = id; }
	/** The next one upstream, which is ticked after this. */
	AQPBuildableConveyorBase* GetNextTickConveyor() const { return mNextConveyor; }
	void SetNextTickConveyor(AQPBuildableConveyorBase* conveyor) { mNextConveyor = conveyor; }
	uint8 GetConveyorChainFlags() const { return mConveyorChainFlags; }
	void SetConveyorChainFlags(uint8 flags) { mConveyorChainFlags = flags; }

	/** Nothing on it can move, so its ticks are saved up. */
	virtual bool IsStalled() const { return false; }
	void AddStalledTime(float seconds) { mStalledTime += seconds; }

protected:
	/** Units a second, of items and of whoever stands on it. */
	UPROPERTY(EditDefaultsOnly)
	float mSpeed = 0.f;
	/** The input end. */
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnection0;
	/** The output end. */
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnection1;

	/** Factory time that passed while nothing could move. */
	float mStalledTime = 0.f;

private:
	AQPBuildableConveyorBase* mNextConveyor = nullptr;
	int32 mConveyorBucketID = INDEX_NONE;
	uint8 mConveyorChainFlags = 0;
};
