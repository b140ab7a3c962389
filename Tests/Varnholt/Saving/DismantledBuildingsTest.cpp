#include "AssetRegistry/IAssetRegistry.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Buildables/QPDismantleInterface.h"
#include "Common/QPSaveInterface.h"
#include "Creatures/QPCreature.h"
#include "Engine/Level.h"
#include "Equipment/QPHealthComponent.h"
#include "Progression/QPProjectAssembly.h"
#include "SavedGame.h"
#include "Vehicles/QPVehicle.h"

#include <gtest/gtest.h>

/** Builds one building, vehicle and creature of each type, far apart from each other. */
static TArray<AActor*> BuildAllKinds(FSavedWorld& world)
{
	TSet<FTopLevelAssetPath> names;
	IAssetRegistry::GetChecked().GetDerivedClassNames(
		{AQPBuildable::StaticClass()->GetClassPathName(), AQPVehicle::StaticClass()->GetClassPathName(),
			AQPCreature::StaticClass()->GetClassPathName()},
		names);
	TArray<AActor*> all;
	for (const FTopLevelAssetPath& name : names)
	{
		UClass* const type = name.ToString().StartsWith(TEXT("/Game/")) ? LoadClass<AActor>(nullptr, *name.ToString()) : nullptr;
		if (!type || type->HasAnyClassFlags(CLASS_Abstract))
		{
			continue;
		}
		all.Add(SpawnApart(world, type, all.Num()));
	}
	return all;
}

/** Loads the save, and returns the number of actors of each class that the new world would save. */
static TMap<FString, int32> CountAfterLoad()
{
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=TakenDown"));
	world.Step();
	TMap<FString, int32> numbers;
	for (const AActor* const actor : world->PersistentLevel->Actors)
	{
		// Leaves out AQPProjectAssembly, because that actor is never removed.
		if (IsValid(actor) && actor->Implements<UQPSaveInterface>() && IQPSaveInterface::Execute_ShouldSave(actor) &&
			!actor->IsA<AQPProjectAssembly>())
		{
			++numbers.FindOrAdd(actor->GetClass()->GetName());
		}
	}
	return numbers;
}

TEST(DismantledBuildings, AreNotInTheNextSave)
{
	TMap<FString, int32> numbers[2];
	for (const bool isBuilt : {false, true})
	{
		{
			FSavedWorld world(TEXT("FlatGround"));
			world.Step();
			const TArray<TWeakObjectPtr<AActor>> built(isBuilt ? BuildAllKinds(world) : TArray<AActor*>());
			EXPECT_EQ(isBuilt, built.Num() > 120);
			world.Step(1.f / 32, 8);
			TArray<AActor*> all;
			for (const TWeakObjectPtr<AActor>& actor : built)
			{
				if (actor.IsValid())
				{
					all.Add(actor.Get());
				}
			}
			FDismantleHelpers::AddChildren(all);
			for (AActor* const actor : all)
			{
				if (AQPCreature* const creature = Cast<AQPCreature>(actor))
				{
					creature->GetHealthComponent()->Kill();
				}
				else if (IsValid(actor))
				{
					IQPDismantleInterface::Execute_Dismantle(actor);
				}
			}
			world.Step(1.f / 32);
			world.Save(TEXT("TakenDown"));
		}
		numbers[isBuilt] = CountAfterLoad();
	}
	for (const auto& [name, number] : numbers[true])
	{
		EXPECT_EQ(numbers[false].FindRef(name), number) << name;
	}
}
