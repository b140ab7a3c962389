#include "Engine/NetConnection.h"
#include "Engine/Texture2D.h"
#include "Environment/QPBuildableRadarTower.h"
#include "HAL/IConsoleManager.h"
#include "JoinedPlayers.h"
#include "Mangle.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapManager.h"
#include "Map/QPRadarTowerRepresentation.h"
#include "Map/QPWarningIndicatorRepresentation.h"
#include "Materials/MaterialInterface.h"
#include "RailwayBench.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Storage/QPCrate.h"
#include "TransportWorld.h"

// Marks on the map of the server have to appear on the maps of all clients

namespace
{
	class MapMarks : public FJoinedPlayersTest
	{
	protected:
		/** Describes the marks that come from the server, by id. */
		static TMap<FString, FString> Describe(const UWorld* world)
		{
			TArray<UQPActorRepresentation*> marks;
			if (const AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(world))
			{
				manager->GetAllActorRepresentations(marks);
			}
			TMap<FString, FString> found;
			for (const UQPActorRepresentation* const mark : marks)
			{
				if (mark->IsLocal())
				{
					continue;
				}
				const FVector place = mark->GetActorLocation();
				FString text = FString::Printf(TEXT("%s %s %s %s %s, fog %.0f, at %.0f %.0f, static %d, shown %d %d, far %d"),
					*mark->GetClass()->GetName(), *mark->GetRepresentationText().ToString(),
					*GetNameSafe(mark->GetRepresentationTexture()), *GetNameSafe(mark->GetRepresentationCompassMaterial()),
					*mark->GetRepresentationColor().ToString(), mark->GetFogOfWarRevealRadius(), place.X / 200, place.Y / 200,
					mark->IsActorStatic(), mark->GetShouldShowInCompass(), mark->GetShouldShowOnMap(),
					int32(mark->GetCompassViewDistance()));
				if (!mark->IsActorStatic())
				{
					text += FString::Printf(TEXT(", looks %.0f"), FRotator::ClampAxis(mark->GetActorRotation().Yaw + 5) / 10);
				}
				if (const auto* const warning = Cast<UQPWarningIndicatorRepresentation>(mark))
				{
					text += warning->IsWarningIndicatorVisible() ? TEXT(", warns") : TEXT(", is well");
				}
				if (const auto* const mast = Cast<UQPRadarTowerRepresentation>(mark))
				{
					TArray<FScanObjectPair> signals;
					mast->GetFoundWeakSignals(signals);
					for (const FScanObjectPair& signal : signals)
					{
						text += FString::Printf(TEXT(", %d %s"), signal.NumActorsFound, *GetNameSafe(signal.ItemDescriptor));
					}
				}
				found.Add(mark->GetRepresentationID().ToString(), text);
			}
			return found;
		}
		/** Returns the marks that differ between the client's map and the server's. */
		FString FindQuarrel(const FNetMachine& client) const
		{
			const TMap<FString, FString> real = Describe(Bench.Server);
			TMap<FString, FString> seen = Describe(client);
			for (const auto& [id, text] : real)
			{
				FString known;
				seen.RemoveAndCopyValue(id, known);
				if (known != text)
				{
					return FString::Printf(TEXT("'%s' instead of '%s'"), *known, *text);
				}
			}
			return seen.IsEmpty() ? FString() : TEXT("Gone: ") + seen.begin()->Value;
		}
		void ExpectAgreement(const FNetMachine& client)
		{
			EXPECT_TRUE(Bench.StepUntil([&] { return FindQuarrel(client).IsEmpty(); }, 20)) << FindQuarrel(client);
			TArray<FMapMarker> real, seen;
			AQPMapManager::Get(Bench.Server)->GetMapMarkers(real);
			AQPMapManager::Get(client)->GetMapMarkers(seen);
			EXPECT_EQ(real.Num(), 1) << "the flag";
			EXPECT_TRUE(real == seen);
		}
		void AddCrates(int32 count)
		{
			for (; count > 0; --count)
			{
				const FVector place(90000, 300 * Crates.Num(), 100);
				Crates.Add(Bench.Server->SpawnActor<AQPCrate>(
					LoadSample<AQPCrate>(TEXT("World/Crate_Items")), place, FRotator::ZeroRotator));
			}
		}

		TArray<AQPCrate*> Crates;
	};
}

