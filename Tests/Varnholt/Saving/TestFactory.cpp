#include "TestFactory.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "TestWorld.h"

static void AddEnds(AActor* actor, int32 numInputs, int32 numOutputs)
{
	for (int32 index = 0; index < numInputs + numOutputs; ++index)
	{
		const bool isInput = index < numInputs;
		UQPFactoryConnectionComponent* const end = actor->CreateDefaultSubobject<UQPFactoryConnectionComponent>(
			*FString::Printf(isInput ? TEXT("Input%i") : TEXT("Output%i"), isInput ? index : index - numInputs));
		end->SetupAttachment(actor->GetRootComponent());
		end->SetDirection(isInput ? EFactoryConnectionDirection::FCD_INPUT : EFactoryConnectionDirection::FCD_OUTPUT);
	}
}

static UQPPowerConnectionComponent* AddPower(AActor* actor)
{
	UQPPowerConnectionComponent* const power = actor->CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("Power"));
	power->SetupAttachment(actor->GetRootComponent());
	return power;
}

ASavedSplitter::ASavedSplitter()
{
	AddEnds(this, 1, 3);
}

ASavedMerger::ASavedMerger()
{
	AddEnds(this, 3, 1);
}

ASavedSmelter::ASavedSmelter(const FObjectInitializer& initializer) : Super(initializer), Power(AddPower(this))
{
	AddEnds(this, 1, 1);
	mPowerConsumption = 4;
}

ASavedBattery::ASavedBattery(const FObjectInitializer& initializer) : Super(initializer), Power(AddPower(this))
{
	mPowerStoreCapacity = 100;
	mPowerInputCapacity = 50;
	mIndicatorLevelMax = 5;
}

static UQPFactoryConnectionComponent* FindFreeEnd(const AActor* actor, EFactoryConnectionDirection direction)
{
	TArray<UQPFactoryConnectionComponent*> ends;
	actor->GetComponents(ends);
	UQPFactoryConnectionComponent::SortComponentList(ends);
	return *ends.FindByPredicate([direction](const UQPFactoryConnectionComponent* end)
		{ return end->GetDirection() == direction && !end->IsConnected(); });
}

void AddBelt(
	FTestWorld& world, UClass* type, UQPFactoryConnectionComponent* from, UQPFactoryConnectionComponent* to, double length)
{
	AQPBuildableConveyorBelt* const belt = world->SpawnActorDeferred<AQPBuildableConveyorBelt>(type, FTransform::Identity);
	const FVector end(length, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, end, end}, {end, end, end}};
	belt->GetConnection0()->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
	belt->GetConnection1()->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	from->SetConnection(belt->GetConnection0());
	belt->GetConnection1()->SetConnection(to);
	belt->FinishSpawning(FTransform::Identity);
}

static void AddBelt(FTestWorld& world, AActor* from, AActor* to, double length)
{
	AddBelt(world, ASavedBelt::StaticClass(), FindFreeEnd(from, EFactoryConnectionDirection::FCD_OUTPUT),
		FindFreeEnd(to, EFactoryConnectionDirection::FCD_INPUT), length);
}

static ASavedPipe* AddPipe(FTestWorld& world, const FVector& begin, const FVector& end, ASavedPipe* joinedTo)
{
	ASavedPipe* const pipe = world.SpawnDeferred<ASavedPipe>();
	*pipe->GetMutableSplinePointData() = {{begin, end - begin, end - begin}, {end, end - begin, end - begin}};
	if (joinedTo)
	{
		pipe->GetPipeConnection0()->SetConnection(joinedTo->GetPipeConnection1());
	}
	pipe->FinishSpawning(FTransform::Identity);
	return pipe;
}

FTestRecipes::FTestRecipes() : FContentFolder(TEXT("/Saved/"))
{
	Write(TEXT("Recipes.json"), R"({
		"Smelt": { "parent": "QPRecipe", "mManufactoringDuration": 3, "mProducedIn": ["SavedSmelter"],
			"mIngredients": [{ "ItemClass": "Desc_IronOre", "Amount": 2 }],
			"mProduct": [{ "ItemClass": "Desc_IronIngot", "Amount": 1 }] }
	})");
}

void BuildTestFactory(FTestWorld& world)
{
	UClass* const containerClass = LoadSample<AActor>(TEXT("Machines/Build_SmallContainer"));
	const auto addContainer = [&] { return CastChecked<AQPBuildableStorage>(world->SpawnActor(containerClass)); };
	AQPBuildableStorage* const source = addContainer();
	ASavedSplitter* const splitter = world.Spawn<ASavedSplitter>();
	ASavedSmelter* const smelter = world.Spawn<ASavedSmelter>();
	AddBelt(world, source, splitter, 500);
	AddBelt(world, splitter, smelter, 300);
	AddBelt(world, splitter, addContainer(), 400);
	AddBelt(world, smelter, addContainer(), 700);
	source->GetStorageInventory()->AddStack(FInventoryStack(100, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))));
	smelter->SetRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Saved/Smelt.Smelt_C")));

	ASavedSmelter* const plant = world.Spawn<ASavedSmelter>();
	plant->GetPowerInfo()->SetBaseProduction(30);
	world.Spawn<AQPBuildableWire>()->Connect(plant->Power, smelter->Power);
	world.Spawn<AQPBuildableWire>()->Connect(plant->Power, world.Spawn<ASavedBattery>()->Power);

	ASavedPipe* pipe = nullptr;
	for (int32 index = 0; index < 3; ++index)
	{
		pipe = AddPipe(world, FVector(index * 2000, 0, 0), FVector((index + 1) * 2000, 0, 0), pipe);
		pipe->GetFluidBox()->Content = pipe->GetFluidBox()->MaxContent / float(index + 1);
	}
	AQPPipeSubsystem::Get(world)->TrySetNetworkFluidDescriptor(
		pipe->GetPipeConnection0()->GetPipeNetworkID(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water")));
}
