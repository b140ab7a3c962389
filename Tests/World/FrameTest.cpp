#include "Engine/Level.h"
#include "LifeActors.h"
#include "LifeSubsystems.h"
#include "Rooted.h"
#include "TestWorld.h"
#include "Tickable.h"
#include "TimerManager.h"
#include "UObject/GarbageCollection.h"

#include <gtest/gtest.h>

namespace
{
	struct FCallbackTick final : FTickFunction
	{
		TFunction<void(float)> Callback;

		FCallbackTick(UWorld* world, ETickingGroup group, TFunction<void(float)> callback) : Callback(MoveTemp(callback))
		{
			bCanEverTick = true;
			TickGroup = group;
			RegisterTickFunction(world->PersistentLevel);
		}
		void ExecuteTick(float deltaTime, ELevelTick, ENamedThreads::Type, const FGraphEventRef&) override
		{
			Callback(deltaTime);
		}
	};

	struct FCallbackTickable final : FTickableGameObject
	{
		TFunction<void()> Callback;

		void Tick(float) override { Callback(); }
		TStatId GetStatId() const override { return TStatId(); }
	};
}

TEST(Frame, TickGroupsAndTimersRunInAFixedOrder)
{
	FTestWorld world;
	TArray<FString> order;
	const auto note = [&order](const TCHAR* step) { return [&order, step](auto&&...) { order.Add(step); }; };
	// Registered in a different order than they run.
	const FCallbackTick late(world, TG_PostUpdateWork, note(TEXT("late group")));
	const FCallbackTick sky(world, TG_EndPhysics, note(TEXT("end of physics")));
	const FCallbackTick factory(world, TG_DuringPhysics, note(TEXT("factory")));
	const FCallbackTick circuits(world, TG_PrePhysics, note(TEXT("circuits")));
	const FCallbackTick volumes(world, TG_PostPhysics, note(TEXT("after physics")));
	FCallbackTickable tickable;
	tickable.Callback = note(TEXT("tickable object"));
	FTimerHandle timer;
	world->GetTimerManager().SetTimer(timer, FTimerDelegate::CreateLambda(note(TEXT("timer"))), 0.01f);
	const FDelegateHandle after = FWorldDelegates::OnWorldPostActorTick.AddLambda(note(TEXT("after actors")));

	world.Step(0.02f);
	FWorldDelegates::OnWorldPostActorTick.Remove(after);
	EXPECT_EQ(FString::Join(order, TEXT(", ")),
		TEXT("circuits, factory, end of physics, after physics, timer, tickable object, late group, after actors"));
}

int32 UTickingObject::NumTicks;

TEST(Frame, DoesNotTickCollectedObjects)
{
	FTestWorld world;
	UTickingObject::NumTicks = 0;
	NewObject<UTickingObject>(NewObject<UTickingObject>());
	world.Step();
	EXPECT_EQ(UTickingObject::NumTicks, 2);
	CollectGarbage(GARBAGE_COLLECTION_KEEPFLAGS, false);
	world.Step();
	EXPECT_EQ(UTickingObject::NumTicks, 2);
}

TEST(Frame, ActorsRespectTickIntervalAndTimeDilation)
{
	FTestWorld world;
	ALifeActor* const actor = world.Spawn<ALifeActor>();
	world.Step(0.1f);
	EXPECT_EQ(actor->NumTicks, 1);
	EXPECT_FLOAT_EQ(actor->LastDelta, 0.1f);

	actor->SetActorTickInterval(0.25f);
	world.Step(0.1f);
	world.Step(0.1f, 10);
	EXPECT_EQ(actor->NumTicks, 6) << "one more, then every 0.25 s: no beat is lost to the length of frames";
	EXPECT_NEAR(actor->LastDelta, 0.2f, 0.11f);

	actor->SetActorTickEnabled(false);
	world.Step(0.1f, 10);
	EXPECT_EQ(actor->NumTicks, 6);

	actor->SetActorTickInterval(0.f);
	actor->SetActorTickEnabled(true);
	actor->CustomTimeDilation = 0.5f;
	world.Step(0.1f);
	EXPECT_FLOAT_EQ(actor->LastDelta, 0.05f);
}

