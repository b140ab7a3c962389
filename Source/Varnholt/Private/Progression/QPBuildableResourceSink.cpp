#include "Progression/QPBuildableResourceSink.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "VarnholtLog.h"

AQPBuildableResourceSink::AQPBuildableResourceSink()
{
	mCouponInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("CouponInventory"));
	mCouponInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableResourceSink::BeginPlay()
{
	Super::BeginPlay();
	mCouponInventory->SetDefaultSize(1);
	mCouponInventory->SetReplicationRelevancyOwner(this);
	if (!HasAuthority())
	{
		return;
	}
	mResourceSinkSubsystem = AQPResourceSinkSubsystem::Get(GetWorld());
	check(mResourceSinkSubsystem);
	mCouponClass = mResourceSinkSubsystem->GetCouponClass();
	if (mCouponClass)
	{
		mCouponInventory->SetAllowedItemOnIndex(0, mCouponClass);
	}
	UE_CLOG(!mCouponClass, LogResourceSink, Warning, TEXT("Couldn't get coupon class from resource sink subsystem"));
	CollectFromBelts();
}

void AQPBuildableResourceSink::Factory_CollectInput_Implementation()
{
	bool isRefused = false;
	for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
	{
		connection->Factory_TakeOffered(
			[&](const FInventoryItem& item)
			{
				isRefused = !mResourceSinkSubsystem->IsAccepted_ThreadSafe(item.GetItemClass());
				return !isRefused;
			},
			[this](const FInventoryItem& item)
			{
				mResourceSinkSubsystem->AddPoints_ThreadSafe(item.GetItemClass());
				mProducingTimer = mProcessingTime;
			});
		if (isRefused)
		{
			return;
		}
	}
}

void AQPBuildableResourceSink::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	mProducingTimer = FMath::Max(mProducingTimer - dt, 0.f);
}

// Coupons

int32 AQPBuildableResourceSink::ClaimCoupons(int32 numCoupons)
{
	if (!HasAuthority() || !IsValid(mCouponInventory.Get()) || !mCouponClass || numCoupons <= 0)
	{
		return 0;
	}
	int32 room = UQPItemDescriptor::GetStackSize(mCouponClass);
	const FInventoryStack& printed = mCouponInventory->GetStackFromIndex(0);
	if (printed.HasItems())
	{
		const bool isSame = printed.Item.GetItemClass() == mCouponClass;
		UE_CLOG(!isSame, LogResourceSink, Warning, TEXT("Can't print coupons because inventory has items of different class"));
		room = isSame ? room - printed.NumItems : 0;
	}
	const int32 count = mResourceSinkSubsystem->RemoveResourceSinkCoupons(FMath::Min(room, numCoupons));
	if (count > 0)
	{
		mCouponInventory->AddStackToIndex(0, FInventoryStack(count, mCouponClass));
	}
	return count;
}

void AQPBuildableResourceSink::ReturnUnclaimedCoupons()
{
	if (!HasAuthority() || !IsValid(mCouponInventory.Get()) || !mResourceSinkSubsystem)
	{
		return;
	}
	const int32 count = mCouponInventory->GetNumItems(mCouponClass);
	if (count > 0)
	{
		mResourceSinkSubsystem->AddResourceSinkCoupons(count, false, ECouponSource::CS_None);
		mCouponInventory->Empty();
	}
}

void AQPBuildableResourceSink::GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const
{
	Super::GetDismantleInventoryReturns(out_returns);
	out_returns.RemoveAll(
		[this](const FInventoryStack& stack) { return mCouponClass && stack.Item.GetItemClass() == mCouponClass; });
}

void AQPBuildableResourceSink::Dismantle_Implementation()
{
	// Has to be called first, because the base class empties the inventories.
	ReturnUnclaimedCoupons();
	Super::Dismantle_Implementation();
}

void AQPBuildableResourceSink::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	// The price of a blueprint does not include coupons.
	mCouponInventory->Empty();
}

void AQPBuildableResourceSink::Destroyed()
{
	ReturnUnclaimedCoupons();
	Super::Destroyed();
}
