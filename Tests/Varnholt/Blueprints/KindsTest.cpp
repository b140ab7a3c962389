#include "AssetRegistry/IAssetRegistry.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Components/SplineComponent.h"
#include "Containers/StringConv.h"
#include "DrawnFactory.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "TestWorld.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDroneStationInfo.h"

#include <gtest/gtest.h>

/** Expects the ends of the copy where the original's would be if the whole room had moved. */
static void ExpectSameEnds(const AQPBuildable& original, const AQPBuildable& copy, const FTransform& place)
{
	TArray<UQPConnectionComponent*> ends;
	original.GetComponents(ends);
	for (const UQPConnectionComponent* const end : ends)
	{
		const UQPConnectionComponent* const other = FindObject<UQPConnectionComponent>(&copy, *end->GetName());
		ASSERT_TRUE(other) << TCHAR_TO_UTF8(*end->GetName());
		const FVector wanted =
			place.TransformPosition(FDrawnFactory::Origin.InverseTransformPosition(end->GetComponentLocation()));
		EXPECT_TRUE(other->GetComponentLocation().Equals(wanted, 1))
			<< TCHAR_TO_UTF8(*end->GetName()) << " at " << TCHAR_TO_UTF8(*other->GetComponentLocation().ToCompactString())
			<< " instead of " << TCHAR_TO_UTF8(*wanted.ToCompactString());
	}
}

/** Returns the classes of the sample game that are derived from `base`. */
static TArray<UClass*> LoadKinds(UClass* base)
{
	TSet<FTopLevelAssetPath> names;
	IAssetRegistry::GetChecked().GetDerivedClassNames({base->GetClassPathName()}, names);
	TArray<UClass*> kinds;
	for (const FTopLevelAssetPath& name : names)
	{
		UClass* const type = name.ToString().StartsWith(TEXT("/Game/")) ? LoadClass<UObject>(nullptr, *name.ToString()) : nullptr;
		if (type && !type->HasAnyClassFlags(CLASS_Abstract))
		{
			kinds.Add(type);
		}
	}
	return kinds;
}

/** Puts as many items as possible into a building. */
static void Fill(const AQPBuildable& building, const TArray<UClass*>& items)
{
	building.ForEachComponent<UQPInventoryComponent>(false,
		[&items](UQPInventoryComponent* inventory)
		{
			for (int32 slot = 0; slot < inventory->GetSizeLinear(); ++slot)
			{
				for (int32 index = 0; index < items.Num() && inventory->IsIndexEmpty(slot); ++index)
				{
					const TSubclassOf<UQPItemDescriptor> item = items[(index + slot) % items.Num()];
					if (inventory->IsItemAllowed(item, slot))
					{
						inventory->AddStackToIndex(slot, FInventoryStack(UQPItemDescriptor::GetStackSize(item), item), true);
					}
				}
			}
		});
}

