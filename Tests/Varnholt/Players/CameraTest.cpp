#include "Camera/CameraComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "Character/QPCameraModifierLimitFOV.h"
#include "Character/QPCameraModifierLimitLook.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PostProcessComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Engine/DamageEvents.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/SpringArmComponent.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "NetBench.h"
#include "PlayersGame.h"
#include "Settings/QPFactorySettings.h"
#include "Settings/QPGameUserSettings.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(PlayerCamera, SwitchesBetweenFirstAndThirdPerson)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	FTestPlayer player{world};
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	const USpringArmComponent* const arm = ann->GetSpringArmComponent();
	world.Step(0.1f, 2);
	EXPECT_TRUE(ann->IsFirstPerson());
	EXPECT_TRUE(ann->GetMesh1P()->IsVisible());
	EXPECT_FALSE(ann->GetMesh3P()->IsVisible());
	const UPrimitiveComponent* const helmet = FindObject<UPrimitiveComponent>(ann, TEXT("mHelmetMesh"));
	EXPECT_TRUE(helmet->bOwnerNoSee);

	EXPECT_NE(ann->GetDesiredWalkHeadBobShake(), nullptr);

	ann->ToggleCameraMode(false);
	EXPECT_TRUE(ann->IsFirstPerson()) << "the sample game gives no choice";
	ann->ToggleCameraMode(true);
	EXPECT_EQ(ann->GetCameraMode(), ECameraMode::ECM_ThirdPerson);
	EXPECT_TRUE(ann->GetMesh3P()->IsVisible());
	EXPECT_FALSE(helmet->bOwnerNoSee);
	EXPECT_FLOAT_EQ(arm->TargetArmLength, 20);
	world.Step(0.1f, 3);
	EXPECT_NEAR(arm->TargetArmLength, 170, 1);
	world.Step(0.1f, 20);
	EXPECT_FLOAT_EQ(arm->TargetArmLength, 300);
	// Behind the player, and at the right shoulder
	const FVector camera = ann->GetActorTransform().InverseTransformPosition(ann->GetCameraComponentWorldLocation());
	EXPECT_TRUE(camera.Equals(FVector(29 - 300, 40, 64), 2)) << camera.ToString();

	// A second toggle during the transition cancels the first one.
	ann->ToggleCameraMode(true);
	world.Step(0.1f, 2);
	EXPECT_EQ(ann->GetCameraMode(), ECameraMode::ECM_ThirdPerson);
	EXPECT_EQ(ann->GetTargetCameraMode(), ECameraMode::ECM_FirstPerson);
	ann->ToggleCameraMode(true);
	world.Step(0.1f, 20);
	EXPECT_EQ(ann->GetTargetCameraMode(), ECameraMode::ECM_ThirdPerson);
	EXPECT_FLOAT_EQ(arm->TargetArmLength, 300);
	ann->ToggleCameraMode(true);
	world.Step(0.1f, 8);
	EXPECT_TRUE(ann->IsFirstPerson());
	EXPECT_EQ(arm->TargetArmLength, 0);

	const auto getHeight = [&]
	{
		world.Step(0.1f, 20);
		return ann->GetCameraComponentWorldLocation().Z;
	};
	const double standing = getHeight();
	ann->Crouch();
	EXPECT_NEAR(getHeight(), standing - 64, 1) << "she looks out from lower down";
	ann->UnCrouch();
	EXPECT_NEAR(getHeight(), standing, 1);
}

TEST(PlayerCamera, OthersSeeTheBodyOfAFirstPersonPlayer)
{
	FNetBench bench{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FNetMachine& ann = bench.AddClient();
	const FNetMachine& ben = bench.AddClient();
	AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(bench.GetConnection(ann)->PlayerController->GetPawn());
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, body) && bench.FindCopy(ben, body); }));
	const AQPCharacterPlayer* const own = bench.FindCopy(ann, body);
	const AQPCharacterPlayer* const seen = bench.FindCopy(ben, body);
	EXPECT_TRUE(bench.StepUntil([&] { return own->IsFirstPerson(); }));
	EXPECT_FALSE(own->GetMesh3P()->IsVisible());
	EXPECT_TRUE(seen->GetMesh3P()->IsVisible());
	EXPECT_TRUE(seen->GetMesh3P()->GetAnimInstance()) << "and how it moves";

	// The former player sees an abandoned body as all other players do.
	AController* const controller = body->GetController();
	controller->UnPossess();
	EXPECT_TRUE(bench.StepUntil([&] { return own->GetMesh3P()->IsVisible(); }));
	controller->Possess(body);
	EXPECT_TRUE(bench.StepUntil([&] { return own->IsFirstPerson() && !own->GetMesh3P()->IsVisible(); }));

	const auto getPain = [](const AQPCharacterPlayer* who)
	{ return who->FindComponentByClass<UPostProcessComponent>()->BlendWeight; };
	body->TakeDamage(10, FDamageEvent(), nullptr, nullptr);
	EXPECT_TRUE(bench.StepUntil([&] { return getPain(own) > 0.5f; }, 2));
	EXPECT_EQ(getPain(seen), 0);

	body->GetHealthComponent()->Kill();
	EXPECT_TRUE(bench.StepUntil([&] { return own->IsRagdolled(); }));
	EXPECT_TRUE(own->GetMesh3P()->IsVisible()) << "the dead see where they lie";
}

