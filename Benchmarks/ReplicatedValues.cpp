#include "Engine/PackageMapClient.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "NetGUIDCache.h"
#include "ObjectReplicator.h"
#include "SentBuilding.h"
#include "UObject/ObjectGlobals.h"

#include <benchmark/benchmark.h>

void USentBuilding::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(USentBuilding, Place);
	DOREPLIFETIME(USentBuilding, Owner);
	DOREPLIFETIME(USentBuilding, Recipe);
	DOREPLIFETIME(USentBuilding, bIsProducing);
	DOREPLIFETIME(USentBuilding, bHasPower);
	DOREPLIFETIME(USentBuilding, Level);
	DOREPLIFETIME(USentBuilding, Progress);
	DOREPLIFETIME(USentBuilding, Color);
	DOREPLIFETIME(USentBuilding, Label);
	DOREPLIFETIME(USentBuilding, Amounts);
}

void USentPushBuilding::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	for (FLifetimeProperty& property : OutLifetimeProps)
	{
		property.bIsPushBased = true;
	}
}

namespace
{
	/** One replication pass over 10,000 objects for connections that have received all of them. */
	template <typename T>
	void Pass(benchmark::State& state)
	{
		const int32 numConnections = int32(state.range(0));
		const int32 changedOf = int32(state.range(1));
		UPackageMapClient* const map = NewObject<UPackageMapClient>();
		map->Initialize(MakeShared<FNetGUIDCache>(true));
		FObjectUpdate update(map);
		FNetBitWriter message(map);

		TArray<T*> objects;
		TArray<FReplicatedObject::FRef> states;
		TArray<FObjectReplicator> replicators;
		const auto write = [&](FObjectReplicator& replicator)
		{
			if (replicator.Write(update, nullptr, ENetRelation::Simulated))
			{
				update.AppendTo(message);
				replicator.OnArrived(update.Id);
			}
		};
		for (int32 index = 0; index < 10000; ++index)
		{
			T* const object = NewObject<T>();
			object->Place.SetLocation(FVector(index, 1, 2));
			object->Owner = objects.IsEmpty() ? nullptr : objects[index / 2];
			object->Recipe = T::StaticClass();
			object->Label = TEXT("Building");
			object->Amounts = {1, 2, 3, 4};
			objects.Add(object);
			states.Add(FReplicatedObject::Get(object));
			for (int32 connection = 0; connection < numConnections; ++connection)
			{
				write(replicators.Emplace_GetRef(states.Last()));
			}
		}

		int32 next = 0;
		int64 numBits = 0;
		for (auto _ : state)
		{
			for (int32 index = next++ % 100; changedOf && index < objects.Num(); index += changedOf)
			{
				++objects[index]->Level;
				MARK_PROPERTY_DIRTY_FROM_NAME(USentBuilding, Level, objects[index]);
			}
			message.Reset();
			for (const FReplicatedObject::FRef& object : states)
			{
				object->Compare();
			}
			for (FObjectReplicator& replicator : replicators)
			{
				write(replicator);
			}
			numBits += message.GetNumBits();
		}
		state.counters["bytes"] = benchmark::Counter(double(numBits) / 8, benchmark::Counter::kAvgIterations);
	}

	BENCHMARK_TEMPLATE(Pass, USentBuilding)->Args({1, 0})->Args({8, 0})->Args({8, 100})->Unit(benchmark::kMicrosecond);
	BENCHMARK_TEMPLATE(Pass, USentPushBuilding)->Args({1, 0})->Args({8, 0})->Args({8, 100})->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
