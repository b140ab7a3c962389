#include "BuildingPlayers.h"
#include "Containers/StringConv.h"
#include "Framework/QPGameState.h"
#include "Holograms/QPConstructDisqualifier.h"
#include "Math/RandomStream.h"
#include "RailwayRing.h"

namespace
{
	/** Flat ground, longer than it is wide. */
	struct FStrip
	{
		FStrip()
		{
			Content.Write(TEXT("Strip.json"), R"({
				"Strip": {
					"type": "Map",
					"actors": {
						"Ground": {
							"class": "BlockingVolume",
							"location": [0, 0, -500],
							"components": {
								"BrushComponent0": {
									"BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 600000, "Y": 60000, "Z": 1000 }] } }
								}
							}
						},
						"Start": { "class": "PlayerStart", "location": [0, 0, 100] }
					}
				}
			})");
		}

		const FContentFolder Content{TEXT("/Strip/")};
	};

	/** People who rebuild a ring with their own hands while trains run on it. */
	class RebuildingPlayers : private FStrip, public FBuildingPlayersTest
	{
	protected:
		RebuildingPlayers() : FBuildingPlayersTest(TEXT("/Strip/Strip"))
		{
			AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
		}

		class FBuilder;
	};

	/** Goes from place to place along the line and changes something there, click by click. */
	class RebuildingPlayers::FBuilder
	{
	public:
		FBuilder(const RebuildingPlayers& test, const FRailwayBench& railway, const TCHAR* name, FNetMachine& machine, int32 seed)
			: Test(test), Railway(railway), Name(name), Machine(machine), Random(seed)
		{
		}

		/** In each frame. False when the player has nothing to do and shall not begin anything new. */
		bool Work(bool canBegin)
		{
			if (Steps.IsEmpty())
			{
				if (!canBegin && Gap.IsEmpty())
				{
					return false;
				}
				Plan();
				return true;
			}
			constexpr int32 Patience = 32 * 15;
			if (++NumFrames > Patience)
			{
				++NumGivenUp;
				TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
				const AQPHologram* const preview = Test.GetPreview(Machine);
				if (preview)
					preview->GetConstructDisqualifiers(reasons);
				fprintf(stderr, "TMP %s gave up %s, %d steps left, preview %d hidden %d, %s\n", TCHAR_TO_UTF8(Name), What,
					Steps.Num(), preview != nullptr, preview && preview->IsHidden(),
					reasons.IsEmpty() ? "" : TCHAR_TO_UTF8(*reasons.Last()->GetName()));
				Release();
				// It forgets the first click of a line.
				Machine.Do([&] { Test.GetBody(Machine)->HotKeyDismantle(); });
				NumFrames = 0;
				Steps.Reset();
			}
			else if (Steps[0]())
			{
				NumFrames = 0;
				Steps.RemoveAt(0);
				if (Steps.IsEmpty())
				{
					++NumChanges;
				}
			}
			return true;
		}

		int32 NumChanges = 0;
		int32 NumGivenUp = 0;

	private:
		/** Seen from its begin, beside it and above it. */
		struct FPlace
		{
			FVector Joint;
			FVector Way;
			FVector Aside;

			FVector At(double along, double aside = 0, double above = 58) const
			{
				return Joint + Way * along + Aside * aside + FVector(0, 0, above);
			}
		};
		static FPlace GetPlace(const UQPRailroadTrackConnectionComponent* end)
		{
			return {end->GetConnectorLocation(), end->GetForwardVector(), end->GetRightVector()};
		}

		static bool IsFree(AQPBuildableRailroadTrack* track)
		{
			return !track->GetIsOwnedByPlatform() && track->GetOverlappingTracks().IsEmpty();
		}
		/** Beside switches a signal would bar the line. */
		static bool IsPlain(AQPBuildableRailroadTrack* track)
		{
			const auto& before = track->GetConnection(0)->GetConnections();
			const auto& behind = track->GetConnection(1)->GetConnections();
			// Trains go east on the one side and back on the other.
			const FVector way = track->GetConnection(1)->GetForwardVector();
			return (track->GetActorLocation().Y < 0) == (way.X > 0) && IsFree(track) && track->GetLength() > 3000 &&
				   before.Num() == 1 && behind.Num() == 1 && IsFree(behind[0]->GetTrack()) &&
				   track->GetConnection(0)->GetForwardVector().Equals(-track->GetConnection(1)->GetForwardVector(), 0.01);
		}

		/** Two tracks meet there. */
		bool IsJoined(const FVector& place) const
		{
			int32 count = 0;
			for (const AQPBuildableRailroadTrack* const track : Railway.GetTracks())
			{
				for (int32 end = 0; end < 2; ++end)
				{
					const UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
					count += connection->IsConnected() && connection->GetConnectorLocation().Equals(place, 10);
				}
			}
			return count > 1;
		}

		void Plan()
		{
			constexpr double Stand = 900;
			What = "gap";
			if (!Gap.IsEmpty())
			{
				const FPlace begin{Gap[0], (Gap[1] - Gap[0]).GetSafeNormal(), GapAside};
				const FPlace end{Gap[1], begin.Way, GapAside};
				GoTo(begin.At(400, Stand));
				Take(TEXT("/Game/Railways/Recipe_BuildTrack"));
				// Trains wait on the track before it.
				Click(begin.At(100, 0, 0));
				GoTo(end.At(-400, Stand));
				Click(end.At(-100, 0, 0));
				Steps.Add(
					[this]
					{
						// Somebody may have cut the new track already.
						const bool isClosed = IsJoined(Gap[0]) && IsJoined(Gap[1]);
						if (isClosed)
						{
							Gap.Reset();
						}
						return isClosed;
					});
				return;
			}
			const TArray<AQPBuildableRailroadTrack*> tracks = Railway.GetTracks().FilterByPredicate(&FBuilder::IsPlain);
			ASSERT_FALSE(tracks.IsEmpty());
			AQPBuildableRailroadTrack* const track = tracks[Random.RandRange(0, tracks.Num() - 1)];
			UQPRailroadTrackConnectionComponent* const end = track->GetConnection(1);
			const FPlace joint = GetPlace(end);
			const double length = track->GetLength();
			const int32 kind = Random.RandRange(0, 3);
			static const char* const names[] = {"signal", "cut", "branch", "take down"};
			What = names[kind];
			switch (kind)
			{
			case 0:
				// Where two tracks meet.
				if (!end->GetFacingSignal() && !end->GetTrailingSignal())
				{
					GoTo(joint.At(-400, Stand));
					Take(TEXT("/Game/Railways/Recipe_BuildBlockSignal"));
					Click(joint.At(-150));
				}
				break;
			case 1:
			{
				// Where it cuts one in two.
				const double place = -Random.FRandRange(1300, length - 1300);
				GoTo(joint.At(place, Stand));
				Take(TEXT("/Game/Railways/Recipe_BuildBlockSignal"));
				Click(joint.At(place));
				break;
			}
			case 2:
				if (Branch.IsValid() && !Branch->GetIsDismantled())
				{
					const FPlace branch = GetPlace(Branch->GetConnection(1));
					GoTo(branch.At(-400, Stand));
					TakeDown(branch.At(-300), Branch);
					break;
				}
				GoTo(joint.At(400, Stand + 1500));
				Take(TEXT("/Game/Railways/Recipe_BuildTrack"));
				Click(joint.At(-150));
				Click(joint.At(6000, 1000, 0));
				Steps.Add(
					[this, joint]
					{
						for (AQPBuildableRailroadTrack* const built : Railway.GetTracks())
						{
							if (built->GetConnection(1)->GetConnectorLocation().Equals(joint.At(6000, 1000, 0), 100))
							{
								Branch = built;
							}
						}
						return Branch.IsValid();
					});
				break;
			case 3:
				GoTo(joint.At(-length / 2, Stand));
				TakeDown(joint.At(-length / 2), track);
				Steps.Add(
					[this, joint, length]
					{
						Gap = {joint.At(-length, 0, 0), joint.Joint};
						GapAside = joint.Aside;
						return true;
					});
				break;
			}
		}

		// What a player does.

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
			const FString path = recipe;
			int32 slash = INDEX_NONE;
			path.FindLastChar(TEXT('/'), slash);
			const TSubclassOf<UQPRecipe> type =
				LoadClass<UQPRecipe>(nullptr, *(path + TEXT(".") + path.Mid(slash + 1) + TEXT("_C")));
			Steps.Add(
				[this, type]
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
		void Click(const FVector& aim)
		{
			Steps.Add(
				[this, aim]
				{
					constexpr int32 UntilItIsThere = 5;
					Test.LookAt(Machine, aim);
					const AQPHologram* const preview = Test.GetPreview(Machine);
					const bool isReady = preview && !preview->IsHidden() && preview->CanTakeNextBuildStep();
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
		/** Once no train is on it. */
		void TakeDown(const FVector& aim, TWeakObjectPtr<AQPBuildableRailroadTrack> track)
		{
			Steps.Add(
				[this]
				{
					Machine.Do([&] { Test.GetBody(Machine)->HotKeyDismantle(); });
					return true;
				});
			Steps.Add(
				[this, aim, track]
				{
					Test.LookAt(Machine, aim);
					if (track.IsValid() && !track->GetIsDismantled())
					{
						NumFrames % 64 == 20 ? Hold() : NumFrames % 64 == 63 ? Release() : void();
						return false;
					}
					Release();
					return true;
				});
		}
		void Hold() const { Machine.GetScreen().Press(EKeys::LeftMouseButton); }
		void Release() const { Machine.GetScreen().Release(EKeys::LeftMouseButton); }

		const RebuildingPlayers& Test;
		const FRailwayBench& Railway;
		const TCHAR* const Name;
		FNetMachine& Machine;
		FRandomStream Random;
		TArray<TFunction<bool()>> Steps;
		const char* What = "";
		int32 NumFrames = 0;
		TWeakObjectPtr<AQPBuildableRailroadTrack> Branch;
		/** Where a track was taken down: its ends, and where the player stands. */
		TArray<FVector> Gap;
		FVector GapAside = FVector::ZeroVector;
	};
}

TEST_F(RebuildingPlayers, LetAllTrainsArrive)
{
	const auto getSetting = [](const char* name, int32 usual)
	{
		const char* const text = getenv(name);
		return text ? atoi(text) : usual;
	};
	const int32 numTrains = getSetting("RAILWAY_TRAINS", 8);
	const int32 seconds = getSetting("RAILWAY_SECONDS", 60);
	FRailwayRing ring(Bench.Server, FMath::Max(numTrains / 6 * 2, 4));
	ring.AddTrains(numTrains, 1);
	FBuilder builders[] = {{*this, ring, TEXT("Ann"), Join(TEXT("Ann")), getSetting("RAILWAY_SEED", 1)},
		{*this, ring, TEXT("Ben"), Join(TEXT("Ben")), getSetting("RAILWAY_SEED", 1) + 1000}};
	const double end = Bench.Server->GetTimeSeconds() + seconds;
	const auto step = [&]
	{
		Bench.Step();
		for (FBuilder& builder : builders)
		{
			builder.Work(Bench.Server->GetTimeSeconds() < end);
		}
		for (const AQPTrain* const train : ring.Trains)
		{
			ASSERT_FALSE(train->IsDerailed()) << train->GetTrainName().ToString();
		}
	};
	while (Bench.Server->GetTimeSeconds() < end && !HasFatalFailure())
	{
		step();
	}
	for (const FBuilder& builder : builders)
	{
		EXPECT_GT(builder.NumChanges, seconds / 20);
		RecordProperty("changes", builder.NumChanges);
		RecordProperty("given_up", builder.NumGivenUp);
	}
	EXPECT_TRUE(ring.RunUntilAllArrive(2, 900, step)) << ring.Describe();
}
