#include "BuildingPlayers.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "ContentBench.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "FactoryTick/QPFactoryStats.h"
#include "TransportWorld.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

using BuiltTrucks = FBuildingPlayersTest;
using Carts = FTransportWorldTest;
using SimulatedTrucks = FTransportWorldTest;

TEST_F(BuiltTrucks, CanBePaintedCopiedDismantledAndRefunded)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildTruck"));
	GivePrice(TEXT("Ann"), recipe);
	GetBody(ann)->HotKeyRecipe(recipe);
	LookAt(ann, GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(700, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }));
	const FVector place = GetPreview(ann)->GetActorLocation();
	Tap(ann, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindAll<AQPWheeledVehicle>(ann).Num() == 1; }));
	EXPECT_FALSE(HasPrice(TEXT("Ann"), recipe));
	Bench.Step(3 * Second);
	AQPWheeledVehicle* const truck = FindAll<AQPWheeledVehicle>(Bench.Server)[0];
	EXPECT_LT(FVector::Dist2D(truck->GetActorLocation(), place), 50);
	EXPECT_NEAR(truck->GetActorLocation().Z, 0, 30);
	EXPECT_FALSE(FindAll<AQPHologram>(ann).ContainsByPredicate([&](AQPHologram* seen) { return seen != GetPreview(ann); }))
		<< "a preview still stands in the truck";

	const auto getSwatch = [&](const TCHAR* name)
	{ return LoadSample<UQPFactoryCustomizationDescriptor>(TEXT("Building"), name); };
	const auto getColors = [&](const FNetMachine& machine)
	{ return Bench.FindCopy(machine, truck)->GetMesh()->GetCustomPrimitiveData().Data; };
	EXPECT_EQ(Bench.FindCopy(ann, truck)->GetCustomizationData_Native().SwatchDesc, getSwatch(TEXT("Swatch_Yellow")));
	const TArray<float> yellow = getColors(ann);
	const auto aim = [&]
	{
		LookAt(ann, truck->GetActorLocation() + FVector(0, 0, 100));
		Bench.Step(30);
	};
	GetBody(ann)->GetBuildGun()->GotoPaintState(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Blue")), true);
	aim();
	Tap(ann, EKeys::LeftMouseButton);
	const TSubclassOf<UQPFactoryCustomizationDescriptor> blue = getSwatch(TEXT("Swatch_Blue"));
	FNetMachine& ben = Join(TEXT("Ben"));
	for (const FNetMachine* const machine : {&ann, &ben})
	{
		EXPECT_TRUE(
			Bench.StepUntil([&] { return Bench.FindCopy(*machine, truck)->GetCustomizationData_Native().SwatchDesc == blue; }));
		EXPECT_NE(getColors(*machine), yellow);
	}

	// Selects the same vehicle again.
	GetBody(ann)->UnequipBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsBuildGunEquipped(); }));
	aim();
	Tap(ann, EKeys::G);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(ann) && GetPreview(ann)->GetRecipe() == recipe; }));

	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	truck->GetStorageInventory()->AddStack(FInventoryStack(7, plate));
	truck->GetFuelInventory()->AddStack(FInventoryStack(4, coal));
	const int32 numPlates = GetPockets(TEXT("Ann"))->GetNumItems(plate);
	GetBody(ann)->HotKeyDismantle();
	aim();
	ann.GetScreen().Press(EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return HasPrice(TEXT("Ann"), recipe); }));
	FFactoryStats stats;
	FFactoryStatHelpers::GetFactoryStats(Bench.Server.GetWorld(), stats);
	EXPECT_EQ(stats.NumVehicles, 0) << "its price would count twice";
	ASSERT_TRUE(Bench.StepUntil([&] { return FindAll<AQPWheeledVehicle>(ann).IsEmpty(); }));
	ann.GetScreen().Release(EKeys::LeftMouseButton);
	EXPECT_TRUE(FindAll<AQPWheeledVehicleInfo>(Bench.Server).IsEmpty());
	EXPECT_GE(GetPockets(TEXT("Ann"))->GetNumItems(plate), numPlates + 7);
	EXPECT_EQ(GetPockets(TEXT("Ann"))->GetNumItems(coal), 4);
}

TEST_F(Carts, RefundTheirCaseEvenIfBuildingIsFree)
{
	AQPWheeledVehicle* const cart =
		World->SpawnActor<AQPWheeledVehicle>(LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Cart")));
	for (const bool isBuildingFree : {false, true})
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(cart, refund, isBuildingFree);
		ASSERT_EQ(refund.Num(), 1);
		EXPECT_EQ(refund[0].Item.GetItemClass(), LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_CartCase")));
	}
}

TEST_F(SimulatedTrucks, ShowPartsWhereTheyAreAttached)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Tipper.json"), R"({
		"Tipper": {
			"parent": "/Game/Vehicles/Build_Truck.Build_Truck_C",
			"components": {
				"Bed": { "class": "StaticMeshComponent", "RelativeLocation": [-100, 0, 100], "RelativeRotation": [0, 90, 0] },
				"Crate": { "class": "StaticMeshComponent", "attachTo": "Bed", "RelativeLocation": [50, 0, 60] },
				"Wheel": { "class": "StaticMeshComponent", "attachTo": "VehicleMesh", "socket": "Seat" }
			}
		}
	})");
	AQPWheeledVehicle* const truck =
		World->SpawnActor<AQPWheeledVehicle>(LoadClass<AQPWheeledVehicle>(nullptr, TEXT("/Test/Tipper.Tipper_C")));
	ASSERT_TRUE(truck->IsSimulated());
	for (const TCHAR* const name : {TEXT("Bed"), TEXT("Crate"), TEXT("Wheel")})
	{
		const FTransform shown = FindObject<USceneComponent>(truck->GetInfo(), name)->GetComponentTransform();
		EXPECT_TRUE(shown.Equals(FindObject<USceneComponent>(truck, name)->GetComponentTransform(), 0.1)) << FString(name);
	}
}