TEST(Frame, RunsPrerequisitesFirst)
{
	FTestWorld world;
	TArray<int32> order;
	UObject* const owner = world->PersistentLevel;
	FCallbackTick first(world, TG_PrePhysics, [&](float) { order.Add(1); });
	FCallbackTick second(world, TG_PrePhysics, [&](float) { order.Add(2); });
	FCallbackTick third(world, TG_PostPhysics, [&](float) { order.Add(3); });
	first.AddPrerequisite(owner, second);
	second.AddPrerequisite(owner, third);
	world.Step();
	EXPECT_EQ(order, (TArray<int32>{3, 2, 1})) << "a later group draws those along that wait for it";

	order.Reset();
	third.AddPrerequisite(owner, first);
	world.Step();
	EXPECT_EQ(order.Num(), 3) << "a circle still runs, each once";
}

TEST(Frame, ActorsMaySpawnAndDestroyOthersWhileTicking)
{
	FTestWorld world;
	TArray<ALifeActor*> actors;
	for (int32 index = 0; index < 10; ++index)
	{
		actors.Add(world.Spawn<ALifeActor>());
	}
	const TRooted<ALifeActor> destroyed(actors[5]);
	ALifeActor* spawned = nullptr;
	TUniquePtr<FCallbackTick> late;
	TArray<float> lateDeltas;
	actors[3]->WhenTicked = [&]
	{
		late = MakeUnique<FCallbackTick>(world, TG_PostPhysics, [&](float delta) { lateDeltas.Add(delta); });
		actors[3]->Destroy();
		destroyed->Destroy();
		spawned = world.Spawn<ALifeActor>();
	};
	world.Step();
	EXPECT_EQ(actors[4]->NumTicks, 1);
	EXPECT_EQ(destroyed->NumTicks, 0) << "destroyed before its turn";
	EXPECT_EQ(actors[9]->NumTicks, 1);
	EXPECT_EQ(spawned->NumTicks, 0) << "its group was running already";
	world.Step();
	EXPECT_EQ(spawned->NumTicks, 1);
	EXPECT_EQ(actors[9]->NumTicks, 2);
	EXPECT_EQ(lateDeltas, (TArray<float>{1.f / 64, 1.f / 64}))
		<< "a later group still runs in that frame, and never over no time";
}

namespace
{
	class Timers : public testing::Test
	{
	protected:
		FTestWorld World;
		FTimerManager& Manager = World->GetTimerManager();
		FTimerHandle Handle;
		int32 Calls = 0;
		FTimerDelegate Count = FTimerDelegate::CreateLambda([this] { ++Calls; });
	};
}

TEST_F(Timers, LoopingTimersCatchUpAfterLongFrames)
{
	Manager.SetTimer(Handle, Count, 0.5f, true, 0.1f);
	World.Step(0.1f);
	EXPECT_EQ(Calls, 1) << "the first delay, then the period";
	World.Step(2.f);
	EXPECT_EQ(Calls, 5) << "a long frame makes up for what it missed";
	Manager.SetTimer(Handle, Count, 0.f);
	EXPECT_FALSE(Handle.IsValid()) << "a rate of 0 clears";
	World.Step(2.f);
	EXPECT_EQ(Calls, 5);

	Manager.SetTimer(Handle, Count, 0.5f);
	World.Step(2.f);
	EXPECT_EQ(Calls, 6);
	EXPECT_TRUE(Handle.IsValid()) << "the caller's own mark stays";
	EXPECT_FALSE(Manager.TimerExists(Handle));
	EXPECT_EQ(Manager.GetTimerRemaining(Handle), -1.f);
}

