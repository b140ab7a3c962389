#include "Buildables/QPBuildableSpawnStrategy.h"

#include "Buildables/QPBuildable.h"
#include "Cheats/QPTestManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPPowerShardDescriptor.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPPowerConnectionComponent.h"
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

/** Inserts the power shards that the factory needs to run at the speed `potential`. Each slot gets one shard at most. */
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
	UQPPowerConnectionComponent* const own = buildable->FindComponentByClass<UQPPowerConnectionComponent>();
	UQPPowerConnectionComponent* const endless = mAutoSupplyPower ? GetAutoSupplyPowerConnection(buildable) : nullptr;
	if (own && endless)
	{
		own->AddHiddenConnection(endless);
	}
	Super::PostSpawnBuildable(buildable);
}

UQPPowerConnectionComponent* UQPBuildableSpawnStrategy_Factory::GetAutoSupplyPowerConnection(const AQPBuildable* buildable) const
{
	const AQPTestManager* const manager = AQPTestManager::Get(buildable);
	return manager ? manager->GetCheatPowerSourceConnection() : nullptr;
}

void UQPBuildableSpawnStrategy_GeneratorFuel::PostSpawnBuildable(AQPBuildable* buildable)
{
	Super::PostSpawnBuildable(buildable);
	AQPBuildableGeneratorFuel* const generator = Cast<AQPBuildableGeneratorFuel>(buildable);
	AQPTestManager* const manager = AQPTestManager::Get(buildable);
	if (generator && manager && (mAutoSaturatedFuel || mAutoSaturateSupplementalResource || mAutoConsumeOutputs))
	{
		manager->RegisterTestGenerator({generator, mAutoSaturatedFuel, mAutoSaturateSupplementalResource, mAutoConsumeOutputs});
	}
}

UQPPowerConnectionComponent* UQPBuildableSpawnStrategy_GeneratorFuel::GetAutoSupplyPowerConnection(
	const AQPBuildable* buildable) const
{
	const AQPTestManager* const manager = AQPTestManager::Get(buildable);
	return manager ? manager->GetCheatPowerSinkConnection() : nullptr;
}

void UQPBuildableSpawnStrategy_Manufacturer::PostSpawnBuildable(AQPBuildable* buildable)
{
	AQPBuildableManufacturer* const manufacturer = Cast<AQPBuildableManufacturer>(buildable);
	if (manufacturer && mRecipe)
	{
		manufacturer->SetRecipe(mRecipe);
	}
	// Notifies scripts, so the recipe has to be set before.
	Super::PostSpawnBuildable(buildable);
	AQPTestManager* const manager = AQPTestManager::Get(buildable);
	if (manufacturer && manager && (mAutoSaturateInputs || mAutoConsumeOutputs))
	{
		manager->RegisterTestManufacturer({manufacturer, mAutoSaturateInputs, mAutoConsumeOutputs});
	}
}
