#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "JoinedPlayers.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "SampleContent.h"
#include "SampleMachineRequests.h"
#include "SampleRequests.h"

// Players set valves, and drain the fluid

using Valves = FJoinedPlayersTest;

TEST_F(Valves, CanOnlyBeSetInTheirWindow)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	const auto spawn = [&]<typename T>(T*, const TCHAR* name, double distance)
	{
		AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
		UClass* const type = LoadSample<T>(TEXT("Pipes"), name);
		return Bench.Server->SpawnActor<T>(type, body->GetActorLocation() + FVector(distance, 0, 0), FRotator::ZeroRotator);
	};
	auto* const valve = spawn((AQPBuildablePipelinePump*)nullptr, TEXT("Build_PipeValve"), 150);
	auto* const tank = spawn((AQPBuildablePipeReservoir*)nullptr, TEXT("Build_Tank"), -250);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, tank) && Bench.FindCopy(ben, valve); }));
	tank->GetFluidBox()->Content = 100;
	Bench.Settle(30);
	USampleRequests* const requests = USampleRequests::Get(GetBody(ann));
	USampleMachineRequests* const settings = USampleRequests::Get<USampleMachineRequests>(GetBody(ann));

	settings->Server_SetFlowLimit(Bench.FindCopy(ann, valve), 2);
	settings->Server_Flush(false);
	Bench.Settle(30);
	EXPECT_EQ(valve->GetDefaultFlowLimit(), valve->GetFlowLimit()) << "she has not opened it";
	EXPECT_EQ(100, tank->GetFluidBox()->Content);

	requests->Server_Open(Bench.FindCopy(ann, valve));
	settings->Server_SetFlowLimit(Bench.FindCopy(ann, valve), 2);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ben, valve)->GetFlowLimit() == 2; }));
	EXPECT_EQ(2, valve->GetFluidBox()->FlowLimit);

	requests->Server_Open(Bench.FindCopy(ann, tank));
	settings->Server_Flush(false);
	EXPECT_TRUE(Bench.StepUntil([&] { return tank->GetFluidBox()->Content == 0; }));
}

namespace
{
	/** Worlds in which the valve was notified of a fluid. */
	TArray<const UWorld*> Notified;
	const FScriptBodyRegistration HearFluid(
		TEXT("Valves.HearFluid"), MakeScriptBody([](AQPBuildablePipelinePump* valve, TSubclassOf<UQPItemDescriptor> fluid)
									  { Notified.Add(fluid ? valve->GetWorld() : nullptr); }));
}

TEST_F(Valves, NotifyContentOfTheirFluidForLateJoinersToo)
{
	const FContentFolder content(TEXT("/Valves/"));
	content.Write(TEXT("Valves.json"), R"({
		"Build_Seen": { "parent": "/Game/Pipes/Build_PipeValve", "events": { "FluidDescriptorSetNotify": "Valves.HearFluid" } }
	})");
	Notified.Reset();
	auto* const valve = Bench.Server->SpawnActor<AQPBuildablePipelinePump>(
		LoadClass<AActor>(nullptr, TEXT("/Valves/Build_Seen.Build_Seen_C")), FVector(500, 0, 100), FRotator::ZeroRotator);
	const TSubclassOf<UQPItemDescriptor> water = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water"));
	const int32 network = valve->GetPipeConnections()[0]->GetPipeNetworkID();
	AQPPipeSubsystem::Get(Bench.Server)->TrySetNetworkFluidDescriptor(network, water);
	EXPECT_TRUE(Bench.StepUntil([&] { return !Notified.IsEmpty(); }));

	const FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, valve); }));
	const TArray<const UWorld*> worlds = {valve->GetWorld(), Bench.FindCopy(ann, valve)->GetWorld()};
	EXPECT_EQ(worlds, Notified);
}
