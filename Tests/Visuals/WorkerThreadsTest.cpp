// Functions that the headers allow on any thread, called while frames run. The thread checker runs these tests, too

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/InstancedStaticMesh.h"
#include "GameFramework/GameModeBase.h"
#include "Particles/ParticleSystemComponent.h"
#include "SceneInterface.h"
#include "TestMeshes.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"
#include "VisualRecords.h"
#include "VisualTypes.h"

#include <gtest/gtest.h>

#include <thread>

namespace
{
	struct WorkerThreads : testing::Test
	{
		FTestWorld World = FTestWorld({.GameMode = AGameModeBase::StaticClass()});
		FTestPlayer Player = FTestPlayer(World);

		template <typename T>
		T* Make(const FVector& location)
		{
			T* const component = NewObject<T>(World.Spawn<AActor>());
			component->SetStaticMesh(MakeTestMesh(FBox(FVector(-10), FVector(10))));
			component->SetWorldLocation(location);
			component->RegisterComponent();
			return component;
		}

		/** Three threads repeat `work`, while the game thread calls `beforeFrame` before each of its frames. */
		void WorkWhileFramesGoBy(TFunctionRef<void(int32 thread)> work, TFunctionRef<void(int32 frame)> beforeFrame)
		{
			TAtomic<bool> isOver = false;
			TAtomic<int32> numRunning = 0;
			const auto run = [&](int32 thread)
			{
				work(thread);
				++numRunning;
				while (!isOver)
				{
					work(thread);
				}
			};
			std::thread threads[] = {std::thread(run, 0), std::thread(run, 1), std::thread(run, 2)};
			while (numRunning < 3)
			{
				std::this_thread::yield();
			}
			for (int32 frame = 0; frame < 100; ++frame)
			{
				beforeFrame(frame);
				World.Step(0.05f);
			}
			isOver = true;
			for (std::thread& thread : threads)
			{
				thread.join();
			}
		}
	};
}

TEST_F(WorkerThreads, CanCheckWhetherComponentsWereRendered)
{
	TArray<USeenComponent*> shown;
	TArray<USeenComponent*> changing;
	for (int32 index = 0; index < 100; ++index)
	{
		shown.Add(Make<USeenComponent>(FVector(100 * index, 0, 0)));
		changing.Add(Make<USeenComponent>(FVector(100 * index, 500, 0)));
	}
	Player.LookFrom(FVector::ZeroVector, FRotator::ZeroRotator);
	World.Step(0.05f);

	TAtomic<int32> missed = 0;
	WorkWhileFramesGoBy(
		[&](int32)
		{
			for (int32 index = 0; index < shown.Num(); ++index)
			{
				missed += !shown[index]->WasRecentlyRendered(2.f) || !shown[index]->IsVisible();
				changing[index]->WasRecentlyRendered(2.f);
				changing[index]->IsVisible();
			}
		},
		[&](int32 frame)
		{
			Player.LookFrom(FVector(1100 * frame, 0, 0), FRotator::ZeroRotator);
			changing[frame]->SetVisibility(false);
			changing[frame]->GetOwner()->SetActorHiddenInGame(frame % 2 == 0);
		});
	EXPECT_EQ(missed, 0);
}

TEST_F(WorkerThreads, CanWriteInstancesIntoTheSceneProxy)
{
	constexpr int32 Count = 32;
	UWrittenInstances* const items = Make<UWrittenInstances>(FVector::ZeroVector);
	items->SetVisibility(false);
	TArray<int32> ids;
	TArray<FTransform> places;
	for (int32 index = 0; index < Count; ++index)
	{
		ids.Add(index);
		places.AddDefaulted();
	}
	items->UpdateInstances(ids, places, places, 0, {});

	TAtomic<int32> tooSmall = 0;
	WorkWhileFramesGoBy(
		[&](int32 thread)
		{
			const FGCScopeGuard reader;
			auto* const picture = static_cast<FInstancedStaticMeshSceneProxy*>(items->GetSceneProxy());
			if (picture && picture->InstanceTransforms.Num() != Count)
			{
				++tooSmall;
			}
			else if (picture)
			{
				for (int32 index = thread; index < Count; index += 3)
				{
					picture->InstanceTransforms[index].Origin.X += 1.f;
				}
				picture->GetScene().UpdatePrimitiveInstances(picture);
			}
			items->IsVisible();
		},
		[&](int32 frame)
		{
			items->SetVisibility(frame % 4 == 0);
			items->SetCastShadow(frame % 3 == 0);
		});
	EXPECT_EQ(tooSmall, 0) << "there is room from the first moment on";
	EXPECT_GT(World->Scene->GetNumInstanceUpdates(), 0);

	items->AddInstance(FTransform::Identity);
	World.Step();
	EXPECT_EQ(static_cast<FInstancedStaticMeshSceneProxy*>(items->GetSceneProxy())->InstanceTransforms.Num(), Count + 1);
}

TEST_F(WorkerThreads, CanMarkRenderStateDirtyAndAddRecords)
{
	USeenComponent* const shared = Make<USeenComponent>(FVector::ZeroVector);
	USeenComponent* const own[] = {Make<USeenComponent>(FVector::ZeroVector), Make<USeenComponent>(FVector::ZeroVector),
		Make<USeenComponent>(FVector::ZeroVector)};
	UParticleSystemComponent* const sparks[] = {NewObject<UParticleSystemComponent>(own[0]->GetOwner()),
		NewObject<UParticleSystemComponent>(own[1]->GetOwner()), NewObject<UParticleSystemComponent>(own[2]->GetOwner())};
	VisualRecords::Clear();
	WorkWhileFramesGoBy(
		[&](int32 thread)
		{
			shared->MarkRenderStateDirty();
			own[thread]->SetCustomPrimitiveDataFloat(thread, 1.f);
			sparks[thread]->SetRequiredSignificance(EParticleSignificanceLevel::High);
			VisualRecords::Add({.Asset = own[thread]});
		},
		[](int32) {});
	EXPECT_FALSE(VisualRecords::Get().IsEmpty());
	const FPrimitiveSceneProxy* const before = shared->GetSceneProxy();
	shared->MarkRenderStateDirty();
	World.Step();
	EXPECT_NE(shared->GetSceneProxy(), before) << "marks still count";
}

TEST_F(WorkerThreads, FindAndBuildInstances)
{
	auto* const trees = Make<UHierarchicalInstancedStaticMeshComponent>(FVector::ZeroVector);
	for (int32 index = 0; index < 100; ++index)
	{
		trees->AddInstance(FTransform(FVector(100 * index, 0, 0)));
	}
	TAtomic<int32> wrong = 0;
	WorkWhileFramesGoBy(
		[&](int32 thread)
		{
			wrong += trees->GetInstancesOverlappingSphere(FVector(1000 * thread, 0, 0), 50.f) != TArray<int32>{10 * thread};
			TArray<FMatrix> places = {FMatrix::Identity, FMatrix::Identity};
			TArray<float> floats;
			TArray<FClusterNode> tree;
			TArray<int32> sorted, order;
			int32 layer = 0;
			UHierarchicalInstancedStaticMeshComponent::BuildTreeAnyThread(
				places, floats, 0, FBox(FVector(-10), FVector(10)), tree, sorted, order, layer, 16, false);
			wrong += sorted.Num() != 2;
		},
		[](int32) {});
	EXPECT_EQ(wrong, 0);
}
