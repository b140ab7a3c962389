// Sixty trucks on the one-way roads of a town, as a sensible player would build them: ten loops that cross, share roads and share stations

#include "Equipment/QPHealthComponent.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPWarningIndicatorRepresentation.h"
#include "ScreenKeys.h"
#include "TransportWorld.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"

#include <cstdio>
#include <map>

namespace
{
	/** Distance between two roads, in cm. */
	constexpr double Block = 12000;

	/** Roads with an even number lead right or down, the others left or up. */
	struct FLoop
	{
		int32 Left, Bottom, Right, Top;
	};
	constexpr FLoop Loops[] = {{0, 0, 5, 3}, {2, 0, 7, 3}, {0, 4, 5, 7}, {2, 4, 7, 7}, {2, 2, 5, 5}, {0, 2, 7, 5}, {1, 1, 4, 4},
		{3, 1, 6, 4}, {1, 3, 6, 6}, {3, 3, 6, 6}};
	constexpr int32 TrucksOfLoop = 6;

	/** Place between two crossings, in blocks from the corner of the town. */
	struct FStop
	{
		double X;
		int32 Road;
		bool Loads;
	};
	/** Each loading station is shared by two loops. */
	constexpr FStop Stops[] = {{3.6, 0, true}, {3.4, 7, true}, {3.6, 2, true}, {3.4, 1, true}, {4.6, 6, true}, {0.6, 0, false},
		{6.6, 0, false}, {0.4, 7, false}, {6.4, 7, false}, {0.6, 2, false}, {1.4, 1, false}, {5.4, 1, false}, {1.6, 6, false}};

	FVector FindPlace(double x, double y)
	{
		return FVector((x - 3.5) * Block, (y - 3.5) * Block, 0);
	}
}

class Traffic : public FJoinedPlayersTest
{
protected:
	void SetUp() override
	{
		for (const FStop& stop : Stops)
		{
			AQPBuildableDockingStation* const station = Yard.BuildStation(FindPlace(stop.X, stop.Road) - FVector(0, 500, 0));
			station->SetIsInLoadMode(stop.Loads);
			Stations.Add(station);
		}
		const FCampBuilder builder(Bench.Server, FTransform::Identity);
		int32 number = 0;
		for (const FLoop& loop : Loops)
		{
			AQPDrivingTargetList* const route = builder.LayRoute(MakeWay(loop, number++));
			Routes.Add(route);
			const int32 count = route->CountTargets();
			for (int32 truck = 0; truck < TrucksOfLoop; ++truck)
			{
				// Uses the first place on the road that is free.
				AQPTargetPoint* place = route->FindTargetByIndex(truck * count / TrucksOfLoop);
				while (!IsFree(place->GetActorLocation()))
				{
					place = route->GetNextTarget(place);
				}
				AQPWheeledVehicle* const sent = Yard.BuildTruck(place->GetActorLocation());
				sent->SetActorRotation(place->GetActorRotation());
				sent->Server_LoadPath_Implementation(route);
				sent->Server_ToggleAutoPilot_Implementation();
				EXPECT_TRUE(sent->SelfDriverEnter(nullptr));
				Trucks.Add({.Truck = sent, .Place = sent->GetActorLocation()});
			}
		}
	}

	/** Returns the points of a loop. It is counterclockwise if it begins on an even road. */
	static TArray<FVector> MakeWay(const FLoop& loop, int32 number)
	{
		constexpr double Distance = 1000;
		TArray<FVector> corners = {FindPlace(loop.Left, loop.Bottom), FindPlace(loop.Right, loop.Bottom),
			FindPlace(loop.Right, loop.Top), FindPlace(loop.Left, loop.Top)};
		if (loop.Left % 2 == 1)
		{
			Swap(corners[1], corners[3]);
		}
		// The points of different loops do not lie at the same places.
		TArray<FVector> places;
		double rest = number * 137 % int32(Distance);
		for (int32 side = 0; side < 4; ++side)
		{
			const FVector way = corners[(side + 1) % 4] - corners[side];
			for (; rest < way.Size(); rest += Distance)
			{
				places.Add(corners[side] + way.GetSafeNormal() * rest);
			}
			rest -= way.Size();
		}
		return places;
	}

	bool IsFree(const FVector& place) const
	{
		return !Trucks.ContainsByPredicate(
			[&place](const FWatchedTruck& other) { return FVector::Dist(other.Truck->GetActorLocation(), place) < 2000; });
	}

