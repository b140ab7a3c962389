#include "UObject/GarbageCollection.h"
#include "FatalError.h"
#include "ObjectTypes.h"
#include "Rooted.h"
#include "UObject/GCObject.h"
#include "UObject/ObjectIterator.h"
#include "UObject/Package.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

namespace
{
	UTestPart* MakePart()
	{
		return NewObject<UTestPart>();
	}
}

TEST(GarbageCollection, KeepsReferencedObjectsAndClearsReferencesToGarbage)
{
	const TRooted<UTestHolder> holder;
	TArray<TWeakObjectPtr<UTestPart>> kept;
	const auto keep = [&kept]() -> UTestPart* { return kept.Add_GetRef(MakePart()).Get(); };
	TArray<UTestPart*> dead;
	const auto kill = [&dead]
	{
		dead.Add_GetRef(MakePart())->MarkAsGarbage();
		return dead.Last();
	};

	holder->Single = keep();
	holder->Pair[0] = kill();
	holder->Pair[1] = keep();
	holder->List = {keep(), kill(), keep()};
	holder->Keys.Add(keep(), 1);
	holder->Keys.Add(kill(), 2);
	holder->Keys.Add(keep(), 3);
	holder->Values.Add(TEXT("kept"), keep());
	holder->Values.Add(TEXT("dead"), kill());
	holder->Set.Add(keep());
	// Removed elements leave gaps, and the elements after a gap have to be found, too.
	for (UTestPart* const gone : {keep(), keep()})
	{
		holder->Set.Add(gone);
		holder->Values.Add(gone->GetFName(), gone);
	}
	const TWeakObjectPtr<UTestPart> last = MakePart();
	holder->Set.Add(last.Get());
	holder->Values.Add(TEXT("last"), last.Get());
	for (int32 count = 0; count < 2; ++count)
	{
		UTestPart* const gone = kept.Pop().Get();
		holder->Set.Remove(gone);
		holder->Values.Remove(gone->GetFName());
	}
	holder->Loads.SetNum(2);
	holder->Loads[1].Object = keep();
	holder->Loads[1].Numbered.Add(5, keep());
	holder->Loads[1].Numbered.Add(6, kill());
	holder->Reported = {keep(), kill()};
	// An object that is kept also keeps its references and its outers.
	kept[0]->Other = keep();
	UTestPart* const outer = keep();
	UTestPart* const inner = NewObject<UTestPart>(outer);
	holder->List.Add(inner);

	const TWeakObjectPtr<UTestPart> weak = MakePart();
	holder->Weak = weak.Get();
	holder->Unreflected = MakePart();
	const TWeakObjectPtr<UObject> unreflected = holder->Unreflected;
	const TWeakObjectPtr<UTestPart> circleA = MakePart();
	const TWeakObjectPtr<UTestPart> circleB = MakePart();
	circleA->Other = circleB.Get();
	circleB->Other = circleA.Get();

	CollectGarbage();

	for (int32 index = 0; index < kept.Num(); ++index)
	{
		EXPECT_TRUE(kept[index].IsValid()) << index;
	}
	EXPECT_EQ(holder->Pair[0], nullptr);
	ASSERT_EQ(holder->List.Num(), 4);
	EXPECT_EQ(holder->List[1], nullptr);
	EXPECT_EQ(holder->Keys.Num(), 3) << "the null key keeps its entry";
	EXPECT_EQ(holder->Keys.FindRef(nullptr), 2);
	EXPECT_EQ(holder->Values.Num(), 3);
	EXPECT_TRUE(last.IsValid());
	EXPECT_EQ(holder->Values.FindRef(TEXT("dead")), nullptr);
	EXPECT_EQ(holder->Loads[1].Numbered.FindRef(6), nullptr);
	EXPECT_EQ(holder->Reported[1], nullptr);
	EXPECT_FALSE(weak.IsValid());
	EXPECT_FALSE(unreflected.IsValid());
	EXPECT_FALSE(circleA.IsValid() || circleB.IsValid());
}

