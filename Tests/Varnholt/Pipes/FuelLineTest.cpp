#include "Core/TestHooks.h"
#include "EngineUtils.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Power/QPBuildableWire.h"
#include "SampleContent.h"
#include "TestPipes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

ATestFuelWell::ATestFuelWell(const FObjectInitializer& initializer) : Super(initializer)
{
	Output = CreateDefaultSubobject<UQPPipeConnectionFactory>(TEXT("PipeOutput"));
	Output->SetupAttachment(RootComponent);
	Output->SetPipeConnectionType(EPipeConnectionType::PCT_PRODUCER);
}

void ATestFuelWell::Factory_PushPipeOutput_Implementation(float dt)
{
	Given += Output->Factory_PushPipeOutput(dt, FInventoryStack(1000, Fuel));
}

ATestFuelBurner::ATestFuelBurner(const FObjectInitializer& initializer) : Super(initializer)
{
	Input = CreateDefaultSubobject<UQPPipeConnectionFactory>(TEXT("PipeInput"));
	Input->SetupAttachment(RootComponent);
	Input->SetPipeConnectionType(EPipeConnectionType::PCT_CONSUMER);
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("Power"));
	Power->SetupAttachment(RootComponent);
	mDefaultFuelClasses = {
		TSoftClassPtr<UQPItemDescriptor>(FSoftObjectPath(TEXT("/Game/Items/Desc_LiquidFuel.Desc_LiquidFuel_C")))};
	mPowerProduction = 200;
	mIsFullBlast = true;
}

void ATestFuelBurner::LoadFuel()
{
	const int32 before = GetFuelInventory()->GetNumItems(nullptr);
	Super::LoadFuel();
	Burnt += before - GetFuelInventory()->GetNumItems(nullptr);
}

namespace
{
	/** A fuel line from a well over a hill into a tank, and on to a burner. The burner powers the pump. */
	class FFuelLine
	{
	public:
		FFuelLine() : World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
		{
			const TSubclassOf<UQPItemDescriptor> fuel = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel"));
			Well = World.Spawn<ATestFuelWell>();
			Well->Fuel = fuel;
			AActor* const pump = Spawn(TEXT("Build_PipeBooster"), FVector(2000, 0, 0));
			AQPBuildablePipeReservoir* const tank =
				CastChecked<AQPBuildablePipeReservoir>(Spawn(TEXT("Build_Tank"), FVector(4000, 0, 1000)));
			Burner = World.SpawnDeferred<ATestFuelBurner>();
			Burner->FinishSpawning(FTransform(FVector(8000, 0, 0)));
			AddPipe(Well->Output, FindPort(pump, TEXT("Connection0")));
			AddPipe(FindPort(pump, TEXT("Connection1")), FindPort(tank, TEXT("PipeIn")));
			AddPipe(FindPort(tank, TEXT("PipeOut")), Burner->Input);
			World.Spawn<AQPBuildableWire>()->Connect(pump->FindComponentByClass<UQPPowerConnectionComponent>(), Burner->Power);
			Burner->GetFuelInventory()->AddStackToIndex(Burner->GetFuelInventoryIndex(), FInventoryStack(Seed, fuel));
		}

		/** Returns the contents of pipes, ports, pumps and tanks, in liters. */
		TArray<double> GetContents()
		{
			TArray<double> contents;
			const auto add = [&contents](UObject* piece)
			{
				if (IQPFluidIntegrantInterface* const integrant = Cast<IQPFluidIntegrantInterface>(piece))
				{
					const FFluidBox& box = *integrant->GetFluidBox();
					contents.Add(1000 * (double(box.Content) + double(box.ContentBelowPrecision)));
				}
			};
			for (AQPBuildable* const building : TActorRange<AQPBuildable>(World))
			{
				add(building);
				building->ForEachComponent<UQPPipeConnectionComponent>(false, add);
			}
			return contents;
		}

		static constexpr int32 Seed = 20000;
		FTestWorld World;
		ATestFuelWell* Well;
		ATestFuelBurner* Burner;

	private:
		AActor* Spawn(const TCHAR* name, const FVector& place)
		{
			return World->SpawnActor(LoadSample<AActor>(TEXT("Pipes"), name), &place);
		}
		static UQPPipeConnectionComponent* FindPort(const AActor* building, const TCHAR* name)
		{
			UQPPipeConnectionComponent* port = nullptr;
			building->ForEachComponent<UQPPipeConnectionComponent>(
				false, [&](UQPPipeConnectionComponent* other) { port = other->GetName() == name ? other : port; });
			return port;
		}
		void AddPipe(UQPPipeConnectionComponent* from, UQPPipeConnectionComponent* to)
		{
			ATestPipe* const pipe = World.SpawnDeferred<ATestPipe>();
			pipe->SetEnds(from->GetComponentLocation(), to->GetComponentLocation());
			pipe->GetPipeConnection0()->SetConnection(from);
			pipe->GetPipeConnection1()->SetConnection(to);
			pipe->FinishSpawning(FTransform::Identity);
		}
	};
}

TEST(FuelLine, LosesNoFuelWithAnyNumberOfThreads)
{
	const auto run = [](int32 threads)
	{
		for (const TCHAR* const name : {TEXT("t.UseParallelPipeSimulation"), TEXT("t.UseParallelTick")})
		{
			IConsoleManager::Get().FindConsoleVariable(name)->Set(threads, ECVF_SetByCode);
		}
		FFuelLine line;
		line.World.Step(0.25f, 4 * 3600);
		TArray<double> contents = line.GetContents();
		double sum = 0;
		for (const double content : contents)
		{
			sum += content;
		}
		const int32 left = line.Burner->GetFuelInventory()->GetNumItems(nullptr);
		EXPECT_GT(line.Burner->Burnt, 2 * FFuelLine::Seed) << "it came over the hill";
		EXPECT_NEAR(double(line.Well->Given + FFuelLine::Seed), sum + left + double(line.Burner->Burnt), 0.5);
		contents.Append({double(line.Well->Given), double(left), double(line.Burner->Burnt)});
		return contents;
	};
	EXPECT_EQ(run(0), run(1));
	TestHooks::ResetAll();
}
