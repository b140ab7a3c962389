#include "Cheats/QPBuildableCheatItemSpawner.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Misc/ScopeLock.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"

void AQPBuildableCheatItemSpawner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableCheatItemSpawner, mItemRateLimit, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableCheatItemSpawner, mItemDescriptor, pushed);
}

void AQPBuildableCheatItemSpawner::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(StaticClass(), TEXT("mTotalItemsSpawned"));
	out_properties.Emplace(StaticClass(), TEXT("mCurrentItemRate"));
}

void AQPBuildableCheatItemSpawner::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		for (UQPFactoryConnectionComponent* const connection : GetConnectionComponents())
		{
			connection->SetForwardPeekAndGrabToBuildable(true);
		}
	}
}

void AQPBuildableCheatItemSpawner::StartCountingAnew()
{
	mTotalItemsSpawned = 0;
	MarkShownValueDirty(TEXT("mTotalItemsSpawned"));
	MarkShownValueDirty(TEXT("mCurrentItemRate"));
}

void AQPBuildableCheatItemSpawner::SetItemDescriptor(TSubclassOf<UQPItemDescriptor> itemDescriptor)
{
	if (itemDescriptor != mItemDescriptor)
	{
		mItemDescriptor = itemDescriptor;
		MarkChanged(mItemDescriptor);
		StartCountingAnew();
	}
}

void AQPBuildableCheatItemSpawner::SetItemRateLimit(float itemRateLimit)
{
	constexpr float Tolerance = 1e-8f;
	if (FMath::Abs(itemRateLimit - mItemRateLimit) > Tolerance)
	{
		mItemRateLimit = itemRateLimit;
		MarkChanged(mItemRateLimit);
		StartCountingAnew();
	}
}

// Factory worker threads

void AQPBuildableCheatItemSpawner::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	const FScopeLock lock(&mHandOut);
	mCurrentPeriodTime += dt;
	mTimeSinceLastItemSpawn += dt;
	if (mCurrentPeriodTime >= mItemRatePeriod && mCurrentPeriodTime > 0.f)
	{
		mCurrentItemRate = float(mItemsSpawned) / mCurrentPeriodTime;
		mItemsSpawned = 0;
		mCurrentPeriodTime = 0.f;
		MarkShownValueDirty(TEXT("mCurrentItemRate"));
	}
}

bool AQPBuildableCheatItemSpawner::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent*, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	if (Gives(type))
	{
		out_items.Add(FInventoryItem(mItemDescriptor));
		return true;
	}
	return false;
}

bool AQPBuildableCheatItemSpawner::Factory_GrabOutput_Implementation(
	UQPFactoryConnectionComponent*, FInventoryItem& out_item, float&, TSubclassOf<UQPItemDescriptor> type)
{
	constexpr float Minute = 60.f;
	const FScopeLock lock(&mHandOut);
	if (!Gives(type) || (mItemRateLimit > 0.f && mTimeSinceLastItemSpawn < Minute / mItemRateLimit))
	{
		return false;
	}
	out_item = FInventoryItem(mItemDescriptor);
	++mTotalItemsSpawned;
	++mItemsSpawned;
	mTimeSinceLastItemSpawn = 0.f;
	MarkShownValueDirty(TEXT("mTotalItemsSpawned"));
	return true;
}
