#include "EngineUtils.h"
#include "JoinedPlayers.h"
#include "SampleRound.h"
#include "TransportWorld.h"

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

	class RouteRecording : public FJoinedPlayersTest, public testing::WithParamInterface<EHost>
	{
	protected:
		RouteRecording() : FJoinedPlayersTest(TEXT("FlatGround"), GetParam()) {}
	};

	class ScriptedDrivers : public FJoinedPlayersTest
	{
	protected:
		ScriptedDrivers() : FJoinedPlayersTest(TEXT("FlatGround"), EHost::Playing) {}
	};

	/** A driver who pulls the handbrake while searching for a route. */
	class FDriver : public FSamplePerson
	{
	public:
		using FSamplePerson::FSamplePerson;
		bool IsSearching() const { return HeldKeys.Contains(EKeys::SpaceBar); }
	};
}

TEST_P(TruckRound, PlayersTransportOreByTruckAndDrone)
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

/** The host of the game, or a player who has joined a dedicated server, teaches a truck its route as in Docs/Playing.md. */
TEST_P(RouteRecording, EndsWhenTheTruckReturnsToTheStart)
{
	const bool isGuest = GetParam() == EHost::Dedicated;
	const FNetMachine& ann = isGuest ? Join(TEXT("Ann")) : Bench.Server;
	const auto find = [&](auto* thing) { return isGuest ? Bench.FindCopy(ann, thing) : thing; };
	const FTransportYard yard(Bench.Server);
	AQPBuildableDockingStation* const mine = yard.BuildStation(FVector(0, -500, 0));
	AQPBuildableDockingStation* const works = yard.BuildStation(FVector(-1800, -500, 0));
	AQPWheeledVehicle* const truck = yard.BuildTruck(FVector(-700, 900, 20));
	ASSERT_TRUE(Bench.StepUntil([&] { return find(truck) && !truck->IsSimulated(); }));
	ASSERT_TRUE(truck->DriverEnter(Bench.Server->GetGameState()->PlayerArray[0]->GetPawn<AQPCharacterPlayer>()));
	ASSERT_TRUE(Bench.StepUntil([&] { return find(truck)->IsLocallyControlled(); }));

	// The first route begins outside the docks, but near both of them. The second one begins in a dock.
	FSamplePerson person(GetController(ann));
	for (const TArray<AQPBuildableDockingStation*>& stops : {TArray{mine, works, mine}, TArray{works, mine}})
	{
		find(truck)->Server_ToggleRecording();
		Bench.Step(Second);
		ASSERT_TRUE(Bench.StepUntil([&] { return truck->IsRecording(); }));
		for (AQPBuildableDockingStation* const stop : stops)
		{
			EXPECT_TRUE(truck->IsRecording());
			const auto drive = [&]
			{
				person.Live(1.f / Second);
				return person.DriveTo(*find(stop));
			};
			ASSERT_TRUE(Bench.StepUntil([&] { return ann.Do(drive); }, 60));
			ann.Do([&] { person.StartOver(); });
		}
		EXPECT_EQ(truck->GetRecordingStatus(), ERecordingStatus::RS_RecordingCompleted);
		const AQPDrivingTargetList& route = *truck->FindTargetList();
		EXPECT_TRUE(route.LeadsThrough(*mine) && route.LeadsThrough(*works));
	}
}
INSTANTIATE_TEST_SUITE_P(Hosts, RouteRecording, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());

TEST_F(ScriptedDrivers, GetAwayFromAPoleOnASlowComputer)
{
	const FTransportYard yard(Bench.Server);
	yard.Build<AQPBuildable>(TEXT("Power/Build_LowPole"), FVector(270, 60, 0));
	AQPWheeledVehicle* const truck = yard.BuildTruck(FVector(0, 0, 20));
	ASSERT_TRUE(Bench.StepUntil([&] { return !truck->IsSimulated(); }));
	ASSERT_TRUE(truck->DriverEnter(GetBody(Bench.Server)));
	ASSERT_TRUE(Bench.StepUntil([&] { return truck->IsLocallyControlled(); }));

	FDriver driver(GetController(Bench.Server));
	const FVector goal(3000, 0, 0);
	const auto drive = [&]
	{
		// The next frame after a search is long.
		const int32 length = driver.IsSearching() ? 3 * Second / 2 : 1;
		Bench.Step(length);
		driver.Live(float(length) / Second);
		return driver.DriveTo(FBox(goal, goal));
	};
	EXPECT_TRUE(Bench.StepUntil(drive, 60)) << truck->GetActorLocation();
}
