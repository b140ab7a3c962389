#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/NetConnection.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "JoinedPlayers.h"
#include "Modules/ModuleManager.h"
#include "PlayersGame.h"
#include "Resources/QPResourceNode.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	template <typename T>
	T* Place(UWorld* world, const TCHAR* name, const FVector& location)
	{
		return world->SpawnActor<T>(LoadSample<T>(TEXT("World"), name), location, FRotator::ZeroRotator);
	}

	/** Ann looks along the ground. */
	class Aiming : public testing::Test
	{
	protected:
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); } // also loads the texts

		Aiming()
		{
			World.Step(1.f / 64, 8);
			Player.LookFrom({0, 0, 60}, FRotator::ZeroRotator);
			Ann->mOnBestUseableActorUpdated.AddDynamic(Display, &UUseListener::Hear);
		}

		AActor* Look()
		{
			World.Step();
			return Ann->GetBestUsableActor();
		}

		FTestWorld World{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		FTestPlayer Player{World};
		AQPCharacterPlayer* const Ann = CastChecked<AQPCharacterPlayer>(Player->GetPawn());
		const TRooted<UUseListener> Display;
	};
}

TEST_F(Aiming, PrefersOtherUsableActorsToResourceNodes)
{
	EXPECT_FALSE(Look());
	AQPResourceNode* const node = Place<AQPResourceNode>(World, TEXT("Node_Iron"), {250, 0, 50});
	EXPECT_EQ(Look(), node);
	AQPItemPickup* const far = Place<AQPItemPickup>(World, TEXT("Pickup_Stones"), {440, 0, 40});
	EXPECT_EQ(Look(), far);
	AActor* const wellSpot = Place<AActor>(World, TEXT("Node_WellSpot"), {250, 0, 50});
	EXPECT_EQ(Look(), far);
	wellSpot->Destroy();
	AQPItemPickup* const near = Place<AQPItemPickup>(World, TEXT("Pickup_Stones"), {350, 0, 40});
	EXPECT_EQ(Look(), near);
	near->ClearPickup();
	EXPECT_EQ(Look(), node) << "what is empty hides what is behind it";
	node->Destroy();
	near->Destroy();

	far->SetActorLocation({2000, 0, 40});
	EXPECT_FALSE(Look());
	EXPECT_FALSE(Display->SeesSomething);
	Ann->GetCharacterMovement()->SetMovementMode(MOVE_Flying);
	EXPECT_EQ(Look(), far);
	EXPECT_TRUE(Display->SeesSomething);

	// The listener is notified again only when the text has changed.
	Look();
	const int32 updates = Display->Updates;
	Look();
	EXPECT_EQ(Display->Updates, updates);
	far->SetNumItems(3);
	Look();
	Look();
	EXPECT_EQ(Display->Updates, updates + 1);

	bool isAllowed = false;
	Ann->mCanPickBestUsableActorDelegate.AddDefaulted_GetRef().BindLambda([&isAllowed] { return isAllowed; });
	EXPECT_FALSE(Look());
	isAllowed = true;
	EXPECT_EQ(Look(), far);
	EXPECT_EQ(Ann->GetActiveCrosshairState(), ECrosshairState::ECS_PickUp);
	far->Destroy();
	Look();
	EXPECT_FALSE(Display->SeesSomething);
	World->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Vehicles/Build_Truck")), {500, 0, 0}, FRotator::ZeroRotator);
	EXPECT_TRUE(Look());
	EXPECT_EQ(Ann->GetActiveCrosshairState(), ECrosshairState::ECS_Vehicle);
}

TEST_F(Aiming, OutlinesTheBuildingThatWouldBeUsed)
{
	Player->ClientSetHUD(AQPHUD::StaticClass());
	for (const TCHAR* const type : {TEXT("Equipment/BP_ClayFigure"), TEXT("World/Capsule")})
	{
		AActor* const thing = World->SpawnActor<AActor>(LoadSample<AActor>(type), {350, 0, 50}, FRotator::ZeroRotator);
		EXPECT_EQ(Look(), thing) << FString(type);
		const UMeshComponent* const mesh = thing->FindComponentByClass<UMeshComponent>();
		EXPECT_TRUE(mesh && mesh->bRenderCustomDepth) << FString(type);
		thing->Destroy();
	}
	AActor* const container =
		World->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), {450, 0, 0}, FRotator::ZeroRotator);
	const auto isOutlined = [mesh = container->FindComponentByClass<UStaticMeshComponent>()] { return mesh->bRenderCustomDepth; };
	ASSERT_EQ(Look(), container);
	EXPECT_TRUE(isOutlined());
	Player->GetHUD<AQPHUD>()->SetSelvoMode(true);
	EXPECT_FALSE(Look());
	EXPECT_FALSE(isOutlined());

	// Walls and belts are drawn as instances, which cannot have an outline. Temporary meshes in the same place show it.
	const auto outline = [&](const TCHAR* type)
	{
		AActor* const building = World->SpawnActor<AActor>(LoadSample<AActor>(type), {450, 900, 0}, FRotator(0, 90, 0));
		Ann->GetOutline()->ShowOutline(building, EOutlineColor::OC_DISMANTLE);
		return *std::as_const(*Ann->GetOutline()).GetOutlineStateForActor(building);
	};
	const FActorOutlineState wall = outline(TEXT("Building/Build_GlassWall"));
	ASSERT_EQ(wall.OutlineProxies.Num(), 1);
	const UStaticMeshComponent* const copy = wall.OutlineProxies.CreateConstIterator()->Value;
	EXPECT_TRUE(copy->GetStaticMesh() && copy->IsVisible() && copy->bRenderCustomDepth);
	EXPECT_TRUE(copy->GetComponentTransform().Equals(wall.Actor->GetActorTransform()));
	const FActorOutlineState belt = outline(TEXT("Conveyors/Build_SlowBelt"));
	ASSERT_EQ(belt.InstancedOutlineProxies.Num(), 1);
	const UInstancedStaticMeshComponent* const pieces = belt.InstancedOutlineProxies.CreateConstIterator()->Value;
	EXPECT_TRUE(pieces->GetInstanceCount() > 0 && pieces->IsVisible() && pieces->bRenderCustomDepth);
}

