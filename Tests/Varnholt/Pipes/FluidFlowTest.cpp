#include "Core/TestHooks.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Math/RandomStream.h"
#include "Pipes/QPBuildablePipelineJunction.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "TestPipes.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

#include <limits>

void ATestPipe::SetEnds(const FVector& begin, const FVector& end)
{
	*GetMutableSplinePointData() = {{begin, end - begin, end - begin}, {end, end - begin, end - begin}};
}

ATestPump::ATestPump(const FObjectInitializer& initializer) : Super(initializer)
{
	Input = CreateDefaultSubobject<UQPPipeConnectionComponent>(TEXT("Connection0"));
	Output = CreateDefaultSubobject<UQPPipeConnectionComponent>(TEXT("Connection1"));
	Input->SetupAttachment(RootComponent);
	Output->SetupAttachment(RootComponent);
	Input->SetPipeConnectionType(EPipeConnectionType::PCT_CONSUMER);
	Output->SetPipeConnectionType(EPipeConnectionType::PCT_PRODUCER);
	// Works without a power connection.
	mPowerConsumption = 0;
	mMinimumStoppedTime = 0;
}

namespace
{
	class FluidFlow : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 64;

		FluidFlow()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Subsystem(AQPPipeSubsystem::Get(World))
			, Water(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water")))
		{
		}
		~FluidFlow() override { TestHooks::ResetAll(); }

		/** Adds a pipe. If `joinedTo` is not null, the beginning of the pipe is connected to it. */
		ATestPipe* AddPipe(const FVector& begin, const FVector& end, UQPPipeConnectionComponent* joinedTo = nullptr)
		{
			ATestPipe* const pipe = World.SpawnDeferred<ATestPipe>();
			pipe->SetEnds(begin, end);
			if (joinedTo)
			{
				pipe->GetPipeConnection0()->SetConnection(joinedTo);
			}
			pipe->FinishSpawning(FTransform::Identity);
			return pipe;
		}
		static double GetSum(const TArray<ATestPipe*>& pipes)
		{
			double sum = 0;
			for (ATestPipe* const pipe : pipes)
			{
				sum += double(pipe->GetFluidBox()->Content) + double(pipe->GetFluidBox()->ContentBelowPrecision);
			}
			return sum;
		}

		FTestWorld World;
		AQPPipeSubsystem* Subsystem;
		TSubclassOf<UQPItemDescriptor> Water;
	};
}

TEST_F(FluidFlow, EvensOutItsLevelWithoutLoss)
{
	// Down into a valley and up again. Water that flows in on one side rises on the other.
	TArray<ATestPipe*> pipes;
	const double heights[] = {2000, 1000, 0, 0, 1000, 2000};
	for (int32 index = 0; index < 5; ++index)
	{
		pipes.Add(AddPipe(FVector(index * 2000, 0, heights[index]), FVector((index + 1) * 2000, 0, heights[index + 1]),
			index > 0 ? pipes[index - 1]->GetPipeConnection1() : nullptr));
	}
	const int32 network = pipes[0]->GetPipeConnection0()->GetPipeNetworkID();
	for (const ATestPipe* const pipe : pipes)
	{
		ASSERT_EQ(network, pipe->GetPipeConnection1()->GetPipeNetworkID());
	}
	Subsystem->TrySetNetworkFluidDescriptor(network, Water);
	const float capacity = pipes[0]->GetFluidBox()->MaxContent;
	pipes[0]->GetFluidBox()->Content = capacity;
	pipes[1]->GetFluidBox()->Content = capacity;
	pipes[2]->GetFluidBox()->Content = capacity;
	const double poured = GetSum(pipes);
	World.Step(Frame, 64 * 300);
	EXPECT_NEAR(poured, GetSum(pipes), 1e-3);
	EXPECT_GT(pipes[2]->GetFluidBox()->GetFillFraction(), 1.f) << "the valley is full";
	EXPECT_NEAR(pipes[1]->GetFluidBox()->GetFillFraction(), pipes[3]->GetFluidBox()->GetFillFraction(), 0.1);

	// Without the pipe in the middle, each part keeps its water and its type of fluid.
	const double middle = GetSum({pipes[2]});
	pipes[2]->Destroy();
	pipes.RemoveAt(2);
	World.Step(Frame, 64);
	EXPECT_NEAR(poured - middle, GetSum(pipes), 1e-3);
	EXPECT_NE(pipes[0]->GetPipeConnection0()->GetPipeNetworkID(), pipes[3]->GetPipeConnection0()->GetPipeNetworkID());
	for (const ATestPipe* const pipe : pipes)
	{
		EXPECT_EQ(Water, pipe->GetPipeConnection0()->GetFluidDescriptor());
	}
	Subsystem->FlushPipeNetworkFromIntegrant(pipes[0]);
	EXPECT_EQ(0, GetSum({pipes[0], pipes[1]}));
	EXPECT_GT(GetSum({pipes[2], pipes[3]}), 0);
	EXPECT_FALSE(pipes[1]->GetPipeConnection0()->GetFluidDescriptor());
}

