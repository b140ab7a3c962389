#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Framework/QPGameState.h"
#include "Holograms/Logistics/QPSplineHologram.h"
#include "Math/RandomStream.h"
#include "RailwayRing.h"

namespace
{
	/** Flat ground that is longer than wide. */
	struct FStrip
	{
		FStrip() { Content.WriteGround(R"({ "X": 800000, "Y": 60000, "Z": 1000 })"); }

		const FContentFolder Content{TEXT("/Strip/")};
	};

	/** Players rebuild a ring with their own keys while trains run on it. */
	class RebuildingPlayers : private FStrip, public FBuildingPlayersTest
	{
	protected:
		RebuildingPlayers() : FBuildingPlayersTest(TEXT("/Strip/Ground"))
		{
			AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
		}

		class FBuilder;
	};

	enum EChange
	{
		/** Adds a signal where two tracks meet. */
		SetSignal,
		/** Divides a track by adding a signal in its middle. */
		CutTrack,
		/** Adds a branch. It is dismantled when the next one is built. */
		LayBranch,
		/** Dismantles a track and builds it again. */
		RelayTrack,
		NumChanges,
	};

	/** Walks along the line and changes something at each place, click by click. */
	class RebuildingPlayers::FBuilder
	{
	public:
		FBuilder(const RebuildingPlayers& test, const FRailwayBench& railway, const TCHAR* name, FNetMachine& machine, int32 seed)
			: Test(test), Railway(railway), Name(name), Machine(machine), Random(seed), Change(seed % NumChanges)
		{
			NumDone.SetNumZeroed(NumChanges);
		}

		/** Called in each frame. Without `canBegin`, the builder only finishes the current change. Returns false after that. */
		bool Work(bool canBegin)
		{
			constexpr int32 Patience = 15 * 32;
			if (Steps.IsEmpty())
			{
				if (!Gap.IsEmpty())
				{
					PlanToCloseGap();
				}
				else if (canBegin)
				{
					Change = (Change + 1) % NumChanges;
					Plan();
				}
			}
			else if (++NumFrames > Patience)
			{
				++NumGivenUp;
				Release();
				// This makes the build gun forget the first click of a line.
				Machine.Do([&] { Test.GetBody(Machine)->HotKeyDismantle(); });
				Steps.Reset();
				NumFrames = 0;
			}
			else if (Steps[0]())
			{
				Steps.RemoveAt(0);
				NumFrames = 0;
				NumDone[Change] += Steps.IsEmpty() && Gap.IsEmpty();
			}
			return canBegin || !Steps.IsEmpty() || !Gap.IsEmpty();
		}

		const FBuilder* Other = nullptr;
		/** Number of changes of each type. */
		TArray<int32> NumDone;
		int32 NumGivenUp = 0;

	private:
		/** End of a track, and places relative to it. */
		struct FPlace
		{
			explicit FPlace(const UQPRailroadTrackConnectionComponent* end)
				: Joint(end->GetConnectorLocation()), Way(end->GetForwardVector()), Aside(end->GetRightVector())
			{
			}
			FVector At(double along, double aside = 0, double above = 0) const
			{
				return Joint + Way * along + Aside * aside + FVector(0, 0, above);
			}
			/** Place to aim at above the rail. A lower aim from far away would hit the near side of the track. */
			FVector OnRail(double along) const { return At(along, 0, 58); }

			FVector Joint;
			FVector Way;
			FVector Aside;
		};

		// Places for changes

