#include "SampleGoals.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPSchematicManager.h"

static bool IsDone(const UWorld& world, const FSampleGoal& goal)
{
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(&world);
	const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(&world);
	if ((!goal.Schematic && goal.Buildings.IsEmpty()) || !schematics || !buildables ||
		(goal.Schematic && !schematics->IsSchematicPurchased(goal.Schematic)))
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