TEST_F(MapMarks, AreReplicatedToAllClientsInParts)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	const FRailwayBench railway(Bench.Server);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 9000, 0}, {8000, 9000, 0}, {16000, 9000, 0}});
	AQPTrain* const train = railway.AddTrain(line[0], 4000);
	AQPBuildableRailroadStation* const station = railway.AddStation({17600, 9000, 0}, {1, 0, 0});
	AQPWheeledVehicle* const truck = yard.BuildTruck({3000, 3000, 100});
	yard.BuildStation({80000, 3000, 0});
	yard.BuildPort({80000, 9000, 0});
	yard.Build<AQPBuildableRadarTower>(TEXT("World/Build_RadarMast"), {80000, -9000, 0});
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Equipment/BP_MarkerFlag")), FVector(500, 0, 0), FRotator::ZeroRotator);
	AddCrates(100);
	ExpectAgreement(ann);

	// Ben joins later, over a good connection. Each frame brings at most one update of 7 marks.
	Bench.Network.SetConditions({});
	IConsoleManager::Get().FindConsoleVariable(TEXT("net.RepresentationManager.MaxUpdatesPerUpdate"))->Set(7);
	FNetMachine& ben = Bench.StartClient(TEXT("?Name=Ben"));
	int32 known = 0;
	int32 most = 0;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const int32 before = Exchange(known, ben.GetWorld() ? Describe(ben).Num() : 0);
			most = FMath::Max(most, known - before);
			return known > 100;
		}));
	EXPECT_LE(most, 7);
	ExpectAgreement(ben);

	// Many marks change while the connections are bad.
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.03f, .Loss = 0.1f});
	for (int32 round = 0; round < 5; ++round)
	{
		for (int32 count = 0; count < 15; ++count)
		{
			Crates[round * 20 + count]->Destroy();
		}
		Bench.Step(round);
		AddCrates(10);
		Bench.Step(3);
	}
	station->GetStationIdentifier()->SetStationName(FText::AsCultureInvariant(TEXT("Millbrook")));
	railway.Schedule(train, {station});
	truck->SetActorLocationAndRotation(
		FVector(48000, 38000, 100), FRotator(0, 87, 0), false, nullptr, ETeleportType::TeleportPhysics);
	APawn* const body = FindOnServer(TEXT("Ann"))->GetPawn();
	body->SetActorLocation(FVector(48000, 48000, 100), false, nullptr, ETeleportType::TeleportPhysics);
	Bench.Step(32 * 8);
	ExpectAgreement(ann);
	ExpectAgreement(ben);
	const UQPActorRepresentation* const halt =
		AQPActorRepresentationManager::Get(Bench.Server)->FindActorRepresentation(station->GetStationIdentifier());
	ASSERT_TRUE(halt);
	EXPECT_EQ(halt->GetRepresentationText().ToString(), TEXT("Millbrook"));

	// When an actor comes back into range, its mark finds it again.
	EXPECT_FALSE(Bench.FindCopy(ben, body));
	body->SetActorLocation(FVector(0, 0, 100), false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ben, body) != nullptr; }));
	EXPECT_TRUE(AQPActorRepresentationManager::Get(ben)->FindActorRepresentation(Bench.FindCopy(ben, body)));
}

TEST_F(MapMarks, SurviveCorruptUpdates)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	yard.Build<AQPBuildableRadarTower>(TEXT("World/Build_RadarMast"), {80000, -9000, 0});
	AddCrates(3);
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(Bench.Server);
	TArray<UQPActorRepresentation*> marks;
	manager->GetAllActorRepresentations(marks);
	FQPActorRepresentationReplicator sender;
	for (UQPActorRepresentation* const mark : marks)
	{
		sender.Add(*mark);
	}

	// The first message contains all marks, the second only the changes.
	TArray<uint8> messages[2];
	TSharedPtr<INetDeltaBaseState> known;
	FNetDeltaSerializeInfo info;
	for (TArray<uint8>& message : messages)
	{
		info.Map = Bench.GetConnection(ann)->PackageMap;
		info.Object = manager;
		FNetBitWriter writer(info.Map);
		info.Writer = &writer;
		info.OldState = known.Get();
		TSharedPtr<INetDeltaBaseState> sent;
		info.NewState = &sent;
		ASSERT_TRUE(sender.NetDeltaSerialize(info));
		known = sent;
		message = *writer.GetBuffer();
		sender.Remove(*marks[0]);
		sender.MarkMoved(*marks[1]);
		sender.MarkUpdated(*marks.Last());
		Bench.Step(16);
	}

	AQPActorRepresentationManager* const copy = Bench.FindCopy(ann, manager);
	// Removes the listeners, because the map would update its fog each time.
	copy->mOnActorRepresentationAdded.Clear();
	copy->mOnActorRepresentationUpdated.Clear();
	info = {};
	info.Map = ann.GetController()->GetNetConnection()->PackageMap;
	info.Object = copy;
	const auto read = [&info](FQPActorRepresentationReplicator& receiver, const TArray<uint8>& bytes)
	{
		FNetBitReader reader(info.Map, bytes.GetData(), bytes.Num() * 8);
		info.Reader = &reader;
		receiver.NetDeltaSerialize(info);
		return !reader.IsError();
	};
	for (const TArray<uint8>& message : messages)
	{
		ReadMangled(message,
			[&](const TArray<uint8>& bytes)
			{
				FQPActorRepresentationReplicator receiver;
				EXPECT_TRUE(&message == &messages[0] || read(receiver, messages[0]));
				read(receiver, bytes);
			});
	}
}