		static bool IsFree(AQPBuildableRailroadTrack* track)
		{
			return !track->GetIsOwnedByPlatform() && track->GetOverlappingTracks().IsEmpty();
		}
		/**
		 * Returns true if the track is straight, long and built in the direction of the trains. Beside switches, a signal would block the
		 * line.
		 */
		static bool IsPlain(AQPBuildableRailroadTrack* track)
		{
			const UQPRailroadTrackConnectionComponent* const begin = track->GetConnection(0);
			const UQPRailroadTrackConnectionComponent* const end = track->GetConnection(1);
			const FVector way = end->GetForwardVector();
			// Trains go east on one side of the ring, and back on the other.
			return IsFree(track) && (track->GetActorLocation().Y < 0) == (way.X > 0) && track->GetLength() > 3000 &&
				   begin->GetForwardVector().Equals(-way, 0.01) && begin->GetConnections().Num() == 1 &&
				   end->GetConnections().Num() == 1 && IsFree(end->GetConnections()[0]->GetTrack());
		}
		bool HasRoom(AQPBuildableRailroadTrack* track) const
		{
			if (!IsPlain(track))
			{
				return false;
			}
			const UQPRailroadTrackConnectionComponent* const end = track->GetConnection(1);
			switch (Change)
			{
			case SetSignal:
				return !end->GetFacingSignal() && !end->GetTrailingSignal();
			case CutTrack:
				return track->GetLength() > 2 * ShortestBlock;
			case LayBranch:
				return IsPlain(end->GetConnections()[0]->GetTrack());
			case RelayTrack:
				// Needs a signal before the gap. Otherwise trains that wait there could run into trains behind the gap.
				return track->GetConnection(0)->GetConnections()[0]->GetFacingSignal() != nullptr && !IsBesideGapOf(Other, track);
			default:
				return true;
			}
		}
		/** If the track beside the other builder's gap was dismantled, too, each builder would wait for the other one. */
		static bool IsBesideGapOf(const FBuilder* builder, const AQPBuildableRailroadTrack* track)
		{
			constexpr double Near = 200;
			return builder && builder->Gap.ContainsByPredicate(
								  [track](const FVector& end)
								  {
									  return track->GetConnection(0)->GetConnectorLocation().Equals(end, Near) ||
											 track->GetConnection(1)->GetConnectorLocation().Equals(end, Near);
								  });
		}
		const UQPRailroadTrackConnectionComponent* FindEnd(
			const FVector& place, TFunctionRef<bool(const UQPRailroadTrackConnectionComponent*)> isRight) const
		{
			constexpr double Near = 200;
			for (const AQPBuildableRailroadTrack* const track : Railway.GetTracks())
			{
				for (const int32 index : {0, 1})
				{
					const UQPRailroadTrackConnectionComponent* const end = track->GetConnection(index);
					if (end->GetConnectorLocation().Equals(place, Near) && isRight(end))
					{
						return end;
					}
				}
			}
			return nullptr;
		}

		// Plans for each type of change

		void Plan()
		{
			if (Change == LayBranch && Branch.IsValid() && !Branch->GetIsDismantled())
			{
				const FPlace end(Branch->GetConnection(1));
				GoTo(end.At(-400, Stand));
				TakeDown(end.OnRail(-300), Branch.Get());
				return;
			}
			const TArray<AQPBuildableRailroadTrack*> tracks =
				Railway.GetTracks().FilterByPredicate([this](AQPBuildableRailroadTrack* track) { return HasRoom(track); });
			if (tracks.IsEmpty())
			{
				return;
			}
			AQPBuildableRailroadTrack* const track = tracks[Random.RandRange(0, tracks.Num() - 1)];
			const FPlace end(track->GetConnection(1));
			const double length = track->GetLength();
			switch (Change)
			{
			case SetSignal:
				PlanSignal(end, -150);
				break;
			case CutTrack:
				PlanSignal(end, -Random.FRandRange(ShortestBlock, length - ShortestBlock));
				break;
			case LayBranch:
				PlanBranch(end);
				break;
			case RelayTrack:
				Gap = {end.At(-length), end.Joint};
				GapAside = end.Aside;
				GoTo(end.At(-length / 2, Stand));
				TakeDown(end.OnRail(-length / 2), track);
				break;
			}
		}
		void PlanSignal(const FPlace& end, double along)
		{
			GoTo(end.At(along, Stand));
			Take(TEXT("Recipe_BuildBlockSignal"));
			Click(end.OnRail(along));
			Steps.Add([this, place = end.At(along)]
				{ return FindEnd(place, [](const auto* joint) { return joint->GetFacingSignal() != nullptr; }) != nullptr; });
		}
		void PlanBranch(const FPlace& joint)
		{
			const FVector aim = joint.At(4000, 1600);
			GoTo(joint.At(1000, 2 * Stand));
			Take(TEXT("Recipe_BuildTrack"));
			// If the player aimed before the joint, the new track would lead back.
			Click(joint.OnRail(150), 0);
			Click(aim);
			Steps.Add(
				[this, aim]
				{
					const UQPRailroadTrackConnectionComponent* const end =
						FindEnd(aim, [](const auto* other) { return !other->IsConnected(); });
					Branch = end ? end->GetTrack() : nullptr;
					return end != nullptr;
				});
		}
		void PlanToCloseGap()
		{
			const FVector way = (Gap[1] - Gap[0]).GetSafeNormal();
			// The track may still exist, or somebody else has split it.
			const auto isClosed = [this, way]
			{
				const auto isJoined = [this](const FVector& place, const FVector& outwards) {
					return FindEnd(
						place, [&](const auto* end) { return end->IsConnected() && (end->GetForwardVector() | outwards) > 0; });
				};
				if (isJoined(Gap[0], -way) && isJoined(Gap[1], way))
				{
					Gap.Reset();
				}
				return Gap.IsEmpty();
			};
			if (!isClosed())
			{
				GoTo(Gap[0] + way * 400 + GapAside * Stand);
				Take(TEXT("Recipe_BuildTrack"));
				// Trains wait on the track before the gap.
				Click(Gap[0] + way * 100, 0);
				GoTo(Gap[1] - way * 400 + GapAside * Stand);
				Click(Gap[1] - way * 100, 1);
				Steps.Add(isClosed);
			}
		}