TEST_F(FluidFlow, PassesTanksThatCannotBeStacked)
{
	AQPBuildablePipeReservoir* const tank = World->SpawnActor<AQPBuildablePipeReservoir>(
		LoadSample<AQPBuildablePipeReservoir>(TEXT("Pipes/Build_RoundTank")), FTransform(FVector(0, 0, 500)));
	const FPipeConnections ports = tank->GetPipeConnections();
	const ATestPipe* const above = AddPipe(ports[0]->GetComponentLocation(), FVector(-1200, 0, 900), ports[0]);
	ATestPipe* const below = AddPipe(ports[1]->GetComponentLocation(), FVector(1200, 0, 300), ports[1]);
	World.Step(Frame);
	Subsystem->TrySetNetworkFluidDescriptor(above->GetPipeConnection0()->GetPipeNetworkID(), Water);
	tank->GetFluidBox()->Content = 100;
	World.Step(Frame, 64 * 10);
	EXPECT_GT(below->GetFluidBox()->Content, 1);
}

TEST_F(FluidFlow, PassesPipesWithoutRadius)
{
	ATestPipe* const first = AddPipe(FVector(0, 0, 0), FVector(2000, 0, 0));
	ATestPipe* const flat = World.SpawnDeferred<ATestPipe>();
	*FindFProperty<FProperty>(flat->GetClass(), TEXT("mRadius"))->ContainerPtrToValuePtr<float>(flat) = 0;
	flat->SetEnds(FVector(2000, 0, 0), FVector(4000, 0, 0));
	flat->GetPipeConnection0()->SetConnection(first->GetPipeConnection1());
	flat->FinishSpawning(FTransform::Identity);
	ATestPipe* const last = AddPipe(FVector(4000, 0, 0), FVector(6000, 0, 0), flat->GetPipeConnection1());
	Subsystem->TrySetNetworkFluidDescriptor(first->GetPipeConnection0()->GetPipeNetworkID(), Water);
	first->GetFluidBox()->Content = 10;
	World.Step(Frame, 64 * 60);
	EXPECT_NEAR(10, GetSum({first, flat, last}), 1e-3);
	EXPECT_GT(last->GetFluidBox()->Content, 1);
}

TEST_F(FluidFlow, ClimbsWithAPump)
{
	ATestPipe* const below = AddPipe(FVector(0, 0, 0), FVector(2000, 0, 0));
	ATestPump* const pump = World.SpawnDeferred<ATestPump>(FTransform(FVector(2000, 0, 0)));
	pump->Input->SetConnection(below->GetPipeConnection1());
	pump->FinishSpawning(FTransform(FVector(2000, 0, 0)));
	ATestPipe* const rise = AddPipe(FVector(2000, 0, 0), FVector(2000, 0, 1000), pump->Output);
	ATestPipe* const above = AddPipe(FVector(2000, 0, 1000), FVector(4000, 0, 1000), rise->GetPipeConnection1());
	Subsystem->TrySetNetworkFluidDescriptor(below->GetPipeConnection0()->GetPipeNetworkID(), Water);
	const auto feed = [&](int32 seconds)
	{
		for (int32 frame = 0; frame < 64 * seconds; ++frame)
		{
			below->GetFluidBox()->Content = below->GetFluidBox()->MaxContent;
			World.Step(Frame);
		}
	};
	pump->SetIsProductionPaused(true);
	feed(60);
	EXPECT_LT(above->GetFluidBox()->Content, 0.1f) << "without the pump it stays below";
	pump->SetIsProductionPaused(false);
	feed(120);
	EXPECT_GT(above->GetFluidBox()->GetFillFraction(), 0.9f);
}