TEST(PlayerCamera, KeepsTheHeadUpInASlide)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	FTestPlayer player{world};
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	const auto go = [&](float seconds, bool forward)
	{
		for (float time = 0; time < seconds; time += 1.f / 64)
		{
			ann->AddMovementInput(ann->GetActorForwardVector(), forward);
			world.Step();
		}
	};
	/** Returns how far the pitch changes with this input. */
	const auto look = [&](double from, double by)
	{
		FRotator rotation(from, 0, 0);
		FRotator input(by, 0, 0);
		player->PlayerCameraManager->ProcessViewRotation(0.1f, rotation, input);
		return rotation.Pitch - from;
	};
	go(1, false);
	ann->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	go(1, true);
	EXPECT_EQ(look(-48, -4), -4);
	ann->Crouch();
	go(0.5f, true);
	ASSERT_TRUE(ann->IsSliding());
	EXPECT_NEAR(look(-20, -4), -4, 0.01);
	EXPECT_NEAR(look(-48, -4), 0, 0.01) << "no further";
	EXPECT_NEAR(look(-70, 0), 5, 0.01) << "and back from further down";
	ann->UnCrouch();
	go(5, false);
	EXPECT_EQ(look(-48, -4), -4);
}

TEST(PlayerCamera, ModifiersLimitFovAndRotation)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	FTestPlayer player{world};
	world.Step(0.1f, 2);
	APlayerCameraManager& camera = *player->PlayerCameraManager;
	const auto getFOV = [&] { return camera.GetCameraCacheView().FOV; };
	const float usual = getFOV();
	/** Scale that the player has chosen for the first-person view. */
	const auto getScale = [&]
	{
		float scale = 0;
		world->GetParameterCollectionInstance(UQPFactorySettings::Get()->mPaniniProjectionCollection)
			->GetScalarParameterValue(TEXT("Scale"), scale);
		return scale;
	};
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const FString scaleOption = TEXT("QP.FirstPersonFOVModifier");
	const FVariant before = settings->GetOptionValue(scaleOption, FVariant());
	settings->ForceSetOptionValue(scaleOption, FVariant(3.f), nullptr);
	UClass* const slow = FContentClassBuilder(TEXT("/Game/Test/Camera_Slow"), UQPCameraModifierLimitFOV::StaticClass())
							 .Value(TEXT("mFadeOutDuration"), TEXT("2"))
							 .Load();
	auto* const view = CastChecked<UQPCameraModifierLimitFOV>(camera.AddNewCameraModifier(slow));
	view->SetTargetFOV(40);
	world.Step(0.25f, 2);
	EXPECT_FLOAT_EQ(getFOV(), 40);
	EXPECT_EQ(getScale(), 1) << "does not count";
	view->ResetTargetFOV();
	world.Step(0.25f, 4);
	EXPECT_FLOAT_EQ(getFOV(), (40 + usual) / 2);
	EXPECT_EQ(getScale(), 2);
	world.Step(0.25f, 4);
	EXPECT_FLOAT_EQ(getFOV(), usual);
	EXPECT_EQ(getScale(), 3);
	EXPECT_FALSE(view->IsCameraModifierActive());
	{
		const FTestWorld next{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		float scale = 0;
		next->GetParameterCollectionInstance(UQPFactorySettings::Get()->mPaniniProjectionCollection)
			->GetScalarParameterValue(TEXT("Scale"), scale);
		EXPECT_EQ(scale, 3) << "the next world begins with what the player has chosen";
	}
	settings->ForceSetOptionValue(scaleOption, before, nullptr);

	const auto turn = [&](const FRotator& from, FRotator by)
	{
		FRotator rotation = from;
		camera.ProcessViewRotation(0.1f, rotation, by);
		return rotation - from;
	};
	const FRotator input(3, 4, 0);
	EXPECT_EQ(turn(FRotator::ZeroRotator, input), input);
	UClass* const limit = FContentClassBuilder(TEXT("/Game/Test/Camera_Seat"), UQPCameraModifierLimitLook::StaticClass())
							  .Value(TEXT("mMaxPitch"), TEXT("10"))
							  .Value(TEXT("mMaxYaw"), TEXT("30"))
							  .Load();
	CastChecked<UQPCameraModifierLimitLook>(camera.AddNewCameraModifier(limit))->SetDefaultLookRotator(FRotator(0, 90, 0));
	EXPECT_EQ(turn(FRotator(5, 95, 0), input), input);
	EXPECT_EQ(turn(FRotator(8, 95, 0), input), FRotator(0, 4, 0));
	EXPECT_EQ(turn(FRotator(0, 130, 0), input), FRotator(3, 0, 0));
}