TEST(GarbageCollection, GarbageObjectsStayReadableUntilCollected)
{
	CollectGarbage();
	UTestPart::Log.Reset();
	const TRooted<UPackage> package(CreatePackage(TEXT("/Test/Steps")));
	UTestPart* const part = NewObject<UTestPart>(package, TEXT("Dying"));
	const TWeakObjectPtr<UTestPart> weak = part;
	const TWeakObjectPtr<UTestPart> never;
	const uint32 hash = GetTypeHash(weak);
	EXPECT_FALSE(weak == never);

	part->MarkAsGarbage();
	EXPECT_FALSE(IsValid(part));
	EXPECT_EQ(part->Size, 1) << "readable until it is collected";
	EXPECT_EQ(weak.Get(), nullptr);
	EXPECT_EQ(weak.Get(true), part);
	EXPECT_TRUE(weak.IsStale());
	EXPECT_FALSE(never.IsStale());
	EXPECT_TRUE(weak == never) << "neither resolves";
	EXPECT_TRUE(part->ConditionalBeginDestroy());
	EXPECT_FALSE(part->ConditionalBeginDestroy());

	struct FListener : FObjectDeleteListener
	{
		const UObjectBase* Awaited;
		int32 Count = 0;
		FListener(const UObjectBase* awaited) : Awaited(awaited) { AddObjectDeleteListener(this); }
		~FListener() override { RemoveObjectDeleteListener(this); }
		void NotifyObjectDeleted(const UObjectBase* object, int32) override { Count += object == Awaited; }
	} const listener(part);

	CollectGarbage();
	EXPECT_EQ(listener.Count, 1);
	EXPECT_EQ(FString::Join(UTestPart::Log, TEXT(",")), TEXT("init Dying,begin Dying,finish Dying"));
	EXPECT_EQ(weak.Get(true), nullptr);
	EXPECT_EQ(GetTypeHash(weak), hash);
	EXPECT_EQ(FindObject<UObject>(package, TEXT("Dying")), nullptr);

	// A new object at the same address must not be mistaken for the old one.
	for (int32 count = 0; count < 100; ++count)
	{
		NewObject<UTestPart>();
	}
	EXPECT_EQ(weak.GetEvenIfUnreachable(), nullptr);
}

TEST(GarbageCollection, KeepsStandaloneAssetsAndObjectsOfNativeOwners)
{
	struct FOwner : FGCObject
	{
		UObject* Held = MakePart();
		void AddReferencedObjects(FReferenceCollector& collector) override { collector.AddReferencedObject(Held); }
		FString GetReferencerName() const override { return TEXT("FOwner"); }
	};
	TWeakObjectPtr<UObject> held;
	const TWeakObjectPtr<UObject> standalone =
		NewObject<UTestPart>(CreatePackage(TEXT("/Test/Standalone")), TEXT("Asset"), RF_Standalone);
	const TWeakObjectPtr<UObject> transient = NewObject<UTestPart>(GetTransientPackage(), TEXT("Asset"), RF_Standalone);
	{
		FOwner owner;
		held = owner.Held;
		CollectGarbage();
		EXPECT_TRUE(held.IsValid());
		EXPECT_TRUE(standalone.IsValid());
		EXPECT_FALSE(transient.IsValid()) << "no package was loaded for it";
		owner.Held->MarkAsGarbage();
		CollectGarbage();
		EXPECT_EQ(owner.Held, nullptr);
	}
	standalone->ClearFlags(RF_Standalone);
	CollectGarbage();
	EXPECT_FALSE(standalone.IsValid());
}

TEST(GarbageCollection, FollowsManyReferencesOnSeveralThreads)
{
	// Enough objects for all threads: a chain of holders with their parts. Each holder is referenced only by the one before.
	constexpr int32 numHolders = 600;
	constexpr int32 numParts = 100;
	const TRooted<UTestHolder> first;
	UTestHolder* last = first;
	TArray<TWeakObjectPtr<UObject>> kept;
	TArray<TWeakObjectPtr<UObject>> lost;
	for (int32 index = 0; index < numHolders; ++index)
	{
		UTestHolder* const next = NewObject<UTestHolder>();
		last->Single = next;
		last = next;
		for (int32 part = 0; part < numParts; ++part)
		{
			TArray<TWeakObjectPtr<UObject>>& fate = part % 10 ? kept : lost;
			next->List.Add(NewObject<UTestLargePart>());
			fate.Add(next->List.Last().Get());
			if (part % 10 == 0)
			{
				next->List.Last()->MarkAsGarbage();
			}
		}
	}
	CollectGarbage();
	for (const TWeakObjectPtr<UObject>& object : kept)
	{
		ASSERT_TRUE(object.IsValid());
	}
	for (const TWeakObjectPtr<UObject>& object : lost)
	{
		ASSERT_EQ(object.GetEvenIfUnreachable(), nullptr);
	}
	EXPECT_EQ(last->List[0], nullptr);
	EXPECT_NE(last->List[1], nullptr);
}