TEST_F(FluidFlow, ClimbsTenMetersFromMachinesWithoutAPump)
{
	ATestFuelWell* const well = World.Spawn<ATestFuelWell>();
	well->Fuel = Water;
	ATestPipe* const rise = AddPipe(FVector(0, 0, 0), FVector(0, 0, 800), well->Output);
	ATestPipe* const above = AddPipe(FVector(0, 0, 800), FVector(2000, 0, 800), rise->GetPipeConnection1());
	ATestPipe* const higher = AddPipe(FVector(2000, 0, 800), FVector(2000, 0, 1600), above->GetPipeConnection1());
	ATestPipe* const top = AddPipe(FVector(2000, 0, 1600), FVector(4000, 0, 1600), higher->GetPipeConnection1());
	World.Step(Frame, 64 * 60);
	EXPECT_GT(above->GetFluidBox()->GetFillFraction(), 0.9f);
	EXPECT_LT(top->GetFluidBox()->Content, 0.1f);
}

TEST_F(FluidFlow, GoesOneWayThroughAValve)
{
	const struct
	{
		const TCHAR* Fluid;
		/** Height at the end of the pipe behind the valve. */
		double Height;
	} cases[] = {{TEXT("/Game/Items/Desc_Water.Desc_Water_C"), 0}, {TEXT("/Game/Items/Desc_Nitrogen.Desc_Nitrogen_C"), 3000}};
	for (const auto& [name, height] : cases)
	{
		const TSubclassOf<UQPItemDescriptor> fluid = LoadClass<UQPItemDescriptor>(nullptr, name);
		const FTransform middle(FVector(2000, 0, 0));
		ATestPipe* const before = AddPipe(FVector::ZeroVector, middle.GetLocation());
		ATestPump* const valve = World.SpawnDeferred<ATestPump>(middle);
		valve->SetMaxHeadLift(0, 0);
		valve->Input->SetConnection(before->GetPipeConnection1());
		valve->FinishSpawning(middle);
		ATestPipe* const behind = AddPipe(middle.GetLocation(), FVector(4000, 0, height), valve->Output);
		World.Step(Frame);
		const auto pour = [&](ATestPipe* pipe)
		{
			Subsystem->FlushPipeNetworkFromIntegrant(pipe);
			Subsystem->TrySetNetworkFluidDescriptor(pipe->GetPipeConnection0()->GetPipeNetworkID(), fluid);
			pipe->GetFluidBox()->Content = 20;
			World.Step(Frame, 64 * 20);
		};
		pour(behind);
		EXPECT_EQ(0, before->GetFluidBox()->Content) << FString(name);
		pour(before);
		EXPECT_GT(behind->GetFluidBox()->Content, 4) << FString(name);
		for (AActor* const piece : std::initializer_list<AActor*>{before, valve, behind})
		{
			piece->Destroy();
		}
	}
}

TEST_F(FluidFlow, ValvesReduceTheHeadLiftOnlySlightly)
{
	const FTransform valley(FVector(2000, 0, 0));
	ATestPipe* const descent = AddPipe(FVector(0, 0, 1500), valley.GetLocation());
	ATestPump* const valve = World.SpawnDeferred<ATestPump>(valley);
	valve->SetMaxHeadLift(0, 0);
	valve->Input->SetConnection(descent->GetPipeConnection1());
	valve->FinishSpawning(valley);
	ATestPipe* const flat = AddPipe(valley.GetLocation(), FVector(4000, 0, 0), valve->Output);
	ATestPipe* const rise = AddPipe(FVector(4000, 0, 0), FVector(4000, 0, 600), flat->GetPipeConnection1());
	ATestPipe* const above = AddPipe(FVector(4000, 0, 600), FVector(4000, 0, 1200), rise->GetPipeConnection1());
	Subsystem->TrySetNetworkFluidDescriptor(descent->GetPipeConnection0()->GetPipeNetworkID(), Water);
	for (int32 frame = 0; frame < 64 * 60; ++frame)
	{
		descent->GetFluidBox()->Content = descent->GetFluidBox()->MaxContent;
		World.Step(Frame);
	}
	EXPECT_GT(above->GetFluidBox()->GetFillFraction(), 0.9f);
}