		// Steps of a player

		void GoTo(const FVector& place)
		{
			Steps.Add(
				[this, place]
				{
					constexpr int32 UntilItIsSeen = 20;
					AQPCharacterPlayer* const body = Test.FindOnServer(Name)->GetPawn<AQPCharacterPlayer>();
					if (FVector::Dist2D(body->GetActorLocation(), place) > 150)
					{
						body->TeleportTo(FVector(place.X, place.Y, 100), FRotator::ZeroRotator, false, true);
						NumFrames = 0;
					}
					return FVector::Dist2D(Test.GetBody(Machine)->GetActorLocation(), place) < 300 && NumFrames > UntilItIsSeen;
				});
		}
		void Take(const TCHAR* recipe)
		{
			Steps.Add(
				[this, type = TSubclassOf<UQPRecipe>(LoadSample<UQPRecipe>(TEXT("Railways"), recipe))]
				{
					const AQPHologram* const preview = Test.GetPreview(Machine);
					const bool isInHand = preview && preview->GetRecipe() == type;
					if (!isInHand && NumFrames % 32 == 1)
					{
						Machine.Do([&] { Test.GetBody(Machine)->HotKeyRecipe(type); });
					}
					return isInHand;
				});
		}
		/**
		 * Clicks at a place. `joinedEnd` is the end of the new track that has to snap to an existing one. A passing train may hide it for a
		 * while.
		 */
		void Click(const FVector& aim, int32 joinedEnd = INDEX_NONE)
		{
			Steps.Add(
				[this, aim, joinedEnd]
				{
					constexpr int32 UntilItIsThere = 5;
					Test.LookAt(Machine, aim);
					const AQPHologram* const preview = Test.GetPreview(Machine);
					const bool isReady = preview && !preview->IsHidden() && preview->CanTakeNextBuildStep() &&
										 (joinedEnd == INDEX_NONE ||
											 CastChecked<const AQPSplineHologram>(preview)->IsConnectionSnapped(joinedEnd == 1));
					if (NumFrames > UntilItIsThere && isReady)
					{
						Hold();
						return true;
					}
					return false;
				});
			Steps.Add(
				[this, aim]
				{
					Test.LookAt(Machine, aim);
					if (NumFrames == 2)
					{
						Release();
					}
					return NumFrames > 5;
				});
		}
		/** Dismantles a track once no train is on it. */
		void TakeDown(const FVector& aim, AQPBuildableRailroadTrack* track)
		{
			const auto getGun = [this]
			{ return Cast<UQPBuildGunStateDismantle>(Test.GetBody(Machine)->GetBuildGun()->GetCurrentState()); };
			Steps.Add(
				[this, getGun]
				{
					// The key also ends the dismantle mode, so it is pressed only now and then.
					if (!getGun() && NumFrames % 32 == 1)
					{
						Machine.Do([&] { Test.GetBody(Machine)->HotKeyDismantle(); });
					}
					return getGun() != nullptr;
				});
			Steps.Add(
				[this, aim, getGun, track = TWeakObjectPtr<AQPBuildableRailroadTrack>(track)]
				{
					Test.LookAt(Machine, aim);
					if (!track.IsValid() || track->GetIsDismantled())
					{
						Release();
						return true;
					}
					const bool isSeen = getGun() && getGun()->GetSelectedActor() == Test.Bench.FindCopy(Machine, track.Get());
					const int32 moment = NumFrames % 64;
					if (moment == 20 && isSeen)
					{
						Hold();
					}
					else if (moment == 63)
					{
						Release();
					}
					return false;
				});
		}
		void Hold() const { Machine.GetScreen().Press(EKeys::LeftMouseButton); }
		void Release() const { Machine.GetScreen().Release(EKeys::LeftMouseButton); }

