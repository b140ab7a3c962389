// Saving buildings as a blueprint, and its cost

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Misc/EngineVersion.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Saving/BlueprintArchiveProxies.h"
#include "Saving/QPSaveSession.h"
#include "Saving/SaveCustomVersion.h"
#include "Serialization/MemoryWriter.h"
#include "VarnholtLog.h"

static void SetUpWriter(FArchive& archive)
{
	archive.ArIsSaveGame = true;
	archive.SetCustomVersion(FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, TEXT("SaveVersion"));
}

FBlueprintHeader AQPBlueprintSubsystem::WriteBlueprintToArchive(const FBlueprintRecord& record, const FTransform& origin,
	const TArray<AQPBuildable*>& buildables, const FIntVector& dimensions)
{
	TArray<AQPBuildable*> buildings = buildables;
	buildings.RemoveAll([](const AQPBuildable* buildable) { return !IsValid(buildable); });

	mStoredBlueprintData = FBlueprintSaveData();
	mStoredHash.Reset();
	FBlueprintHeader& header = mStoredBlueprintData.Header;
	header.BlueprintName = SanitizeBlueprintFileName(record.BlueprintName);
	header.SaveVersion = FSaveCustomVersion::LatestVersion;
	header.BuildVersion = int32(FEngineVersion::Current().GetChangelist());
	header.Dimensions = dimensions;
	TArray<FItemAmount> cost;
	CalculateBlueprintCost(buildings, cost);
	for (const FItemAmount& amount : cost)
	{
		header.Cost.Add({amount.ItemClass, amount.Amount});
	}
	for (const AQPBuildable* const building : buildings)
	{
		const TSubclassOf<UQPRecipe> recipe = building->GetBuiltWithRecipe();
		header.RecipeObjectRefs.AddUnique(FObjectReferenceDisc(recipe.Get()));
		if (recipe)
		{
			header.Recipes.AddUnique(recipe);
		}
	}

	TArray<UObject*> objects;
	CollectObjects(buildings, objects);
	for (UObject* const object : objects)
	{
		IQPSaveInterface::Execute_PreSaveGame(object, header.SaveVersion, header.BuildVersion);
	}
	for (AQPBuildable* const building : buildings)
	{
		building->PreSerializedToBlueprint();
	}
	FMemoryWriter tocWriter(mStoredBlueprintData.TOCBlob, true);
	FMemoryWriter dataWriter(mStoredBlueprintData.DataBlob, true);
	SetUpWriter(tocWriter);
	SetUpWriter(dataWriter);
	FBlueprintArchiveObjectTOCProxy toc(tocWriter, GetWorld(), origin);
	FBlueprintArchiveObjectDataProxy data(dataWriter, GetWorld());
	toc << objects;
	data << objects;
	for (AQPBuildable* const building : buildings)
	{
		building->PostSerializedToBlueprint();
	}
	for (UObject* const object : objects)
	{
		IQPSaveInterface::Execute_PostSaveGame(object, header.SaveVersion, header.BuildVersion);
	}
	UE_LOG(LogGame, Log, TEXT("Total Toc and Data size: %i"),
		mStoredBlueprintData.TOCBlob.Num() + mStoredBlueprintData.DataBlob.Num());
	return WriteBlueprintToDisk(record) ? header : FBlueprintHeader();
}

void AQPBlueprintSubsystem::CollectObjects(const TArray<AQPBuildable*>& buildables, TArray<UObject*>& out_objects) const
{
	// Adds the buildings that are dismantled together with `buildables`. AddChildren also finds vehicles, which do not belong in a
	// blueprint.
	TArray<AActor*> actors(buildables);
	FDismantleHelpers::AddChildren(actors);
	actors.RemoveAll([](const AActor* actor) { return !actor->IsA<AQPBuildable>(); });
	const TSet<AActor*> captured(actors);
	// CollectObjects also returns components of other buildings if the saved buildings refer to them. Removes these components.
	UQPSaveSession::CollectObjects(
		TArray<ULevel*>(GetWorld()->GetLevels()), {AActor::StaticClass()}, TArray<UObject*>(actors), out_objects);
	out_objects.RemoveAll([&captured](const UObject* object)
		{ return !object->IsA<AActor>() && !captured.Contains(object->GetTypedOuter<AActor>()); });
}

void AQPBlueprintSubsystem::CalculateBlueprintCost(const TArray<AQPBuildable*>& buildables, TArray<FItemAmount>& out_cost) const
{
	// The cost equals the refund, so that players neither gain nor lose items by placing and dismantling a blueprint.
	TArray<FInventoryStack> refund;
	FDismantleHelpers::AppendRefunds(TArray<AActor*>(buildables), false, refund);
	FDismantleHelpers::AppendAmounts(refund, out_cost);
	CalculateBlueprintCustomizationCost(buildables, out_cost);
	UQPInventoryLibrary::ConsolidateItemsAmount(out_cost);
}

void AQPBlueprintSubsystem::CalculateBlueprintCustomizationCost(
	const TArray<AQPBuildable*>& buildables, TArray<FItemAmount>& out_cost) const
{
	TMap<const UClass*, int32> uses;
	for (AQPBuildable* const buildable : buildables)
	{
		if (!IsValid(buildable))
		{
			continue;
		}
		const FFactoryCustomizationData& data = buildable->GetCustomizationData_Native();
		for (const UClass* const descriptor : {data.SkinDesc.Get(), data.PatternDesc.Get(), data.SwatchDesc.Get()})
		{
			if (descriptor)
			{
				++uses.FindOrAdd(descriptor);
			}
		}
	}
	TArray<TSubclassOf<UQPCustomizationRecipe>> recipes;
	if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld()))
	{
		manager->GetAllAvailableCustomizationRecipes(recipes);
	}
	for (const TSubclassOf<UQPCustomizationRecipe>& recipe : recipes)
	{
		// If several recipes lead to the same customization, only the first recipe is counted.
		int32 count = 0;
		if (uses.RemoveAndCopyValue(UQPCustomizationRecipe::GetCustomizationDescriptor(recipe).Get(), count))
		{
			for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(recipe.Get()))
			{
				out_cost.Emplace(ingredient.ItemClass, ingredient.Amount * count);
			}
		}
	}
}
