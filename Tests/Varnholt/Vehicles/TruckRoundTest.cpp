#include "EngineUtils.h"
#include "JoinedPlayers.h"
#include "SampleRound.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	class TruckRound : public FJoinedPlayersTest
	{
	protected:
		TruckRound() : FJoinedPlayersTest(TEXT("Camp")) {}

		/** The only one; null before it is built. */
		static AQPWheeledVehicle* FindTruck(UWorld* world)
		{
			for (AQPWheeledVehicle* const truck : TActorRange<AQPWheeledVehicle>(world))
			{
				return truck;
			}
			return nullptr;
		}
	};
}

TEST_F(TruckRound, TeachesTheWayThatWasDrivenOnABadLine)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const TUniquePtr<FSampleRound> round = FSampleRound::Make(TEXT("PlayTruckRound"), GetController(ann));
	TArray<FVector> track;
	while (!round->IsOver())
	{
		Bench.Step();
		round->Tick(1.f / 32);
		if (const AQPWheeledVehicle* const truck = FindTruck(ann))
		{
			track.Add(truck->GetActorLocation());
		}
	}
	ASSERT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();

	for (UWorld* const world : {Bench.Server.GetWorld(), ann.GetWorld(), ben.GetWorld()})
	{
		const AQPDrivingTargetList* const route = FindTruck(world)->FindTargetList();
		ASSERT_TRUE(route && route->IsComplete());
		for (const AQPTargetPoint* point = route->GetFirstTarget(); point; point = point->GetNext())
		{
			double nearest = TNumericLimits<double>::Max();
			for (const FVector& place : track)
			{
				nearest = FMath::Min(nearest, FVector::Dist(place, point->GetActorLocation()));
			}
			EXPECT_LT(nearest, 100);
		}
	}
}