		static constexpr double Stand = 900;
		/** Minimum length of a block. A train in a shorter block would stick out of it, and the next train would hit its end. */
		static constexpr double ShortestBlock = 3500;
		const RebuildingPlayers& Test;
		const FRailwayBench& Railway;
		const TCHAR* const Name;
		FNetMachine& Machine;
		FRandomStream Random;
		int32 Change;
		TArray<TFunction<bool()>> Steps;
		/** Number of frames since the step began. */
		int32 NumFrames = 0;
		TWeakObjectPtr<AQPBuildableRailroadTrack> Branch;
		/** Ends of the track that has to be built again. GapAside is the direction in which the player stands. */
		TArray<FVector> Gap;
		FVector GapAside = FVector::ZeroVector;
	};

	/** Returns true if the train touches another one. Trains that collide stop, and fast ones derail. */
	bool DoesTouchAny(const AQPTrain* train)
	{
		constexpr double Radius = 250;
		constexpr double Tolerance = 1;
		const auto getReach = [](const AQPRailroadVehicle* vehicle)
		{ return vehicle->GetActorForwardVector() * (vehicle->GetLength() / 2 - Radius); };
		const auto doTouch = [&](const AQPRailroadVehicle* vehicle, const AQPRailroadVehicle* other, double side)
		{
			const FVector tip = vehicle->GetActorLocation() + getReach(vehicle) * side;
			const FVector place = other->GetActorLocation();
			const FVector reach = getReach(other);
			return FVector::Dist(FMath::ClosestPointOnSegment(tip, place - reach, place + reach), tip) < 2 * Radius + Tolerance;
		};
		for (const AQPTrain* const near : train->GetSimulationData().NearTrains)
		{
			for (const AQPRailroadVehicle* const vehicle : train->GetConsist().Vehicles)
			{
				for (const AQPRailroadVehicle* const other : near->GetConsist().Vehicles)
				{
					if (doTouch(vehicle, other, -1) || doTouch(vehicle, other, 1))
					{
						return true;
					}
				}
			}
		}
		return false;
	}

	int32 GetSetting(const char* name, int32 usual)
	{
		const char* const text = std::getenv(name);
		return text ? std::atoi(text) : usual;
	}
}

// For a long test, use RAILWAY_TRAINS=60 RAILWAY_SECONDS=600. RAILWAY_SEED selects other places.
TEST_F(RebuildingPlayers, LetAllTrainsArrive)
{
	const int32 numTrains = GetSetting("RAILWAY_TRAINS", 4);
	const int32 seconds = GetSetting("RAILWAY_SECONDS", 0);
	const int32 seed = GetSetting("RAILWAY_SEED", 1);
	FRailwayRing ring(Bench.Server, FMath::Max(numTrains / 6 * 2, 2), 0, nullptr, FVector::ZeroVector, 3);
	ring.AddTrains(numTrains, 1);
	// The builders begin with different changes.
	FBuilder builders[] = {
		{*this, ring, TEXT("Ann"), Join(TEXT("Ann")), seed}, {*this, ring, TEXT("Ben"), Join(TEXT("Ben")), seed + 2}};
	builders[0].Other = &builders[1];
	builders[1].Other = &builders[0];
	FString collision;
	const auto step = [&]
	{
		Bench.Step();
		for (const AQPTrain* const train : ring.Trains)
		{
			if (collision.IsEmpty() && (train->IsDerailed() || DoesTouchAny(train)))
			{
				collision = train->GetTrainName().ToString() + TEXT("\n") + ring.Describe();
			}
		}
	};

	// Runs until each builder has made every type of change.
	constexpr double Patience = 100;
	const double end = Bench.Server->GetTimeSeconds() + seconds;
	bool isBusy = true;
	while (isBusy && collision.IsEmpty() && Bench.Server->GetTimeSeconds() < end + Patience)
	{
		step();
		const bool canBegin =
			Bench.Server->GetTimeSeconds() < end || builders[0].NumDone.Contains(0) || builders[1].NumDone.Contains(0);
		isBusy = false;
		for (FBuilder& builder : builders)
		{
			isBusy |= builder.Work(canBegin);
		}
	}
	ASSERT_EQ(FString(), collision);
	EXPECT_FALSE(isBusy) << "given up: " << builders[0].NumGivenUp << " and " << builders[1].NumGivenUp;

	while (!Bench.Clients.IsEmpty())
	{
		Bench.RemoveClient(*Bench.Clients.Last());
	}
	EXPECT_TRUE(ring.RunUntilAllArrive(1, 1200, step)) << ring.Describe();
	EXPECT_EQ(FString(), collision);
}