TEST(GarbageCollection, CanFreeMemoryIncrementally)
{
	TArray<TWeakObjectPtr<UTestPart>> parts;
	for (int32 count = 0; count < 2000; ++count)
	{
		parts.Add(MakePart());
	}
	const int32 before = FObjectTable::NumObjects();
	CollectGarbage(GARBAGE_COLLECTION_KEEPFLAGS, false);
	EXPECT_FALSE(parts[0].IsValid() || parts.Last().IsValid());
	EXPECT_GE(FObjectTable::NumObjects(), before - 10) << "the memory is there still";
	int32 slices = 1;
	while (!IncrementalPurgeGarbage(0))
	{
		++slices;
	}
	EXPECT_GT(slices, 10);
	EXPECT_LE(FObjectTable::NumObjects(), before - 2000);
}

TEST(GarbageCollection, WaitsForOtherThreadsButIsNotStarvedByThem)
{
	std::atomic<int32> numPasses{0};
	std::atomic<bool> stop{false};
	std::thread reader(
		[&]
		{
			while (!stop)
			{
				// Reads again and again without a pause.
				const FGCScopeGuard guard;
				const FGCScopeGuard nested;
				++numPasses;
				std::this_thread::sleep_for(std::chrono::milliseconds(1));
				EXPECT_FALSE(IsGarbageCollecting());
			}
		});
	while (numPasses == 0)
	{
		std::this_thread::yield();
	}
	// Counts passes instead of time, because either thread may have to wait on a busy computer.
	const int32 most = numPasses + 100;
	while (!TryCollectGarbage() && numPasses < most)
	{
		EXPECT_TRUE(IsGarbageCollectionPending());
		std::this_thread::sleep_for(std::chrono::microseconds(100));
	}
	EXPECT_LT(numPasses, most);
	EXPECT_FALSE(IsGarbageCollectionPending());
	CollectGarbage();
	stop = true;
	reader.join();

	const FGCScopeGuard own;
	EXPECT_FATAL(CollectGarbage(), "This thread");
	EXPECT_FALSE(TryCollectGarbage());
}

TEST(GarbageCollection, OtherThreadsCanReadObjectsMeanwhile)
{
	// Other threads read names, paths, weak and soft references and flags while the game thread creates, renames, destroys and collects
	// objects.
	const TRooted<UPackage> package(CreatePackage(TEXT("/Test/Readers")));
	const TRooted<UTestHolder> holder;
	for (int32 index = 0; index < 200; ++index)
	{
		holder->List.Add(NewObject<UTestPart>(package, FName(TEXT("Lasting"), uint32(index))));
	}
	TArray<TWeakObjectPtr<UObject>> weak;
	for (int32 index = 0; index < 200; ++index)
	{
		weak.Add(NewObject<UTestPart>(package, FName(TEXT("Passing"), uint32(index))));
	}
	std::atomic<bool> stop{false};
	std::atomic<int32> passes{0};
	const auto read = [&]
	{
		while (!stop)
		{
			const FGCScopeGuard guard;
			for (int32 index = 0; index < 200; ++index)
			{
				UObject* const lasting = StaticFindObjectFast(nullptr, package, FName(TEXT("Lasting"), uint32(index)));
				EXPECT_EQ(lasting, holder->List[index]);
				EXPECT_EQ(TSoftObjectPtr<UTestPart>(FSoftObjectPath(lasting)).Get(), lasting);
				EXPECT_TRUE(lasting->GetPathName().StartsWith(TEXT("/Test/Readers.Lasting")));
				if (UObject* const passing = weak[index].Get())
				{
					EXPECT_EQ(passing->GetOuter(), package);
					EXPECT_TRUE(passing->IsA<UTestPart>());
				}
			}
			++passes;
		}
	};
	std::thread readers[] = {std::thread(read), std::thread(read), std::thread(read)};
	for (int32 round = 0; round < 200 || passes < 30; ++round)
	{
		for (int32 count = 0; count < 50; ++count)
		{
			NewObject<UTestPart>(package);
		}
		if (UObject* const passing = weak[round % 200].Get())
		{
			passing->MarkAsGarbage();
		}
		TryCollectGarbage();
	}
	stop = true;
	for (std::thread& reader : readers)
	{
		reader.join();
	}
}
