#include "TestConveyors.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "NetBench.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"

namespace
{
	void AddConnections(AActor* actor, int32 numInputs, int32 numOutputs)
	{
		for (int32 index = 1; index <= numInputs + numOutputs; ++index)
		{
			const bool isInput = index <= numInputs;
			const FString name =
				FString::Printf(isInput ? TEXT("Input%i") : TEXT("Output%i"), isInput ? index : index - numInputs);
			UQPFactoryConnectionComponent* const end = actor->CreateDefaultSubobject<UQPFactoryConnectionComponent>(*name);
			end->SetupAttachment(actor->GetRootComponent());
			end->SetDirection(isInput ? EFactoryConnectionDirection::FCD_INPUT : EFactoryConnectionDirection::FCD_OUTPUT);
		}
	}
}

ATestSplitter::ATestSplitter()
{
	AddConnections(this, 1, 3);
}

ATestSmartSplitter::ATestSmartSplitter()
{
	AddConnections(this, 1, 3);
}

ATestMerger::ATestMerger()
{
	AddConnections(this, 3, 1);
}

FTestGoods::FTestGoods() : FContentFolder(TEXT("/Test/"))
{
	Write(TEXT("Goods.json"), R"({
		"Ore": { "parent": "QPItemDescriptor", "mStackSize": "SS_HUGE", "mConveyorMesh": "Mesh_Cube" },
		"Bar": { "parent": "Ore" },
		"Gem": { "parent": "Ore", "mRadioactiveDecay": 1 }
	})");
	Ore = LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Test/Ore.Ore_C"));
	Bar = LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Test/Bar.Bar_C"));
	Gem = LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Test/Gem.Gem_C"));
}

AQPBuildableStorage* AddContainer(UWorld* world)
{
	UClass* const type = LoadSample<AActor>(TEXT("Machines/Build_SmallContainer"));
	return CastChecked<AQPBuildableStorage>(world->SpawnActor(type));
}

UQPFactoryConnectionComponent* FindFreeEnd(const AActor* actor, EFactoryConnectionDirection direction)
{
	TArray<UQPFactoryConnectionComponent*> ends;
	actor->GetComponents(ends);
	UQPFactoryConnectionComponent::SortComponentList(ends);
	return *ends.FindByPredicate([direction](const UQPFactoryConnectionComponent* end)
		{ return end->GetDirection() == direction && !end->IsConnected(); });
}

AQPBuildableConveyorBelt* AddBelt(UWorld* world, UClass* type, AActor* from, AActor* to, double length, const FVector& location)
{
	const FTransform place(location);
	AQPBuildableConveyorBelt* const belt = world->SpawnActorDeferred<AQPBuildableConveyorBelt>(type, place);
	const FVector tangent(length, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, tangent, tangent}, {FVector(length, 0, 0), tangent, tangent}};
	belt->GetConnection0()->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
	belt->GetConnection1()->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	if (from)
	{
		FindFreeEnd(from, EFactoryConnectionDirection::FCD_OUTPUT)->SetConnection(belt->GetConnection0());
	}
	if (to)
	{
		belt->GetConnection1()->SetConnection(FindFreeEnd(to, EFactoryConnectionDirection::FCD_INPUT));
	}
	belt->FinishSpawning(place);
	return belt;
}

float GetItemLag(const FNetBench& bench, const FNetMachine& client, AQPBuildableConveyorBase* belt, int32 numPassing)
{
	const AQPBuildableConveyorBase* const copy = bench.FindCopy(client, belt);
	const TArray<FConveyorBeltItem> there = copy ? copy->GetItems() : TArray<FConveyorBeltItem>();
	const TArray<FConveyorBeltItem> here = belt->GetItems();
	if (FMath::Abs(here.Num() - there.Num()) > numPassing)
	{
		return 99.f;
	}
	float best = here.Num() <= numPassing ? 0.f : 99.f;
	for (int32 shift = -numPassing; shift <= numPassing; ++shift)
	{
		float worst = 0.f;
		for (int32 index = FMath::Max(0, -shift); index < FMath::Min(here.Num(), there.Num() - shift); ++index)
		{
			const FConveyorBeltItem& item = there[index + shift];
			const bool isSame = here[index].Item.GetItemClass() == item.Item.GetItemClass();
			worst = FMath::Max(worst, isSame ? FMath::Abs(here[index].Offset - item.Offset) / belt->GetSpeed() : 99.f);
		}
		best = FMath::Min(best, worst);
	}
	return best;
}
