#include "Buildables/QPBuildableSpawnStrategy.h"
#include "Content/ContentLoaders.h"
#include "SampleFactoryTest.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

namespace
{
	/** Floors side by side, whose top is the ground of the site: of 56 by 40 metres, the first corner near its middle. */
	void BuildGround(const USampleFactoryTest& test)
	{
		UQPBuildableSpawnStrategy* const strategy = NewObject<UQPBuildableSpawnStrategy>();
		strategy->mBuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
		TArray<AQPBuildable*> floors;
		UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBuildables(LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor")),
			FTransform(FVector(2800, 1200, -50)) * test.GetPlace(), 8, 6, test.GetWorld(), floors, strategy, 0, 0);
	}

	/** Something stands half in its way: it backs out, and drives past. */
	const FScriptBodyRegistration TruckBreaksOut(TEXT("Tests.TruckBreaksOut"),
		MakeScriptBody(
			[](USampleFactoryTest* test)
			{
				const FVector Obstacle(2500, 260, 0);
				const FCampBuilder& site = test->GetSite();
				BuildGround(*test);
				site.BuildContainer(Obstacle);
				AQPDrivingTargetList* const route = site.LayRoute({{0, 0, 0}, {1000, 0, 0}, {2000, 0, 0}, {3000, 0, 0},
					{4000, 0, 0}, {4800, 800, 0}, {4000, 2000, 0}, {2000, 2400, 0}, {0, 2000, 0}, {-400, 800, 0}});
				auto* const truck =
					test->GetWorld()->SpawnActor<AQPWheeledVehicle>(LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")),
						test->GetPlace().GetLocation() + FVector(0, 0, 20), FRotator::ZeroRotator);
				test->AddTestActor(truck);
				test->AddTestActor(route);
				FCampBuilder::Fill(truck->GetFuelInventory(), TEXT("Desc_Coal"), 20);
				truck->Server_LoadPath_Implementation(route);
				truck->Server_ToggleAutoPilot_Implementation();
				truck->SelfDriverEnter(nullptr);

				const auto getWay = [=] { return test->GetPlace().InverseTransformPosition(truck->GetActorLocation()).X; };
				test->Expect(TEXT("the truck drives by itself, on its wheels"),
					[truck] { return !truck->IsSimulated() && truck->GetVelocityVector().Size() > 300; });
				test->Expect(TEXT("it stands before the container"),
					[=] { return getWay() > Obstacle.X - 600 && truck->GetVelocityVector().Size() < 20; });
				test->Expect(TEXT("it backs out"), [=] { return getWay() < Obstacle.X - 600; });
				test->Expect(TEXT("it has driven past"),
					[=]
					{
						if (truck->GetInfo()->IsGhosting())
						{
							test->AddError(INVTEXT("The truck drives through what it should drive round"));
						}
						return getWay() > Obstacle.X + 600;
					});
			}));
}
