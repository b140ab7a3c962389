#include "Buildables/QPBuildableSpawnStrategy.h"
#include "Content/ContentLoaders.h"
#include "SampleFactoryTest.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

namespace
{
	/** Builds a ground of floors, 56 by 40 m. Its upper side is at the height of the site. */
	void BuildGround(const USampleFactoryTest& test)
	{
		UQPBuildableSpawnStrategy* const strategy = NewObject<UQPBuildableSpawnStrategy>();
		strategy->mBuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
		TArray<AQPBuildable*> floors;
		UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBuildables(LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor")),
			FTransform(FVector(2800, 1200, -50)) * test.GetPlace(), 8, 6, test.GetWorld(), floors, strategy, 0, 0);
	}

	/** Starts a self-driving truck at `place`, on a route around the whole site. */
	AQPWheeledVehicle* StartTruck(USampleFactoryTest* test, const FTransform& place)
	{
		AQPDrivingTargetList* const route = test->GetSite().LayRoute({{0, 0, 0}, {1000, 0, 0}, {2000, 0, 0}, {3000, 0, 0},
			{4000, 0, 0}, {4800, 800, 0}, {4000, 2000, 0}, {2000, 2400, 0}, {0, 2000, 0}, {-400, 800, 0}});
		const FTransform start = place * test->GetPlace();
		auto* const truck = test->GetWorld()->SpawnActor<AQPWheeledVehicle>(
			LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), start.GetLocation(), start.Rotator());
		test->AddTestActor(truck);
		test->AddTestActor(route);
		FCampBuilder::Fill(truck->GetFuelInventory(), TEXT("Desc_Coal"), 20);
		truck->Server_LoadPath_Implementation(route);
		truck->Server_ToggleAutoPilot_Implementation();
		truck->SelfDriverEnter(nullptr);
		return truck;
	}
	/** Returns how far the truck has come along the first side of its route, in cm. */
	double GetWay(const USampleFactoryTest* test, const AQPWheeledVehicle* truck)
	{
		return test->GetPlace().InverseTransformPosition(truck->GetActorLocation()).X;
	}

	/** A container blocks half of the route. The truck has to back up and drive past it. */
	const FScriptBodyRegistration TruckBreaksOut(TEXT("Tests.TruckBreaksOut"),
		MakeScriptBody(
			[](USampleFactoryTest* test)
			{
				const FVector Obstacle(2500, 260, 0);
				BuildGround(*test);
				test->GetSite().BuildContainer(Obstacle);
				const AQPWheeledVehicle* const truck = StartTruck(test, FTransform(FVector(0, 0, 20)));
				test->Expect(TEXT("the truck drives by itself, on its wheels"),
					[truck] { return !truck->IsSimulated() && truck->GetVelocityVector().Size() > 300; });
				test->Expect(TEXT("it stands before the container"),
					[=] { return GetWay(test, truck) > Obstacle.X - 600 && truck->GetVelocityVector().Size() < 20; });
				test->Expect(TEXT("it backs out"), [=] { return GetWay(test, truck) < Obstacle.X - 600; });
				test->Expect(TEXT("it has driven past"),
					[=]
					{
						if (truck->GetInfo()->IsGhosting())
						{
							test->AddError(INVTEXT("The truck drives through what it should drive round"));
						}
						return GetWay(test, truck) > Obstacle.X + 600;
					});
			}));

	/** The truck is turned around on its route and backs into the container, so that its route lies behind it. It has to get free. */
	const FScriptBodyRegistration TruckBreaksOutBackwards(TEXT("Tests.TruckBreaksOutBackwards"),
		MakeScriptBody(
			[](USampleFactoryTest* test)
			{
				const FVector Obstacle(2500, 260, 0);
				BuildGround(*test);
				test->GetSite().BuildContainer(Obstacle);
				AQPWheeledVehicle* const truck = StartTruck(test, FTransform(FVector(0, 0, 20)));
				const auto isTurned = [truck] { return truck->GetActorForwardVector().X < 0; };
				test->Expect(TEXT("it is on its way"), [=] { return !truck->IsSimulated() && GetWay(test, truck) > 1400; });
				test->Then(
					[=]
					{
						truck->SetActorLocationAndRotation(truck->GetActorLocation() + FVector(0, 0, 20),
							truck->GetActorRotation() + FRotator(0, 180, 0), false, nullptr, ETeleportType::ResetPhysics);
					});
				const auto isAtContainer = [=] { return isTurned() && GetWay(test, truck) > Obstacle.X - 600; };
				test->Expect(TEXT("it backs into the container"),
					[=] { return isAtContainer() && truck->GetVelocityVector().Size() < 20; });
				test->Expect(TEXT("it is to go past the container, on the side of its way"),
					[=]
					{
						const FVector next = test->GetPlace().InverseTransformPosition(
							truck->GetInfo()->GetSimulationMovement()->GetSimulatedLocation());
						return isAtContainer() && next.X > GetWay(test, truck) + 100 && next.Y < -50;
					});
				test->Expect(TEXT("it gets away from there"), [=] { return GetWay(test, truck) < Obstacle.X - 700; });
			}));
}
