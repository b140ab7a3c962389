#include "Components/StaticMeshComponent.h"
#include "JoinedPlayers.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerCircuit.h"
#include "SampleContent.h"
#include "TestPlants.h"

using PowerGrids = FJoinedPlayersTest;

TEST_F(PowerGrids, StatisticsKeepUpdatingWhenCircuitsMerge)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	UWorld* const world = Bench.Server;
	const auto connect = [world](UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second)
	{ EXPECT_TRUE(world->SpawnActor<AQPBuildableWire>()->Connect(first, second)); };
	const auto addPlant = [&](float production, ATestPole* pole)
	{
		ATestPlant* const plant = world->SpawnActor<ATestPlant>();
		plant->Power->SetBaseProduction(production);
		connect(plant->Connection, pole->Connection);
	};
	ATestPole* const near = world->SpawnActor<ATestPole>();
	ATestPole* const far = world->SpawnActor<ATestPole>();
	for (int32 index = 0; index < 4; ++index)
	{
		addPlant(50, far);
	}
	Bench.Step(16);
	const auto readsProduction = [&](float expected)
	{
		const ATestPole* const pole = Cast<ATestPole>(Bench.FindCopy(ann, near));
		const UQPPowerCircuit* const circuit = pole ? pole->GetPowerCircuit() : nullptr;
		FPowerCircuitStats stats;
		if (circuit)
		{
			circuit->GetStats(stats);
		}
		FPowerGraphPoint latest;
		stats.GetLastGraphPoint(latest);
		return latest.ProductionCapacity == expected;
	};

	// Ann has the pole open before anything is connected to it, and while its circuit merges with the other one.
	IQPUseableInterface::Execute_RegisterInteractingPlayer(near, body);
	addPlant(50, near);
	EXPECT_TRUE(Bench.StepUntil([&] { return readsProduction(50); }));
	connect(near->Connection, far->Connection);
	EXPECT_TRUE(Bench.StepUntil([&] { return readsProduction(250); }));

	// Closing another pole of the circuit, which she had not opened, does not stop the updates of this one.
	IQPUseableInterface::Execute_UnregisterInteractingPlayer(far, body);
	addPlant(50, far);
	EXPECT_TRUE(Bench.StepUntil([&] { return readsProduction(300); }));
	IQPUseableInterface::Execute_UnregisterInteractingPlayer(near, body);
}

TEST_F(PowerGrids, PowerLinesAreReplicatedToClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	UQPCircuitConnectionComponent* ends[2];
	for (int32 index = 0; index < 2; ++index)
	{
		ends[index] =
			Bench.Server
				->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Power/Build_LowPole")), FVector(1000, 2000 * index, 0), FRotator())
				->FindComponentByClass<UQPCircuitConnectionComponent>();
	}
	AQPBuildableWire* const line = Bench.Server->SpawnActor<AQPBuildableWire>(
		LoadSample<AActor>(TEXT("Power/Build_PowerLine")), FVector(1000, 0, 0), FRotator());
	ASSERT_TRUE(line->Connect(ends[0], ends[1]));
	const auto getStrands = [&]
	{
		const AQPBuildableWire* const copy = Cast<AQPBuildableWire>(Bench.FindCopy(ann, line));
		return copy ? copy->GetWireInstances() : TArray<FWireInstance>();
	};
	ASSERT_TRUE(Bench.StepUntil([&] { return getStrands().Num() == 1; }));
	for (const int32 end : {0, 1})
	{
		const FWireInstance strand = getStrands()[0];
		EXPECT_TRUE(strand.Locations[end].Equals(ends[end]->GetComponentLocation(), 1)) << end;
		ASSERT_TRUE(strand.WireMesh);
		// The mesh is 1 m long. Its scale and rotation let it reach from end to end.
		const FVector tip = strand.WireMesh->GetComponentTransform().TransformPosition(FVector(end ? 50 : -50, 0, 0));
		EXPECT_TRUE(tip.Equals(ends[end]->GetComponentLocation(), 1)) << end;
		// Players read for how many wires there is room.
		const int32 numFree = ends[end]->GetNumFreeConnections();
		const AActor* const pole = Bench.FindCopy(ann, ends[end]->GetOwner());
		ASSERT_TRUE(pole);
		const auto* const seen = pole->FindComponentByClass<UQPCircuitConnectionComponent>();
		EXPECT_TRUE(Bench.StepUntil([&] { return seen->GetNumFreeConnections() == numFree; })) << end;
	}
}

TEST_F(PowerGrids, MastsAreConnectedByThreeStrands)
{
	const TCHAR* const mast = TEXT("Build_PowerMast");
	const TCHAR* const pole = TEXT("Build_LowPole");
	const struct
	{
		const TCHAR* Types[2];
		double Yaw;
		int32 NumPlaces;
	} cases[] = {{{mast, mast}, 0, 6}, {{mast, mast}, 90, 6}, {{mast, mast}, 200, 6}, {{mast, pole}, 0, 4}, {{pole, mast}, 0, 4}};
	for (const auto& [types, yaw, numPlaces] : cases)
	{
		UQPCircuitConnectionComponent* ends[2];
		for (int32 index = 0; index < 2; ++index)
		{
			ends[index] = Bench.Server
							  ->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Power"), types[index]), FVector(5000 * index, 0, 0),
								  FRotator(0, yaw * index, 0))
							  ->FindComponentByClass<UQPCircuitConnectionComponent>();
		}
		AQPBuildableWire* const line =
			Bench.Server->SpawnActor<AQPBuildableWire>(LoadSample<AActor>(TEXT("Power/Build_PowerLine")));
		ASSERT_TRUE(line->Connect(ends[0], ends[1]));
		TSet<FVector> places;
		for (const FWireInstance& strand : line->GetWireInstances())
		{
			places.Append({strand.Locations[0], strand.Locations[1]});
		}
		EXPECT_EQ(3, line->GetWireInstances().Num()) << FString(types[0]) << " to " << FString(types[1]) << ", turned by " << yaw;
		EXPECT_EQ(numPlaces, places.Num()) << FString(types[0]) << " to " << FString(types[1]) << ", turned by " << yaw;
	}
}