/** Every type of building can be drawn, built elsewhere, and drawn again from there. */
TEST(BlueprintContents, SupportEveryBuildingType)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	const FTransform place(FRotator(0, 90, 0), FVector(0, 40000, 100));
	const auto countActors = [&world]
	{
		TMap<FString, int32> actors;
		for (TActorIterator<AActor> it(world); it; ++it)
		{
			if (it->GetIsReplicated())
			{
				++actors.FindOrAdd(it->GetClass()->GetName());
			}
		}
		return actors;
	};
	const TArray<UClass*> items =
		LoadKinds(UQPItemDescriptor::StaticClass())
			.FilterByPredicate([](UClass* item) { return UQPItemDescriptor::GetForm(item) == EResourceForm::RF_SOLID; });
	int32 numKinds = 0;
	for (UClass* const type : LoadKinds(AQPBuildable::StaticClass()))
	{
		if (!blueprints.IsAllowedInBlueprintDesigner(type) || type->IsChildOf<AQPBuildableBlueprintDesigner>())
		{
			continue;
		}
		SCOPED_TRACE(TCHAR_TO_UTF8(*type->GetName()));
		const TMap<FString, int32> before = countActors();
		AQPBuildableBlueprintDesigner* const designer =
			world->SpawnActor<AQPBuildableBlueprintDesigner>(FDrawnFactory::Origin.GetLocation(), FRotator::ZeroRotator);
		const FTransform at(FDrawnFactory::Origin.TransformPosition(FVector(300, 100, 50)));
		AQPBuildable* const original = world->SpawnActorDeferred<AQPBuildable>(type, at);
		original->SetInsideBlueprintDesigner(designer);
		if (IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(original))
		{
			const FVector way(1500, 0, 0);
			*line->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
		}
		original->FinishSpawning(at);
		const TWeakObjectPtr<AQPBuildable> there = original;
		world.Step();
		if (!there.IsValid() || original->GetIsDismantled())
		{
			// This building cannot stand alone, like the lever of a switch.
			designer->Destroy();
			continue;
		}

		++numKinds;
		Fill(*original, items);
		FBlueprintRecord record;
		record.BlueprintName = type->GetName();
		FBlueprintHeader header =
			blueprints.WriteBlueprintToArchive(record, FDrawnFactory::Origin, {original}, FIntVector(4, 4, 4));
		ASSERT_TRUE(header.IsValid());
		UQPBlueprintDescriptor* const descriptor = blueprints.StoreBlueprintDescriptor(record, header);
		TArray<AQPBuildable*> copies;
		ASSERT_TRUE(blueprints.LoadStoredBlueprint(descriptor, place, copies, false, designer));
		ASSERT_FALSE(copies.IsEmpty());
		copies[0]->ForEachComponent<UQPInventoryComponent>(false,
			[descriptor](const UQPInventoryComponent* inventory)
			{
				TArray<FInventoryStack> stacks;
				inventory->GetInventoryStacks(stacks);
				for (const FInventoryStack& stack : stacks)
				{
					const TSubclassOf<UQPItemDescriptor> item = stack.Item.GetItemClass();
					EXPECT_GE(FItemAmount::GetAmountFromItemAmounts(descriptor->GetCost(), item), inventory->GetNumItems(item))
						<< "the price does not include " << TCHAR_TO_UTF8(*item->GetName());
				}
			});
		EXPECT_EQ(copies[0]->GetClass(), type);
		EXPECT_TRUE(copies[0]->GetActorLocation().Equals(place.TransformPosition(FVector(300, 100, 50)), 0.1));
		ExpectSameEnds(*original, *copies[0], place);
		world.Step();
		header = blueprints.WriteBlueprintToArchive(record, place, copies, FIntVector(4, 4, 4));
		EXPECT_TRUE(header.IsValid());
		TArray<AQPBuildable*> seen;
		EXPECT_TRUE(blueprints.LoadStoredBlueprint(descriptor, FTransform::Identity, seen, true));
		EXPECT_EQ(seen.Num(), copies.Num());
		EXPECT_TRUE(seen.IsEmpty() || seen[0]->GetActorLocation().Equals(FVector(300, 100, 50), 0.1));
		if (!seen.IsEmpty() && seen[0]->Implements<UQPSplineBuildableInterface>())
		{
			// Other buildings may place their ends only when they begin to play.
			ExpectSameEnds(*original, *seen[0], FTransform::Identity);
		}

		TArray<AActor*> going = TArray<AActor*>(copies);
		going.Add(original);
		FDismantleHelpers::AddChildren(going);
		for (AActor* const building : going)
		{
			IQPDismantleInterface::Execute_Dismantle(building);
		}
		designer->Destroy();
		world.Step(0.5f, 8);
		for (const auto& [kind, count] : countActors())
		{
			EXPECT_EQ(count, before.FindRef(kind)) << TCHAR_TO_UTF8(*kind);
		}
	}
	EXPECT_GT(numKinds, 100);
	world.StepUntil([] { return false; }, 5, 0.1f);
	for (const AInfo* const info : TActorRange<AInfo>(world))
	{
		// The replicated info actor of a station is destroyed with it.
		EXPECT_FALSE(info->IsA<AQPDockingStationInfo>() || info->IsA<AQPDroneStationInfo>()) << info->GetName();
	}
}
