#include "Camera/CameraComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "CameraAnimationCameraModifier.h"
#include "CameraAnimationSequence.h"
#include "Engine/Engine.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "GameFramework/DefaultPawn.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/SpringArmComponent.h"
#include "NetBench.h"
#include "SceneView.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "VisualTypes.h"

#include <gtest/gtest.h>

namespace
{
	struct Camera : testing::Test
	{
		FTestWorld World = FTestWorld({.GameMode = AGameModeBase::StaticClass()});
		FTestPlayer Player = FTestPlayer(World);

		/** Creates a pawn that the player controls, with a camera at the end of a spring arm. */
		UCameraComponent* MakePawn(const FVector& location)
		{
			APawn* const pawn = World.Spawn<ADefaultPawn>(location);
			USpringArmComponent* const arm = NewObject<USpringArmComponent>(pawn);
			arm->TargetArmLength = 400.f;
			arm->SocketOffset = FVector(0, 40, 0);
			arm->bUsePawnControlRotation = true;
			arm->SetupAttachment(pawn->GetRootComponent());
			arm->RegisterComponent();
			UCameraComponent* const camera = NewObject<UCameraComponent>(pawn);
			camera->SetupAttachment(arm, USpringArmComponent::SocketName);
			camera->RegisterComponent();
			Player->Possess(pawn);
			return camera;
		}
	};
}

TEST_F(Camera, StaysAtTheEndOfItsSpringArm)
{
	UCameraComponent* const camera = MakePawn(FVector(1000, 0, 0));
	USpringArmComponent* const arm = CastChecked<USpringArmComponent>(camera->GetAttachParent());
	Player->SetControlRotation(FRotator(0, 90, 0));
	World.Step();
	const APlayerCameraManager* const manager = Player->PlayerCameraManager;
	EXPECT_TRUE(manager->GetCameraLocation().Equals(FVector(960, -400, 0)));
	EXPECT_EQ(CastChecked<ULocalPlayer>(Player->Player)->LastViewLocation, manager->GetCameraLocation());
	EXPECT_TRUE(arm->GetSocketLocation(USpringArmComponent::SocketName).Equals(camera->GetComponentLocation()));

	arm->TargetArmLength = 0.f;
	arm->ExtraArmLength = 100.f;
	arm->SocketOffset = FVector::ZeroVector;
	EXPECT_TRUE(arm->GetSocketLocation(NAME_None).Equals(FVector(1000, -100, 0)));
	camera->AddAdditiveOffset(FTransform(FVector(0, 0, 10)), 5.f);
	FMinimalViewInfo view;
	camera->GetOwner()->CalcCamera(0.f, view);
	EXPECT_TRUE(view.Location.Equals(FVector(1000, -100, 10)));
	EXPECT_EQ(view.FOV, 95.f);

	// Without an active camera, the view is that of the pawn's eyes.
	camera->Deactivate();
	camera->GetOwner()->CalcCamera(0.f, view);
	EXPECT_EQ(view.Location, CastChecked<APawn>(camera->GetOwner())->GetPawnViewLocation());
}

TEST_F(Camera, ModifiersChangeFovAndRotation)
{
	APlayerCameraManager* const manager = Player->PlayerCameraManager;
	UTurningModifier* const first = CastChecked<UTurningModifier>(manager->AddNewCameraModifier(UTurningModifier::StaticClass()));
	UTurningModifier* const second =
		CastChecked<UTurningModifier>(manager->AddNewCameraModifier(UTurningModifier::StaticClass()));
	EXPECT_EQ(manager->FindCameraModifierByClass(UTurningModifier::StaticClass()), first);
	const auto turn = [&]
	{
		FRotator view(80, 0, 0);
		FRotator delta(20, 10, 0);
		manager->ProcessViewRotation(0.1f, view, delta);
		EXPECT_TRUE(delta.IsZero());
		return view;
	};
	EXPECT_TRUE(turn().Equals(FRotator(89.9, 10, 0), 0.001));
	first->bEndsRound = true;
	EXPECT_TRUE(turn().Equals(FRotator(89.9, -10, 0), 0.001));

	manager->DefaultFOV = 100.f;
	manager->UpdateCamera(0.1f);
	EXPECT_EQ(manager->GetFOVAngle(), 25.f);
	manager->SetFOV(60.f);
	EXPECT_EQ(manager->GetFOVAngle(), 60.f);
	manager->UnlockFOV();
	EXPECT_TRUE(manager->RemoveCameraModifier(second));
	EXPECT_FALSE(manager->RemoveCameraModifier(second));
	manager->UpdateCamera(0.1f);
	EXPECT_EQ(manager->GetFOVAngle(), 50.f);
}