TEST_F(FluidFlow, SpreadsGasesEvenlyWhereverTheyBegin)
{
	for (const int32 begin : {0, 2})
	{
		TArray<ATestPipe*> pipes;
		for (int32 index = 0; index < 3; ++index)
		{
			pipes.Add(AddPipe(FVector(index * 2000, 0, index * 1000), FVector((index + 1) * 2000, 0, (index + 1) * 1000),
				index > 0 ? pipes[index - 1]->GetPipeConnection1() : nullptr));
		}
		Subsystem->TrySetNetworkFluidDescriptor(
			pipes[0]->GetPipeConnection0()->GetPipeNetworkID(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Nitrogen")));
		pipes[begin]->GetFluidBox()->Content = 15;
		World.Step(Frame, 64 * 20);
		for (ATestPipe* const pipe : pipes)
		{
			EXPECT_NEAR(pipe->GetFluidBox()->Content, 5, 0.5) << "from pipe " << begin;
			EXPECT_LE(FMath::Abs(pipe->GetFluidBox()->FlowThrough), pipe->GetFluidBox()->FlowLimit) << "the gauge shows this";
			pipe->Destroy();
		}
	}
}

TEST_F(FluidFlow, NeverMixesTwoFluids)
{
	ATestFuelWell* const well = World.Spawn<ATestFuelWell>();
	well->Fuel = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel"));
	ATestPipe* const pipe = AddPipe(FVector::ZeroVector, FVector(2000, 0, 0), well->Output);
	Subsystem->TrySetNetworkFluidDescriptor(pipe->GetPipeConnection0()->GetPipeNetworkID(), Water);
	World.Step(Frame, 128);
	EXPECT_EQ(0, well->Given);
	Subsystem->FlushPipeNetworkFromIntegrant(pipe);
	World.Step(Frame, 128);
	EXPECT_GT(well->Given, 0);
	EXPECT_EQ(well->Fuel, pipe->GetFluidDescriptor());
	pipe->Destroy();
	EXPECT_EQ(0, well->Output->GetFluidBox()->Content) << "the next pipe may carry something else";
}

TEST(FluidBox, IsEmptyIfTheSavedContentIsInvalid)
{
	for (const float content : {3.f, -1.f, std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()})
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer.ArIsSaveGame = true;
		FFluidBox box;
		box.Content = content;
		box.Serialize(writer);
		FMemoryReader reader(bytes);
		reader.ArIsSaveGame = true;
		box.Serialize(reader);
		EXPECT_EQ(content == 3 ? 3 : 0, box.Content);
	}
}

TEST_F(FluidFlow, StartsAgainWhereOneOfTwoValvesIsOpened)
{
	ATestPump* const first = World.Spawn<ATestPump>();
	ATestPump* const second = World.SpawnDeferred<ATestPump>();
	second->Input->SetConnection(first->Output);
	second->FinishSpawning(FTransform::Identity);
	for (const float limit : {0.f, 5.f})
	{
		first->SetUserFlowLimit(limit);
		World.Step(Frame, 8);
		EXPECT_EQ(limit, first->GetFluidBox()->FlowLimit);
		EXPECT_EQ(FFluidBox::DEFAULT_FLOW_LIMIT, second->GetFluidBox()->FlowLimit);
	}
}

TEST_F(FluidFlow, GoesOnWherePipesAreCutAndJoinedAgain)
{
	ATestPipe* const before = AddPipe(FVector(-2000, 0, 0), FVector(0, 0, 0));
	AQPBuildablePipeline* bent = World.SpawnDeferred<AQPBuildablePipeline>();
	*bent->GetMutableSplinePointData() = {{FVector(0, 0, 0), FVector(2000, 0, 0), FVector(2000, 0, 0)},
		{FVector(2000, 500, 0), FVector(1500, 1500, 0), FVector(1500, 1500, 0)},
		{FVector(2500, 2500, 500), FVector(0, 2000, 500), FVector(0, 2000, 500)}};
	bent->GetPipeConnection0()->SetConnection(before->GetPipeConnection1());
	bent->FinishSpawning(FTransform::Identity);
	ATestPipe* const after = AddPipe(FVector(2500, 2500, 500), FVector(2500, 4500, 500), bent->GetPipeConnection1());
	World.Step(Frame);
	Subsystem->TrySetNetworkFluidDescriptor(before->GetPipeConnection0()->GetPipeNetworkID(), Water);
	const auto getCourse = [&bent]
	{
		TArray<FVector> course;
		for (int32 index = 0; index <= 20; ++index)
		{
			FVector direction;
			bent->GetLocationAndDirectionAtOffset(bent->GetLength() * float(index) / 20, course.AddDefaulted_GetRef(), direction);
		}
		return course;
	};
	const TArray<FVector> course = getCourse();

	const TArray<AQPBuildablePipeline*> parts = AQPBuildablePipeline::Split(bent, 1200, false, nullptr);
	ASSERT_EQ(2, parts.Num());
	const FTransform place(parts[0]->GetPipeConnection1()->GetComponentLocation());
	ATestPump* const pump = World.SpawnDeferred<ATestPump>(place);
	pump->Input->SetConnection(parts[0]->GetPipeConnection1());
	pump->Output->SetConnection(parts[1]->GetPipeConnection0());
	pump->FinishSpawning(place);
	before->GetFluidBox()->Content = 10;
	World.Step(Frame, 64 * 20);
	const double inParts = double(parts[0]->GetFluidBox()->Content) + double(parts[1]->GetFluidBox()->Content);
	EXPECT_GT(parts[1]->GetFluidBox()->Content, 0.1f) << "through the pump";

	IQPDismantleInterface::Execute_Dismantle(pump);
	bent = CastChecked<AQPBuildablePipeline>(before->GetPipeConnection1()->GetPipeConnection()->GetOwner());
	EXPECT_EQ(bent->GetPipeConnection1(), after->GetPipeConnection0()->GetConnection());
	EXPECT_NEAR(inParts, bent->GetFluidBox()->Content, 1e-3);
	const TArray<FVector> joined = getCourse();
	for (int32 index = 0; index < course.Num(); ++index)
	{
		EXPECT_LT(FVector::Dist(course[index], joined[index]), 1) << index;
	}
	World.Step(Frame);
	EXPECT_EQ(before->GetPipeConnection0()->GetPipeNetworkID(), after->GetPipeConnection1()->GetPipeNetworkID());
	EXPECT_EQ(Water, after->GetPipeConnection1()->GetFluidDescriptor());
}

TEST_F(FluidFlow, PipesNeverHaveNegativeContent)
{
	// A junction high above the ground, with four pipes that lead down from it.
	constexpr double Top = 2000;
	AQPBuildablePipelineJunction* const cross = CastChecked<AQPBuildablePipelineJunction>(
		World->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Pipes/Build_PipeCross")), FVector(0, 0, Top), FRotator::ZeroRotator));
	TArray<UQPPipeConnectionComponent*> ends;
	cross->GetComponents(ends);
	ASSERT_EQ(4, ends.Num());
	for (UQPPipeConnectionComponent* const end : ends)
	{
		const FVector begin = end->GetComponentLocation();
		AddPipe(begin, begin + end->GetForwardVector() * 200 - FVector(0, 0, Top), end);
	}
	World.Step(Frame);
	Subsystem->TrySetNetworkFluidDescriptor(ends[0]->GetPipeNetworkID(), Water);
	// The junction holds so little that each pipe alone could empty it in one step.
	FFluidBox& box = *cross->GetFluidBox();
	box.Content = box.MaxContent = 0.02f;
	for (int32 step = 0; step < 64 * 10; ++step)
	{
		World.Step(Frame);
		ASSERT_GE(box.Content, 0) << "after " << step << " steps";
	}
	EXPECT_LT(box.Content, box.MaxContent / 4) << "it runs down";
}

/** Compares the networks with a simple search through all pieces. */
TEST_F(FluidFlow, StaysInPipesThatAreBuiltAndDismantledAtRandom)
{
	const TSubclassOf<UQPItemDescriptor> fluids[] = {Water, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel"))};
	const TSubclassOf<AActor> crossClass = LoadSample<AActor>(TEXT("Pipes/Build_PipeCross"));
	const auto getEnds = [](const AActor* piece)
	{
		TArray<UQPPipeConnectionComponent*> ends;
		piece->GetComponents(ends);
		return ends;
	};
	const auto getBox = [](AActor* piece) -> FFluidBox&
	{ return *CastChecked<IQPFluidIntegrantInterface>(piece)->GetFluidBox(); };
	const auto getVolume = [&](AActor* piece)
	{ return double(getBox(piece).Content) + double(getBox(piece).ContentBelowPrecision); };
	const auto findConnected = [&](AActor* start)
	{
		TArray<AActor*> connected = {start};
		for (int32 next = 0; next < connected.Num(); ++next)
		{
			for (const UQPPipeConnectionComponent* const end : getEnds(connected[next]))
			{
				if (const UQPPipeConnectionComponent* const other = end->GetPipeConnection())
				{
					connected.AddUnique(other->GetOwner());
				}
			}
		}
		return connected;
	};
	const auto findFluid = [&](const UQPPipeConnectionComponent* end)
	{
		const AQPPipeNetwork* const network = Subsystem->FindPipeNetwork(end->GetPipeNetworkID());
		return network ? network->GetComingFluidDescriptor() : nullptr;
	};

	FRandomStream random(3);
	TArray<AActor*> pieces;
	TMap<const AActor*, TSubclassOf<UQPItemDescriptor>> contents;
	double expected = 0;
	for (int32 round = 0; round < 300; ++round)
	{
		for (int32 change = random.RandRange(1, 8); change > 0; --change)
		{
			if (pieces.Num() > 40 && random.RandHelper(2) == 0)
			{
				const int32 index = random.RandHelper(pieces.Num());
				expected -= getVolume(pieces[index]);
				pieces[index]->Destroy();
				pieces.RemoveAtSwap(index);
				continue;
			}
			const bool isCross = random.RandHelper(3) == 0;
			AActor* const piece = World->SpawnActorDeferred<AActor>(
				isCross ? crossClass : TSubclassOf<AActor>(ATestPipe::StaticClass()), FTransform::Identity);
			if (!isCross)
			{
				static_cast<ATestPipe*>(piece)->SetEnds(FVector::ZeroVector, FVector(1000, 0, 0));
			}
			TSubclassOf<UQPItemDescriptor> fluid;
			for (UQPPipeConnectionComponent* const end : getEnds(piece))
			{
				TArray<UQPPipeConnectionComponent*> openEnds;
				for (const AActor* const other : pieces)
				{
					openEnds.Append(getEnds(other).FilterByPredicate(
						[](const UQPPipeConnectionComponent* otherEnd) { return !otherEnd->IsConnected(); }));
				}
				UQPPipeConnectionComponent* const other =
					openEnds.IsEmpty() ? nullptr : openEnds[random.RandHelper(openEnds.Num())];
				const TSubclassOf<UQPItemDescriptor> otherFluid = other ? findFluid(other) : nullptr;
				// Players can connect only pipes with the same fluid.
				if (other && (!fluid || !otherFluid || fluid == otherFluid))
				{
					end->SetConnection(other);
					fluid = fluid ? fluid : otherFluid;
				}
			}
			piece->FinishSpawning(FTransform::Identity);
			contents.Remove(piece);
			pieces.Add(piece);
		}
		World.Step(Frame, 2);

		TSet<int32> networks;
		TSet<const AActor*> seen;
		double found = 0;
		for (AActor* const piece : pieces)
		{
			const int32 network = getEnds(piece)[0]->GetPipeNetworkID();
			if (!seen.Contains(piece))
			{
				const TArray<AActor*> connected = findConnected(piece);
				ASSERT_FALSE(networks.Contains(network)) << "pipes that are not connected, round " << round;
				ASSERT_EQ(connected.Num(), Subsystem->FindPipeNetwork(network)->NumFluidIntegrants()) << "round " << round;
				networks.Add(network);
				for (const AActor* const other : connected)
				{
					ASSERT_EQ(network, getEnds(other)[0]->GetPipeNetworkID()) << "round " << round;
					seen.Add(other);
				}
			}
			found += getVolume(piece);
			TSubclassOf<UQPItemDescriptor>& content = contents.FindOrAdd(piece);
			ASSERT_TRUE(!content || content == getEnds(piece)[0]->GetFluidDescriptor()) << "round " << round;
			content = getVolume(piece) > 0 ? getEnds(piece)[0]->GetFluidDescriptor() : nullptr;
		}
		ASSERT_NEAR(expected, found, 0.01) << "round " << round;

		AActor* const filled = pieces[random.RandHelper(pieces.Num())];
		if (!getEnds(filled)[0]->GetFluidDescriptor())
		{
			Subsystem->TrySetNetworkFluidDescriptor(getEnds(filled)[0]->GetPipeNetworkID(), fluids[random.RandHelper(2)]);
			World.Step(Frame);
		}
		expected += double(getBox(filled).MaxContent - getBox(filled).Content);
		getBox(filled).Content = getBox(filled).MaxContent;
	}
}

TEST_F(FluidFlow, StaysInMachinesAndPipesThatAreCutAndJoinedAgain)
{
	ATestFuelWell* const machine = World.Spawn<ATestFuelWell>();
	machine->Output->GetFluidBox()->Content = 4;
	AQPBuildablePipeline* const pipe = AddPipe(FVector(0, 0, 0), FVector(2000, 0, 0), machine->Output);
	pipe->GetFluidBox()->Content = 20;
	const TArray<AQPBuildablePipeline*> parts = AQPBuildablePipeline::Split(pipe, 1200, true, nullptr);
	ASSERT_EQ(2, parts.Num());
	EXPECT_EQ(4, machine->Output->GetFluidBox()->Content);
	EXPECT_NEAR(12, parts[0]->GetFluidBox()->Content, 0.01);
	EXPECT_NEAR(8, parts[1]->GetFluidBox()->Content, 0.01);
	EXPECT_EQ(parts[0]->GetPipeConnection0(), machine->Output->GetConnection());
	AQPBuildablePipeline* const joined = AQPBuildablePipeline::Merge(parts, nullptr);
	ASSERT_TRUE(joined);
	EXPECT_NEAR(20, joined->GetFluidBox()->Content, 0.01);
	EXPECT_EQ(4, machine->Output->GetFluidBox()->Content);
	machine->Output->ClearConnection();
	EXPECT_EQ(0, machine->Output->GetFluidBox()->Content) << "nothing runs out of an open port";
}

TEST_F(FluidFlow, StopsAtMachinesThatAreFull)
{
	AQPGameState::Find(World)->SetCheatNoPower(true);
	AQPBuildableManufacturer* const press =
		CastChecked<AQPBuildableManufacturer>(World->SpawnActor(LoadSample<AActor>(TEXT("Machines/Build_VariablePress"))));
	press->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_MixConcrete")));
	UQPInventoryComponent* const input = press->GetInputInventory();
	input->AddStackToIndex(1, FInventoryStack(input->GetSlotSize(1, Water), Water));
	UQPPipeConnectionFactory* const port = press->FindComponentByClass<UQPPipeConnectionFactory>();
	ATestPipe* const pipe = AddPipe(FVector::ZeroVector, FVector(2000, 0, 0), port);
	World.Step(Frame);
	Subsystem->TrySetNetworkFluidDescriptor(pipe->GetPipeConnection0()->GetPipeNetworkID(), Water);
	pipe->GetFluidBox()->Content = 10;
	World.Step(Frame, 64 * 5);
	EXPECT_NEAR(10, pipe->GetFluidBox()->Content + port->GetFluidBox()->Content, 0.01);
}

TEST_F(FluidFlow, IsTheSameOnAllThreads)
{
	const auto run = [&](int32 threads)
	{
		IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelPipeSimulation"))->Set(threads, ECVF_SetByCode);
		FRandomStream random(3);
		TArray<ATestPipe*> pipes;
		for (int32 line = 0; line < 16; ++line)
		{
			ATestPipe* last = nullptr;
			for (int32 index = 0; index < 8; ++index)
			{
				const double height = random.FRandRange(0.f, 800.f);
				const FVector begin(
					index * 1000, line * 1000, last ? last->GetPipeConnection1()->GetComponentLocation().Z : height);
				last =
					AddPipe(begin, FVector((index + 1) * 1000, line * 1000, height), last ? last->GetPipeConnection1() : nullptr);
				last->GetFluidBox()->Content = random.FRandRange(0.f, 6.f);
				pipes.Add(last);
			}
			Subsystem->TrySetNetworkFluidDescriptor(last->GetPipeConnection0()->GetPipeNetworkID(), Water);
		}
		World.Step(Frame, 640);
		TArray<float> contents;
		for (ATestPipe* const pipe : pipes)
		{
			contents.Add(pipe->GetFluidBox()->Content);
			pipe->Destroy();
		}
		World.Step(Frame);
		return contents;
	};
	EXPECT_EQ(run(0), run(1));
}

TEST_F(FluidFlow, ReconnectsTheMachineWhenAPumpIsDismantled)
{
	ATestFuelWell* const well = World.Spawn<ATestFuelWell>();
	well->Output->GetFluidBox()->Content = 4;
	ATestPump* const pump = World.SpawnDeferred<ATestPump>();
	pump->Input->SetConnection(well->Output);
	pump->FinishSpawning(FTransform::Identity);
	ATestPipe* const pipe = AddPipe(FVector::ZeroVector, FVector(2000, 0, 0), pump->Output);
	World.Step(Frame);
	IQPDismantleInterface::Execute_Dismantle(pump);
	EXPECT_EQ(pipe->GetPipeConnection0(), well->Output->GetConnection());
	EXPECT_EQ(4, well->Output->GetFluidBox()->Content);
}

TEST_F(FluidFlow, JoinedPipesAdoptTheFluidThatIsPresent)
{
	const TSubclassOf<UQPItemDescriptor> fuel = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel"));
	ATestPipe* const wet = AddPipe(FVector(0, 0, 0), FVector(2000, 0, 0));
	World.Step(Frame);
	Subsystem->TrySetNetworkFluidDescriptor(wet->GetPipeConnection0()->GetPipeNetworkID(), Water);
	wet->GetFluidBox()->Content = 1;
	World.Step(Frame);

	// Connected after both pipes have begun to play.
	ATestPipe* const late = AddPipe(FVector(2000, 0, 0), FVector(4000, 0, 0));
	late->GetPipeConnection0()->SetConnection(wet->GetPipeConnection1());
	World.Step(Frame, 2);
	EXPECT_EQ(Water, late->GetFluidDescriptor());
	EXPECT_EQ(Water, wet->GetFluidDescriptor());

	// Right after a request for another fluid, all pipes of the network are empty, however many there are.
	ATestPipe* asked = AddPipe(FVector(12000, 0, 0), FVector(10000, 0, 0));
	for (double x = 10000; x > 6000; x -= 1000)
	{
		asked = AddPipe(FVector(x, 0, 0), FVector(x - 1000, 0, 0), asked->GetPipeConnection1());
	}
	World.Step(Frame);
	Subsystem->TrySetNetworkFluidDescriptor(asked->GetPipeConnection0()->GetPipeNetworkID(), fuel);
	World.Step(Frame);
	ASSERT_EQ(fuel, asked->GetFluidDescriptor());
	ATestPipe* const gap = World.SpawnDeferred<ATestPipe>();
	gap->SetEnds(FVector(6000, 0, 0), FVector(4000, 0, 0));
	gap->GetPipeConnection0()->SetConnection(asked->GetPipeConnection1());
	gap->GetPipeConnection1()->SetConnection(late->GetPipeConnection1());
	gap->FinishSpawning(FTransform::Identity);
	World.Step(Frame, 2);
	EXPECT_EQ(Water, gap->GetFluidDescriptor());
	EXPECT_EQ(Water, asked->GetFluidDescriptor());
}
