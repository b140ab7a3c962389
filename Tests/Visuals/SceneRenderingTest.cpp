#include "GameFramework/GameModeBase.h"
#include "Misc/App.h"
#include "SceneInterface.h"
#include "TestMeshes.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"
#include "VisualTypes.h"

#include <gtest/gtest.h>

namespace
{
	struct SceneRendering : testing::Test
	{
		FTestWorld World = FTestWorld({.GameMode = AGameModeBase::StaticClass()});
		FTestPlayer Player = FTestPlayer(World);

		USeenComponent* Make(const FVector& location, float drawDistance = 0.f)
		{
			AActor* const actor = World.Spawn<AActor>();
			USeenComponent* const component = NewObject<USeenComponent>(actor);
			component->SetStaticMesh(MakeTestMesh(FBox(FVector(-10), FVector(10))));
			component->SetWorldLocation(location);
			component->SetCullDistance(drawDistance);
			component->RegisterComponent();
			return component;
		}
	};
}

TEST_F(SceneRendering, EXACT_LastRenderTimeFollowsViewAndVisibility)
{
	Player.LookFrom(FVector::ZeroVector, FRotator::ZeroRotator);
	USeenComponent* const far = Make(FVector(5000, 0, 0));
	USeenComponent* const near = Make(FVector(900, 0, 0), 1000.f);
	USeenComponent* const beyond = Make(FVector(1100, 0, 0), 1000.f);
	EXPECT_FALSE(far->WasRecentlyRendered());
	World.Step();
	EXPECT_TRUE(far->WasRecentlyRendered());
	EXPECT_TRUE(near->GetOwner()->WasRecentlyRendered());
	EXPECT_FALSE(beyond->WasRecentlyRendered(1000.f) && beyond->GetLastRenderTime() > -1000.f);

	// The player walks past the meshes and back. Each was last rendered when the view was near it.
	Player.LookFrom(FVector(2050, 0, 0), FRotator::ZeroRotator);
	World.Step(0.25f, 8);
	EXPECT_TRUE(beyond->WasRecentlyRendered());
	EXPECT_FALSE(near->WasRecentlyRendered(1.5f));
	EXPECT_TRUE(near->WasRecentlyRendered(2.5f));

	// Hidden by itself or by its actor, or removed from the world: the last time it was rendered stays the same.
	EXPECT_TRUE(far->WasRecentlyRendered());
	far->SetVisibility(false);
	World.Step(0.25f, 4);
	EXPECT_FALSE(far->WasRecentlyRendered(0.5f));
	EXPECT_TRUE(far->WasRecentlyRendered(1.5f));
	far->SetVisibility(true);
	far->GetOwner()->SetActorHiddenInGame(true);
	World.Step(0.25f, 4);
	EXPECT_TRUE(far->WasRecentlyRendered(2.5f));
	EXPECT_FALSE(far->WasRecentlyRendered(1.5f));
	far->GetOwner()->SetActorHiddenInGame(false);
	EXPECT_TRUE(far->WasRecentlyRendered());
	far->UnregisterComponent();
	EXPECT_TRUE(far->WasRecentlyRendered(0.5f));
}

TEST_F(SceneRendering, ReportsComponentsThatComeIntoView)
{
	USeenComponent* const component = Make(FVector(5000, 0, 0), 1000.f);
	Player.LookFrom(FVector::ZeroVector, FRotator::ZeroRotator);
	World.Step();
	EXPECT_EQ(component->NumReports, 0);
	Player.LookFrom(FVector(4500, 0, 0), FRotator::ZeroRotator);
	World.Step();
	EXPECT_EQ(component->NumReports, 1);
	component->bWantsReport = true;
	World.Step(1.f / 64, 5);
	EXPECT_EQ(component->NumReports, 2);
}

TEST_F(SceneRendering, NothingIsRenderedWithoutGraphics)
{
	TGuardValue<bool> off(FProcessFacts::Get().CanRender, false);
	USeenComponent* const component = Make(FVector::ZeroVector);
	World.Step(1.f / 64, 2);
	EXPECT_FALSE(component->WasRecentlyRendered());
	EXPECT_FALSE(component->GetSceneProxy());
	EXPECT_EQ(component->NumReports, 0);
}

TEST_F(SceneRendering, ProxiesStayValidWhileOtherThreadsReadThem)
{
	USeenComponent* const component = Make(FVector::ZeroVector);
	FPrimitiveSceneProxy* const first = component->GetSceneProxy();
	ASSERT_TRUE(first);
	{
		const FGCScopeGuard reader;
		component->SetCastShadow(false);
		component->SetCastShadow(true);
		EXPECT_EQ(component->GetSceneProxy(), first);
		World.Step();
		EXPECT_NE(component->GetSceneProxy(), first);
		EXPECT_EQ(USeenComponent::NumProxies, 2);
	}
	World.Step();
	EXPECT_EQ(USeenComponent::NumProxies, 1);
	component->DestroyComponent();
	World.Step();
	EXPECT_EQ(USeenComponent::NumProxies, 0);
}
