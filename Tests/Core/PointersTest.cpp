#include "Containers/Array.h"
#include "Containers/Queue.h"
#include "FatalError.h"
#include "Misc/Optional.h"
#include "Misc/TVariant.h"
#include "Templates/SharedPointer.h"
#include "Templates/UniquePtr.h"
#include "Tracked.h"

#include <thread>

namespace
{
	struct FBase
	{
		virtual ~FBase() = default;
	};
	struct FShared : FBase, TSharedFromThis<FShared>
	{
		FTracked Tracked{5};
	};
	struct FDerived : FShared
	{
	};
}

TEST(SharedPointer, DestroysTheObjectWithItsLastOwner)
{
	const auto makers = {
		+[]() -> TSharedPtr<FDerived> { return MakeShared<FDerived>(); },
		+[]() -> TSharedPtr<FDerived> { return MakeShareable(new FDerived); },
	};
	for (const auto make : makers)
	{
		TSharedPtr<FDerived> owner = make();
		const TWeakPtr<FBase> fromOwner = owner;
		const TWeakPtr<FShared> fromObject = owner->AsWeak();
		TSharedPtr<FBase> base = owner->AsShared();
		EXPECT_EQ(fromObject, fromOwner);
		EXPECT_EQ(base, owner);
		EXPECT_EQ(owner.GetSharedReferenceCount(), 2);

		owner = nullptr;
		EXPECT_EQ(fromObject.Pin()->Tracked.Get(), 5);
		base.Reset();
		EXPECT_EQ(FTracked::NumAlive, 0);
		EXPECT_FALSE(fromOwner.IsValid());
		EXPECT_FALSE(fromObject.Pin());
		EXPECT_FATAL(*owner, "IsValid()");
		EXPECT_FATAL(owner->AsShared(), "IsValid()");
		EXPECT_FATAL(owner.ToSharedRef(), "IsValid()");
	}
}

TEST(SharedPointer, WeakPointersCanBePinnedAcrossThreads)
{
	for (int32 round = 0; round < 200; ++round)
	{
		TSharedPtr<FShared> owner = MakeShared<FShared>();
		const TWeakPtr<FShared> weak = owner;
		std::thread other(
			[&weak]
			{
				while (const auto pinned = weak.Pin())
				{
					EXPECT_EQ(pinned->Tracked.Get(), 5);
				}
			});
		TArray<TSharedPtr<FShared>> owners;
		owners.Init(owner, 20);
		owner.Reset();
		owners.Empty();
		other.join();
	}
	EXPECT_EQ(FTracked::NumAlive, 0);
}

TEST(OptionalsAndVariants, DestroyTheirValues)
{
	{
		TOptional<FTracked> optional;
		EXPECT_FATAL(*optional, "IsSet()");
		optional = FTracked(3);
		TOptional<FTracked> other = optional;
		optional = NullOpt;
		EXPECT_EQ(other.GetValue().Get(), 3);
		EXPECT_EQ(FTracked::NumAlive, 1);

		TVariant<int32, FTracked, TUniquePtr<FTracked>> variant;
		variant.Emplace<TUniquePtr<FTracked>>(new FTracked(4));
		const auto moved = MoveTemp(variant);
		EXPECT_EQ(moved.Get<TUniquePtr<FTracked>>()->Get(), 4);
		EXPECT_FATAL(moved.Get<int32>(), "IsType<T>()");
		variant.Set<FTracked>(6);
		EXPECT_EQ(variant.GetIndex(), 1u);
		variant.Set<FTracked>(variant.Get<FTracked>());
		EXPECT_EQ(variant.Visit([]<typename T>(const T&) { return sizeof(T); }), sizeof(FTracked));
		EXPECT_EQ(variant.Get<FTracked>().Get(), 6);
	}
	EXPECT_EQ(FTracked::NumAlive, 0);
}

TEST(Function, OwnsItsCapturesAndIsFatalWhenUnset)
{
	TFunction<int32(int32)> function;
	EXPECT_FATAL(function(1), "IsSet()");
	{
		// Captures without a destructor are stored in place, others on the heap.
		TArray<int32> values{1, 2, 3};
		int32 offset = 10;
		function = [offset](int32 index) { return index + offset; };
		const auto plain = function;
		function = [values, offset](int32 index) { return values[index] + offset; };
		const auto heavy = function;
		function = nullptr;
		EXPECT_EQ(plain(1), 11);
		EXPECT_EQ(heavy(1), 12);
		function = heavy;
	}
	EXPECT_EQ(function(2), 13);
	EXPECT_FALSE((TFunction<int32(int32)>(static_cast<int32 (*)(int32)>(nullptr))));

	TUniqueFunction<int32()> unique = [owned = MakeUnique<FTracked>(9)] { return owned->Get(); };
	const TUniqueFunction<int32()> taken = MoveTemp(unique);
	EXPECT_FALSE(unique);
	EXPECT_EQ(taken(), 9);

	const auto apply = [](TFunctionRef<int32(const FTracked&)> get) { return get(FTracked(8)); };
	EXPECT_EQ(apply(&FTracked::Get), 8);
	EXPECT_EQ(apply([&](const FTracked& tracked) { return tracked.Get() + function(0); }), 19);
}

/** Several threads add items, and one removes them. Nothing is lost, and the items of each thread keep their order. */
TEST(Queue, KeepsTheOrderOfEachThread)
{
	constexpr int32 NumThreads = 4;
	constexpr int32 NumItems = 5000;
	TQueue<TArray<int32>, EQueueMode::Mpsc> queue;
	TArray<std::thread> threads;
	for (int32 thread = 0; thread < NumThreads; ++thread)
	{
		threads.Emplace(
			[&queue, thread]
			{
				for (int32 item = 0; item < NumItems; ++item)
				{
					queue.Enqueue(TArray<int32>{thread, item});
				}
			});
	}
	int32 next[NumThreads] = {};
	for (int32 taken = 0; taken < NumThreads * NumItems;)
	{
		TArray<int32> item;
		if (queue.Dequeue(item))
		{
			ASSERT_EQ(item[1], next[item[0]]++);
			++taken;
		}
		else
		{
			std::this_thread::yield();
		}
	}
	for (std::thread& thread : threads)
	{
		thread.join();
	}
	EXPECT_TRUE(queue.IsEmpty());
	// The queue destroys the remaining items. Otherwise AddressSanitizer would report a leak.
	queue.Enqueue(TArray<int32>{1});
}
