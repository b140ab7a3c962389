#include "EngineUtils.h"
#include "JoinedPlayers.h"
#include "SampleRound.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	class TruckRound : public FJoinedPlayersTest, public testing::WithParamInterface<FNamedLine>
	{
	protected:
		TruckRound() : FJoinedPlayersTest(TEXT("Camp")) {}

		/** Returns the truck that Ann builds, or null. Another truck has been in the camp from the start. */
		static AQPWheeledVehicle* FindTruck(UWorld* world)
		{
			for (AQPWheeledVehicle* const truck : TActorRange<AQPWheeledVehicle>(world))
			{
				if (truck->GetFName() != TEXT("Truck"))
				{
					return truck;
				}
			}
			return nullptr;
		}
	};
}

TEST_P(TruckRound, BringsOreByRoadAndAir)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions(GetParam());
	const TUniquePtr<FSampleRound> anns = FSampleRound::Make(TEXT("PlayTruckRound"), GetController(ann));
	const TUniquePtr<FSampleRound> bens = FSampleRound::Make(TEXT("PlayPortRound"), GetController(ben));
	TArray<FVector> track;
	while (!anns->IsOver() || !bens->IsOver())
	{
		Bench.Step();
		ann.Do([&] { anns->Tick(1.f / 32); });
		ben.Do([&] { bens->Tick(1.f / 32); });
		const AQPWheeledVehicle* const truck = FindTruck(ann);
		if (truck && truck->IsRecording())
		{
			track.Add(truck->GetActorLocation());
		}
	}
	EXPECT_TRUE(bens->GetFailure().IsEmpty()) << bens->GetFailure();
	ASSERT_TRUE(anns->GetFailure().IsEmpty()) << anns->GetFailure();

	// Apart from the docks of stations, the route matches the way that Ann drove.
	for (UWorld* const world : {Bench.Server.GetWorld(), ann.GetWorld(), ben.GetWorld()})
	{
		const AQPDrivingTargetList* const route = FindTruck(world)->FindTargetList();
		ASSERT_TRUE(route && route->IsComplete());
		for (const AQPTargetPoint* point = route->GetFirstTarget(); point; point = point->GetNext())
		{
			if (point->IsDockingTarget())
			{
				continue;
			}
			double nearest = TNumericLimits<double>::Max();
			for (const FVector& place : track)
			{
				nearest = FMath::Min(nearest, FVector::Dist(place, point->GetActorLocation()));
			}
			EXPECT_LT(nearest, 100);
		}
	}
}
INSTANTIATE_TEST_SUITE_P(Lines, TruckRound, testing::ValuesIn(GoodAndBadLine), testing::PrintToStringParamName());
