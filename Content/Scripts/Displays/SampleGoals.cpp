#include "SampleGoals.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPSchematicManager.h"
#include "Recipes/QPRecipe.h"

/** Returns true if the machine has at least one connected belt or pipe for each ingredient. */
static bool IsFed(const AQPBuildableManufacturer& machine)
{
	int32 numFeeds = 0;
	machine.ForEachComponent<UQPFactoryConnectionComponent>(false, [&numFeeds](const UQPFactoryConnectionComponent* end)
		{ numFeeds += end->GetDirection() == EFactoryConnectionDirection::FCD_INPUT && end->IsConnected(); });
	machine.ForEachComponent<UQPPipeConnectionComponent>(false, [&numFeeds](const UQPPipeConnectionComponent* end)
		{ numFeeds += end->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER && end->IsConnected(); });
	return numFeeds >= UQPRecipe::GetIngredients(machine.GetCurrentRecipe()).Num();
}

/** Returns true also if the generators have run out of fuel. Otherwise, a goal that players have reached would come back. */
static bool MayHavePower(const AQPBuildableManufacturer& machine)
{
	const UQPPowerConnectionComponent* const socket = machine.FindComponentByClass<UQPPowerConnectionComponent>();
	return machine.HasPower() || !machine.RunsOnPower() || (socket && socket->IsConnected());
}

static bool IsMadeByItself(const AQPBuildableSubsystem& buildables, TSubclassOf<UQPItemDescriptor> product)
{
	TArray<AQPBuildable*> machines;
	buildables.GetTypedBuildable(AQPBuildableManufacturer::StaticClass(), machines);
	return machines.ContainsByPredicate(
		[product](const AQPBuildable* building)
		{
			const AQPBuildableManufacturer& machine = *CastChecked<AQPBuildableManufacturer>(building);
			const TSubclassOf<UQPRecipe> recipe = machine.GetCurrentRecipe();
			return recipe &&
				   UQPRecipe::GetProducts(recipe).ContainsByPredicate(
					   [product](const FItemAmount& item) { return item.ItemClass == product; }) &&
				   IsFed(machine) && MayHavePower(machine);
		});
}

static bool IsDone(const UWorld& world, const FSampleGoal& goal)
{
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(&world);
	const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(&world);
	if ((!goal.Schematic && goal.Buildings.IsEmpty() && !goal.Product) || !schematics || !buildables ||
		(goal.Schematic && !schematics->IsSchematicPurchased(goal.Schematic)) ||
		(goal.Product && !IsMadeByItself(*buildables, goal.Product)))
	{
		return false;
	}
	for (const auto& [type, count] : goal.Buildings)
	{
		TArray<AQPBuildable*> built;
		buildables->GetTypedBuildable(type, built);
		if (built.Num() < count)
		{
			return false;
		}
	}
	return true;
}

const FSampleGoal* USampleGoals::FindNext(const UWorld& world, const UQPGamePhase& phase) const
{
	return Goals.FindByPredicate([&](const FSampleGoal& goal) { return goal.Phase == &phase && !IsDone(world, goal); });
}
