#include "Buildables/QPBuildableSpawnStrategy.h"

#include "Buildables/QPBuildable.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPPowerShardDescriptor.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"

void UQPBuildableSpawnStrategy::PreSpawnBuildable(AQPBuildable* buildable)
{
	if (mBuiltWithRecipe)
	{
		buildable->SetBuiltWithRecipe(mBuiltWithRecipe);
	}
	if (mPlayBuildEffect)
	{
		buildable->PlayBuildEffects(buildable);
	}
	K2_PreSpawnBuildable(buildable);
}

bool UQPBuildableSpawnStrategy_Factory::IsCompatibleWith(AQPBuildable* buildable) const
{
	return Cast<AQPBuildableFactory>(buildable) && Super::IsCompatibleWith(buildable);
}

/** As many as the speed takes, one to a slot. */
static void InsertShards(const AQPBuildableFactory& factory, TSubclassOf<UQPPowerShardDescriptor> shard, float potential)
{
	UQPInventoryComponent* const inventory = factory.GetPotentialInventory();
	const float boost = UQPPowerShardDescriptor::GetBoostValue(shard);
	if (!inventory || boost <= 0)
	{
		return;
	}
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(factory.GetWorld()))
	{
		unlocks->UnlockBuildOverclock();
	}
	const int32 count = FMath::CeilToInt((potential - factory.GetMaxPotential()) / boost);
	for (int32 slot = 0; slot < FMath::Min(count, inventory->GetSizeLinear()); ++slot)
	{
		inventory->AddStackToIndex(slot, FInventoryStack(1, shard));
	}
}

void UQPBuildableSpawnStrategy_Factory::PostSpawnBuildable(AQPBuildable* buildable)
{
	AQPBuildableFactory* const factory = Cast<AQPBuildableFactory>(buildable);
	if (!factory)
	{
		return;
	}
	if (!FMath::IsNearlyEqual(factory->GetCurrentPotential(), mPotentialOverride) && mPotentialPowerShardClass &&
		UQPPowerShardDescriptor::GetPowerShardType(mPotentialPowerShardClass) == EPowerShardType::PST_Overclock)
	{
		InsertShards(*factory, mPotentialPowerShardClass, mPotentialOverride);
		factory->SetPendingPotential(mPotentialOverride);
	}
	if (mPauseProduction)
	{
		factory->SetIsProductionPaused(true);
	}
	Super::PostSpawnBuildable(buildable);
}

void UQPBuildableSpawnStrategy_Manufacturer::PostSpawnBuildable(AQPBuildable* buildable)
{
	Super::PostSpawnBuildable(buildable);
	AQPBuildableManufacturer* const manufacturer = Cast<AQPBuildableManufacturer>(buildable);
	if (manufacturer && mRecipe)
	{
		manufacturer->SetRecipe(mRecipe);
	}
}