TEST_F(Timers, CanBeQueriedAndRestartedInTheirOwnCallback)
{
	TFunction<void()> look = [&]
	{
		++Calls;
		EXPECT_TRUE(Manager.TimerExists(Handle));
		EXPECT_TRUE(Manager.IsTimerActive(Handle));
		EXPECT_FALSE(Manager.IsTimerPaused(Handle));
		EXPECT_EQ(Manager.GetTimerRemaining(Handle), 0.f);
		if (Calls < 3)
		{
			Manager.SetTimer(Handle, look, 0.1f);
		}
	};
	Manager.SetTimer(Handle, look, 0.1f);
	World.Step(1.f, 3);
	EXPECT_EQ(Calls, 3) << "armed anew inside, it runs in the next frame";
	EXPECT_FALSE(Manager.TimerExists(Handle));
}

TEST_F(Timers, ForTheNextTickNeverRunInThisOne)
{
	TFunction<void()> poll = [&]
	{
		++Calls;
		Manager.SetTimerForNextTick(poll);
	};
	Manager.SetTimerForNextTick(poll);
	World.Step();
	EXPECT_EQ(Calls, 1);
	World.Step();
	EXPECT_EQ(Calls, 2);

	ALifeActor* const actor = World.Spawn<ALifeActor>();
	int32 frame = 0;
	int32 ranIn = 0;
	actor->WhenTicked = [&]
	{
		if (frame == 1)
		{
			Manager.SetTimerForNextTick([&] { ranIn = frame; });
		}
	};
	for (frame = 1; frame <= 3; ++frame)
	{
		World.Step();
	}
	EXPECT_EQ(ranIn, 2) << "armed before this frame's timers ran, and still the next frame's";
}

TEST_F(Timers, DoNotRunEarlyIfTheyAreSetWhileActorsTick)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>();
	double setAt = 0;
	double ranAt = 0;
	actor->WhenTicked = [&]
	{
		if (setAt == 0)
		{
			setAt = World->GetTimeSeconds();
			Manager.SetTimer(
				Handle, [&] { ranAt = World->GetTimeSeconds(); }, 0.5f);
			EXPECT_FLOAT_EQ(Manager.GetTimerRemaining(Handle), 0.5f);
		}
	};
	World.Step(0.3f, 4);
	EXPECT_FLOAT_EQ(float(ranAt - setAt), 0.6f);
}

TEST_F(Timers, IgnoreDestroyedObjectsAndStaleHandles)
{
	ALifeActor* const actor = World.Spawn<ALifeActor>();
	Manager.SetTimer(Handle, FTimerDelegate::CreateWeakLambda(actor, [this] { ++Calls; }), 0.1f, true);
	FTimerHandle stale = Handle;
	actor->Destroy();
	World.Step(1.f);
	EXPECT_EQ(Calls, 0);
	EXPECT_FALSE(Manager.TimerExists(Handle));

	// Another timer now uses the slot of the first one.
	Manager.SetTimer(Handle, Count, 0.1f);
	Manager.ClearTimer(stale);
	FTestWorld other;
	FTimerHandle foreign = Handle;
	other->GetTimerManager().ClearTimer(foreign);
	World.Step(1.f);
	EXPECT_EQ(Calls, 1);
}

TEST_F(Timers, StandStillWhilePaused)
{
	Manager.SetTimer(Handle, Count, 1.f);
	World.Step(0.25f);
	Manager.PauseTimer(Handle);
	World.Step(5.f);
	EXPECT_FLOAT_EQ(Manager.GetTimerElapsed(Handle), 0.25f);
	EXPECT_EQ(Calls, 0);
	Manager.UnPauseTimer(Handle);
	World.Step(0.25f, 2);
	EXPECT_EQ(Calls, 0);
	World.Step(0.25f);
	EXPECT_EQ(Calls, 1);
}