	struct FWatchedTruck
	{
		AQPWheeledVehicle* Truck;
		FVector Place;
		float Waiting = 0.f;
		float LongestWait = 0.f;
		double Way = 0.;
		bool IsTold = false;

		bool IsGhost() const { return Truck->GetInfo()->IsGhosting(); }
		FTransform GetPose() const
		{
			return Truck->IsSimulated()
					   ? FTransform(Truck->GetInfo()->GetRealActorRotation(), Truck->GetInfo()->GetRealActorLocation())
					   : Truck->GetActorTransform();
		}
	};

	/** Returns true if two trucks overlap, seen from above. The trucks are treated as slightly smaller than they are. */
	static bool DoOverlap(const FTransform& one, const FTransform& other)
	{
		constexpr double Length = 235;
		constexpr double Width = 95;
		const FVector gap = other.GetLocation() - one.GetLocation();
		const FVector axes[] = {
			one.GetUnitAxis(EAxis::X), one.GetUnitAxis(EAxis::Y), other.GetUnitAxis(EAxis::X), other.GetUnitAxis(EAxis::Y)};
		for (const FVector& axis : axes)
		{
			const double reach = Length * (FMath::Abs(axes[0] | axis) + FMath::Abs(axes[2] | axis)) +
								 Width * (FMath::Abs(axes[1] | axis) + FMath::Abs(axes[3] | axis));
			if (FMath::Abs(gap | axis) > reach)
			{
				return false;
			}
		}
		return true;
	}

	void Tell(const char* what, const FWatchedTruck& truck, const FWatchedTruck* other = nullptr)
	{
		const FVector place = truck.GetPose().GetLocation();
		std::printf("%6.0f s %s: truck %d at (%.0f, %.0f, %.0f)%s%s", Bench.Server->GetTimeSeconds(), what,
			int32(&truck - Trucks.GetData()), place.X, place.Y, place.Z, truck.Truck->IsSimulated() ? "" : " physical",
			truck.IsGhost() ? " ghost" : "");
		const auto& movement = *truck.Truck->GetInfo()->GetSimulationMovement();
		std::printf(" %s%s%s", movement.IsBlocked() ? "blocked " : "", movement.IsDocked() ? "docked " : "",
			movement.IsDeadlocked() ? "deadlocked " : "");
		for (const auto& blocking : movement.GetBlockingVehicles())
		{
			std::printf("by %d ",
				Trucks.IndexOfByPredicate([&](const FWatchedTruck& each) { return each.Truck->GetInfo() == blocking.Get(); }));
		}
		if (other)
		{
			const FVector there = other->GetPose().GetLocation();
			std::printf(" | truck %d at (%.0f, %.0f, %.0f)%s", int32(other - Trucks.GetData()), there.X, there.Y, there.Z,
				other->Truck->IsSimulated() ? "" : " physical");
		}
		std::printf("\n");
		std::fflush(stdout);
	}

	/** Called several times per second. */
	void Watch(float seconds)
	{
		for (FWatchedTruck& truck : Trucks)
		{
			const FTransform pose = truck.GetPose();
			const double step = FVector::Dist(pose.GetLocation(), truck.Place);
			if (step < 20)
			{
				truck.Waiting += seconds;
				truck.LongestWait = FMath::Max(truck.LongestWait, truck.Waiting);
				if (truck.Waiting > 120 && !truck.IsTold)
				{
					truck.IsTold = true;
					++NumWaits;
					Tell("waits", truck);
				}
			}
			else
			{
				truck.Place = pose.GetLocation();
				truck.Waiting = 0.f;
				truck.IsTold = false;
				truck.Way += step;
			}
			if (FMath::Abs(pose.GetLocation().Z) > 100)
			{
				++NumFlights;
				Tell("flies", truck);
			}
			for (FWatchedTruck& other : Trucks)
			{
				if (&other < &truck && !truck.IsGhost() && !other.IsGhost() &&
					FVector::DistSquared(other.Place, pose.GetLocation()) < 1000000 && DoOverlap(pose, other.GetPose()))
				{
					const uint64 pair = (&truck - Trucks.GetData()) * 1000 + (&other - Trucks.GetData());
					if (Exchange(Touching[pair], Bench.Server->GetTimeSeconds()) < Bench.Server->GetTimeSeconds() - 2)
					{
						++NumTouches;
						Tell("touches", truck, &other);
					}
				}
			}
		}
	}