TEST_F(Camera, AnimationsEndInTime)
{
	UCameraAnimationCameraModifier* const modifier =
		UCameraAnimationCameraModifier::GetCameraAnimationCameraModifierFromPlayerController(Player.Get());
	ASSERT_TRUE(modifier);
	UCameraAnimationSequence* const shake = NewObject<UCameraAnimationSequence>();
	FCameraAnimationParams params;
	params.PlayRate = 2.f;
	const FCameraAnimationHandle once = modifier->PlayCameraAnimation(shake, params);
	params.bLoop = true;
	params.EaseOutDuration = 0.25f;
	const FCameraAnimationHandle looped = modifier->PlayCameraAnimation(shake, params);
	EXPECT_FALSE(modifier->PlayCameraAnimation(nullptr, params).IsValid());
	World.Step(0.25f, 3);
	EXPECT_FALSE(modifier->IsCameraAnimationActive(once));
	EXPECT_TRUE(modifier->IsCameraAnimationActive(looped));
	modifier->StopCameraAnimation(looped);
	EXPECT_TRUE(modifier->IsCameraAnimationActive(looped));
	World.Step(0.25f, 2);
	EXPECT_FALSE(modifier->IsCameraAnimationActive(looped));
}

TEST_F(Camera, FrustumTestsFindWhatIsInView)
{
	Player.LookFrom(FVector(0, 0, 100), FRotator(0, 90, 0));
	ULocalPlayer* const localPlayer = CastChecked<ULocalPlayer>(Player->Player);
	FSceneView view;
	EXPECT_FALSE(localPlayer->CalcSceneView(view));
	localPlayer->ViewportClient = NewObject<UGameViewportClient>(GEngine);
	localPlayer->ViewportClient->Viewport.Size = FIntPoint(1600, 800);
	ASSERT_TRUE(localPlayer->CalcSceneView(view));
	const struct
	{
		FVector Location;
		double Radius;
		bool Visible;
	} cases[] = {
		{FVector(0, 1000, 100), 1, true},
		{FVector(0, -1000, 100), 1, false},
		{FVector(990, 1000, 100), 1, true},
		{FVector(1100, 1000, 100), 1, false},
		{FVector(1100, 1000, 100), 100, true},
		{FVector(0, 1000, 700), 1, false},
	};
	for (const auto& each : cases)
	{
		EXPECT_EQ(view.ViewFrustum.IntersectSphere(each.Location, each.Radius), each.Visible) << each.Location;
	}
}

TEST(RemoteCamera, ServersKnowWhatTheirPlayersSee)
{
	FNetBench bench;
	FNetMachine& client = bench.AddClient();
	const auto getServersManager = [&] { return (*bench.Server->GetPlayerControllerIterator())->PlayerCameraManager.Get(); };
	ASSERT_TRUE(bench.StepUntil([&] { return client.GetController()->GetPawn() != nullptr; }));

	APlayerController* const controller = client.GetController();
	AActor* const eyes = client->SpawnActor<AActor>();
	eyes->SetActorLocationAndRotation(FVector(100, -200, 300), FRotator(-30, 135, 0));
	controller->SetViewTarget(eyes);
	EXPECT_TRUE(
		bench.StepUntil([&] { return getServersManager()->GetCameraLocation().Equals(FVector(100, -200, 300), 1); }, 2.f));
	EXPECT_TRUE(getServersManager()->GetCameraRotation().Equals(FRotator(-30, 135, 0), 0.01));

	// A server that ignores the client's camera uses the view of the pawn's eyes.
	getServersManager()->bUseClientSideCameraUpdates = false;
	bench.Step();
	const APawn* const pawn = getServersManager()->GetOwningPlayerController()->GetPawn();
	EXPECT_EQ(getServersManager()->GetCameraLocation(), pawn->GetPawnViewLocation());
}