TEST_F(Aiming, HoldingTheKeyCollectsAPickup)
{
	AQPItemPickup* const ore = Place<AQPItemPickup>(World, TEXT("Pickup_GlowOre"), {350, 0, 40});
	ASSERT_EQ(Look(), ore);
	Ann->GetInventory()->Empty();
	const auto count = [this] { return Ann->GetInventory()->GetNumItems(nullptr); };
	Ann->OnUse();
	World.Step(0.25f, 4);
	EXPECT_NEAR(Ann->GetPickupProgress(), 0.5f, 0.1f);
	Ann->OnUseStop();
	World.Step(0.25f, 8);
	EXPECT_EQ(count(), 0);

	// Looking away also stops the pickup.
	Ann->OnUse();
	Player.LookFrom({0, 0, 60}, FRotator(0, 90, 0));
	World.Step(0.25f, 12);
	EXPECT_EQ(count(), 0);
	Player.LookFrom({0, 0, 60}, FRotator::ZeroRotator);
	Look();
	Ann->OnUse();
	World.Step(0.25f, 9);
	EXPECT_EQ(count(), 1);
	EXPECT_EQ(Ann->GetPickupProgress(), 0);
}

/** The server determines by itself what a client's player looks at. */
class AimingOnTheServer : public FJoinedPlayersTest
{
};

TEST_F(AimingOnTheServer, FindsTheSameTargetAsTheClient)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const onServer = CastChecked<AQPCharacterPlayer>(Bench.GetConnection(ann)->PlayerController->GetPawn());
	const FVector place = onServer->GetActorLocation();
	AQPItemPickup* const stones = AQPItemPickup_Spawnable::CreateItemDrop(Bench.Server,
		FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))), place + FVector(350, 0, 0),
		FRotator::ZeroRotator);
	for (const ECameraMode mode : {ECameraMode::ECM_FirstPerson, ECameraMode::ECM_ThirdPerson})
	{
		GetBody(ann)->SetCameraMode(mode);
		for (int32 frame = 0; frame < 64; ++frame)
		{
			FVector from;
			FRotator rotation;
			GetController(ann)->GetPlayerViewPoint(from, rotation);
			GetController(ann)->SetControlRotation((stones->GetComponentsBoundingBox().GetCenter() - from).Rotation());
			Bench.Step();
		}
		EXPECT_TRUE(GetBody(ann)->GetBestUsableActor());
		EXPECT_EQ(GetBody(ann)->GetBestUsableActor(), Bench.FindCopy(ann, stones)) << int32(mode);
		EXPECT_EQ(onServer->GetBestUsableActor(), stones) << int32(mode);
	}

	// Without a body, the player looks at nothing.
	const UStaticMeshComponent* const mesh = Bench.FindCopy(ann, stones)->FindComponentByClass<UStaticMeshComponent>();
	AController* const player = onServer->GetController();
	AQPCharacterPlayer* const body = GetBody(ann);
	EXPECT_TRUE(mesh->bRenderCustomDepth);
	player->UnPossess();
	EXPECT_TRUE(Bench.StepUntil([&] { return !body->GetController(); }));
	EXPECT_FALSE(mesh->bRenderCustomDepth);
	player->Possess(onServer);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(ann) == body; }));

	// The server ignores a camera location that does not belong to the body. It may be outdated or invented.
	stones->Destroy();
	const AActor* const far = Place<AQPItemPickup>(Bench.Server, TEXT("Pickup_Stones"), place + FVector(900, 0, 0));
	GetController(ann)->PlayerCameraManager->bUseClientSideCameraUpdates = false;
	GetController(ann)->ServerUpdateCamera(far->GetComponentsBoundingBox().GetCenter() - FVector(200, 0, 0), 0);
	Bench.Settle(8);
	EXPECT_FALSE(onServer->GetBestUsableActor());
}