	void Drive(float minutes, float frame)
	{
		constexpr float Interval = 0.25f;
		float refill = 0;
		for (float time = 0; time < minutes * 60; time += Interval)
		{
			Bench.Step(FMath::RoundToInt(Interval / frame), frame);
			Act(Interval);
			Watch(Interval);
			refill -= Interval;
			if (refill <= 0)
			{
				refill = 20;
				for (int32 index = 0; index < Stations.Num(); ++index)
				{
					if (Stops[index].Loads)
					{
						Stations[index]->GetInventory()->Empty();
						Yard.Fill(Stations[index]->GetInventory(), TEXT("Items/Desc_IronOre"), 200);
						Stations[index]->GetFuelInventory()->Empty();
						Yard.Fill(Stations[index]->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
					}
					else
					{
						Stations[index]->GetInventory()->Empty();
					}
				}
			}
		}
	}

	void Report()
	{
		double shortest = TNumericLimits<double>::Max();
		float longest = 0;
		for (const FWatchedTruck& truck : Trucks)
		{
			shortest = FMath::Min(shortest, truck.Way);
			longest = FMath::Max(longest, truck.LongestWait);
		}
		std::printf("%6.0f s: waits %d, flights %d, touches %d, longest wait %.0f s, shortest way %.0f m\n",
			Bench.Server->GetTimeSeconds(), NumWaits, NumFlights, NumTouches, longest, shortest / 100);
		std::fflush(stdout);
	}

	FTransportYard Yard{Bench.Server.GetWorld()};
	TArray<AQPBuildableDockingStation*> Stations;
	TArray<AQPDrivingTargetList*> Routes;
	TArray<FWatchedTruck> Trucks;
	TFunction<void(float)> Act = [](float) {};
	std::map<uint64, double> Touching;
	int32 NumWaits = 0;
	int32 NumFlights = 0;
	int32 NumTouches = 0;
};

/** A player with a truck at a crossing. */
class FCrossingPlayer
{
public:
	FCrossingPlayer(FNetBench& bench, FNetMachine& machine, AQPPlayerState* state, const FVector& crossing)
		: Bench(bench)
		, Machine(machine)
		, State(state)
		, Crossing(crossing)
		, Truck(FTransportYard(bench.Server).BuildTruck(crossing + Parking))
	{
		MoveBody(Parking);
	}

	/** Repeats a series of actions, using these routes. */
	void Act(float seconds, const TArray<AQPDrivingTargetList*>& routes)
	{
		Time += seconds;
		AQPWheeledVehicle* const seen = Bench.FindCopy(Machine, Truck);
		if (Time < Until || !seen || !(Truck->GetDriver() || GetBody()))
		{
			return;
		}
		Until = Time + 3;
		AQPDrivingTargetList* const route = routes[Round % routes.Num()];
		const auto hold = [this](bool isDown)
		{
			for (const FKey& key : {EKeys::W, EKeys::D})
			{
				isDown ? Machine.GetScreen().Press(key) : Machine.GetScreen().Release(key);
			}
		};
		switch (Step++)
		{
		case 0:
			MoveTruck(FVector(-900, 0, 20));
			MoveBody(FVector(-900, 300, 0));
			break;
		case 1:
			Truck->DriverEnter(GetBody());
			break;
		case 2:
			// Drives in circles on the crossing.
			hold(true);
			Until = Time + 8;
			break;
		case 3:
			seen->Server_ToggleRecording();
			Until = Time + 20;
			break;
		case 4:
			hold(false);
			NumRecorded += Truck->GetRecordingStatus() == ERecordingStatus::RS_RecordingCompleted;
			seen->Server_SavePath(TEXT("Round the crossing"));
			break;
		case 5:
		{
			TArray<AQPSavedWheeledVehiclePath*> paths;
			seen->FindSavedPaths(TEXT("crossing"), true, paths);
			for (AQPSavedWheeledVehiclePath* const path : paths)
			{
				seen->Server_UnsavePath(path);
			}
			if (Truck->IsRecording())
			{
				seen->Server_ClearRecordedPath();
			}
			break;
		}
		case 6:
			seen->Server_LoadPath(Bench.FindCopy(Machine, route));
			break;
		case 7:
			NumLoaded += Truck->FindTargetList() == route;
			seen->Server_TogglePathVisibility();
			break;
		case 8:
			NumHidden += !route->IsPathVisible();
			seen->Server_TogglePathVisibility();
			// In every other round, the truck joins the traffic.
			if (Round % 2 == 0)
			{
				seen->Server_ToggleAutoPilot();
			}
			break;
		case 9:
			Truck->Server_DriverLeave_Implementation();
			Until = Time + (Round % 2 == 0 ? 40 : 5);
			break;
		default:
			if (Truck->IsAutopilotEnabled())
			{
				Truck->Server_ToggleAutoPilot_Implementation();
			}
			Truck->DriverLeave();
			Truck->Server_ClearRecordedPath_Implementation();
			MoveTruck(Parking);
			MoveBody(Parking);
			Until = Time + 20;
			Step = 0;
			++Round;
		}
	}

