#include "Cheats/QPBuildableCheatItemSink.h"

#include "Conveyors/QPFactoryConnectionComponent.h"

void AQPBuildableCheatItemSink::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(StaticClass(), TEXT("mTotalItemsSunk"));
	out_properties.Emplace(StaticClass(), TEXT("mCurrentItemRate"));
}

void AQPBuildableCheatItemSink::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		mInputConnections.Append(GetConnectionComponents());
	}
}

void AQPBuildableCheatItemSink::Factory_CollectInput_Implementation()
{
	for (UQPFactoryConnectionComponent* const connection : mInputConnections)
	{
		FInventoryItem item;
		float offset = 0.f;
		if (connection->Factory_GrabOutput(item, offset))
		{
			++mTotalItemsSunk;
			++mItemsRemoved;
			MarkShownValueDirty(TEXT("mTotalItemsSunk"));
		}
	}
}

void AQPBuildableCheatItemSink::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	mCurrentPeriodTime += dt;
	if (mCurrentPeriodTime >= mItemRatePeriod && mCurrentPeriodTime > 0.f)
	{
		mCurrentItemRate = float(mItemsRemoved) / mCurrentPeriodTime;
		mItemsRemoved = 0;
		mCurrentPeriodTime = 0.f;
		MarkShownValueDirty(TEXT("mCurrentItemRate"));
	}
}
