#include "Power/QPBuildablePowerBooster.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

AQPBuildablePowerBooster::AQPBuildablePowerBooster(const FObjectInitializer& initializer) : Super(initializer)
{
	mFuelInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("FuelInventory"));
	mFuelInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildablePowerBooster::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePowerBooster, mHasFuelCached);
}

static const TCHAR* const FuelMembers[] = {TEXT("mCurrentFuelBoostPercentage"), TEXT("mCurrentFuelDurationLeft"),
	TEXT("mCurrentFuelDuration"), TEXT("mCurrentFuelClass")};

void AQPBuildablePowerBooster::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildablePowerBooster::StaticClass(), TEXT("mAvailableFuelClasses"));
	for (const TCHAR* const member : FuelMembers)
	{
		out_properties.Emplace(AQPBuildablePowerBooster::StaticClass(), member);
	}
}

void AQPBuildablePowerBooster::MarkFuelDirty()
{
	for (const TCHAR* const member : FuelMembers)
	{
		MarkShownValueDirty(member);
	}
}

void AQPBuildablePowerBooster::BeginPlay()
{
	Super::BeginPlay();
	mFuelInventory->SetReplicationRelevancyOwner(this);
	mFuelInventory->mItemFilter.BindUObject(this, &AQPBuildablePowerBooster::FilterFuelClasses);
	CollectFromBelts();
	if (!HasAuthority() || !mPowerInfo)
	{
		return;
	}
	mPowerInfo->SetBaseProduction(mBasePowerProduction);
	UpdateGivenBoost();
	for (const TSoftClassPtr<UQPItemDescriptorPowerBoosterFuel>& fuel : mDefaultFuelClasses)
	{
		UE_CLOG(!fuel.Get(), LogGame, Warning,
			TEXT("Had to synchronous load fuel class [%s] as it wasn't loaded by schematics yet"), *fuel.ToString());
		if (UClass* const loaded = fuel.LoadSynchronous())
		{
			mAvailableFuelClasses.Add(loaded);
		}
	}
	MarkShownValueDirty(TEXT("mAvailableFuelClasses"));
}

bool AQPBuildablePowerBooster::Factory_HasPower() const
{
	return mPowerInfo && mPowerInfo->IsConnected() && !mPowerInfo->IsFuseTriggered();
}

float AQPBuildablePowerBooster::GetProductionProgress() const
{
	return mCurrentFuelDuration > 0.0001f ? (mCurrentFuelDuration - mCurrentFuelDurationLeft) / mCurrentFuelDuration : 0;
}

bool AQPBuildablePowerBooster::IsValidFuel(TSubclassOf<UQPItemDescriptor> resource) const
{
	return resource &&
		   mAvailableFuelClasses.ContainsByPredicate(
			   [&resource](const TSubclassOf<UQPItemDescriptorPowerBoosterFuel>& fuel) { return resource->IsChildOf(fuel); });
}

bool AQPBuildablePowerBooster::HasFuel() const
{
	if (HasAuthority())
	{
		mHasFuelCached = mCurrentFuelDurationLeft > 0 || !mFuelInventory->IsIndexEmpty(0);
	}
	return mHasFuelCached;
}

// Factory step (on worker threads)

void AQPBuildablePowerBooster::Factory_CollectInput_Implementation()
{
	Factory_CollectInto(mFuelInventory);
}

void AQPBuildablePowerBooster::LoadFuel()
{
	const FInventoryStack stack = mFuelInventory->GetStackFromIndex(0);
	if (stack.HasItems())
	{
		mFuelInventory->RemoveFromIndex(0, 1);
		mCurrentFuelClass = stack.Item.ItemClass.Get();
		mCurrentFuelDuration = mCurrentFuelDurationLeft = UQPItemDescriptorPowerBoosterFuel::GetBoostDuration(mCurrentFuelClass);
		mCurrentFuelBoostPercentage = UQPItemDescriptorPowerBoosterFuel::GetBoostPercentage(mCurrentFuelClass);
	}
}

void AQPBuildablePowerBooster::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	float remaining = dt;
	do
	{
		const float part = FMath::Min(mCurrentFuelDurationLeft, remaining);
		mCurrentFuelDurationLeft -= part;
		remaining -= part;
		// Loads the next cell at once, because the building stops before the next step if there is none.
		if (mCurrentFuelDurationLeft <= 0)
		{
			LoadFuel();
			if (mCurrentFuelDurationLeft <= 0)
			{
				mCurrentFuelClass = nullptr;
				mCurrentFuelBoostPercentage = 0;
				break;
			}
		}
	} while (remaining > 0);
	MarkFuelDirty();
	UpdateGivenBoost();
}

void AQPBuildablePowerBooster::Factory_StopProducing()
{
	Super::Factory_StopProducing();
	UpdateGivenBoost();
}

void AQPBuildablePowerBooster::UpdateGivenBoost()
{
	// A paused building only gives the base boost. A blown fuse does not change the boost.
	mPowerInfo->SetProductionBoostFactor(IsProductionPaused() ? mBaseBoostPercentage : GetBoostPercentage());
}