	int32 NumRecorded = 0;
	int32 NumLoaded = 0;
	int32 NumHidden = 0;

private:
	const FVector Parking{-4000, -4000, 20};

	AQPCharacterPlayer* GetBody() const { return State->GetPawn<AQPCharacterPlayer>(); }
	void MoveTruck(const FVector& place) const
	{
		for (AActor* const actor : TArray<AActor*>{Truck, Truck->GetInfo()})
		{
			actor->SetActorLocationAndRotation(
				Crossing + place, FRotator::ZeroRotator, false, nullptr, ETeleportType::TeleportPhysics);
		}
	}
	void MoveBody(const FVector& place) const
	{
		if (AQPCharacterPlayer* const body = GetBody())
		{
			body->SetActorLocation(Crossing + place + FVector(0, 300, 100));
		}
	}

	FNetBench& Bench;
	FNetMachine& Machine;
	AQPPlayerState* const State;
	const FVector Crossing;
	AQPWheeledVehicle* const Truck;
	float Time = 0;
	float Until = 0;
	int32 Step = 0;
	int32 Round = 0;
};

TEST_F(Traffic, DISABLED_FlowsForHours)
{
	const char* const minutes = std::getenv("TRAFFIC_MINUTES");
	const int32 parts = minutes ? std::atoi(minutes) / 5 : 12;
	for (int32 part = 0; part < parts; ++part)
	{
		Drive(5, 0.05f);
		Report();
	}
	TArray<FCrossingPlayer> players;
	for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben")})
	{
		FNetMachine& machine = Join(name);
		players.Emplace(Bench, machine, FindOnServer(name), players.IsEmpty() ? FindPlace(3, 3) : FindPlace(4, 2));
	}
	Act = [&](float seconds)
	{
		players[0].Act(seconds, Routes);
		players[1].Act(seconds, TArray<AQPDrivingTargetList*>(&Routes[5], 5));
	};
	for (int32 part = 0; part < parts; ++part)
	{
		Drive(5, 1.f / 32);
		Report();
		for (const FCrossingPlayer& player : players)
		{
			std::printf("recorded %d, loaded %d, hid %d\n", player.NumRecorded, player.NumLoaded, player.NumHidden);
		}
	}
	EXPECT_EQ(NumWaits, 0);
	EXPECT_EQ(NumFlights, 0);
	EXPECT_EQ(NumTouches, 0);
}

class HeadOnTrucks : public FJoinedPlayersTest
{
};

TEST_F(HeadOnTrucks, AreReportedAsStuckToAllPlayers)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	const FCampBuilder builder(Bench.Server, FTransform::Identity);
	// Near Ann, and where she sees the trucks only on the map
	for (const double x : {3000., 40000.})
	{
		SCOPED_TRACE(x);
		TArray<AQPWheeledVehicleInfo*> trucks;
		for (const double y : {0., -4000.})
		{
			// The first truck drives right along the lane, the second one left.
			const TArray<FVector> places = FTransportYard::MakeLoop({x, y}, {6000, 4000});
			AQPDrivingTargetList* const route = builder.LayRoute(places);
			trucks.Add(yard.SendTruck(places[y == 0. ? places.Num() - 2 : 8], route)->GetInfo());
		}
		const auto showsAll = [&](bool isStuck)
		{
			return !trucks.ContainsByPredicate(
				[&](AQPWheeledVehicleInfo* truck)
				{
					const auto* const mark = Cast<UQPWarningIndicatorRepresentation>(
						AQPActorRepresentationManager::Get(ann)->FindActorRepresentation(Bench.FindCopy(ann, truck)));
					return !mark || mark->IsWarningIndicatorVisible() != isStuck;
				});
		};
		EXPECT_TRUE(Bench.StepUntil([&] { return showsAll(false); }));
		EXPECT_TRUE(Bench.StepUntil([&] { return showsAll(true); }, 60));
		Bench.Step(5 * Second);
		EXPECT_TRUE(showsAll(true));
		ExpectOnScreen(Bench, ann, TEXT("is blocked by other trucks"));
		// One of the trucks is removed.
		trucks[0]->GetVehicle()->Destroy();
		trucks.RemoveAt(0);
		EXPECT_TRUE(Bench.StepUntil([&] { return showsAll(false); }));
	}
}
