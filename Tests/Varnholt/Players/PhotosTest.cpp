#include "Blueprint/WidgetBlueprintLibrary.h"
#include "Camera/PlayerCameraManager.h"
#include "Components/TextBlock.h"
#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "Equipment/QPEquipment.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "InputMappingContext.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPPhotoModeManager.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Interface/QPSequencerWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "JoinedPlayers.h"
#include "PlayersGame.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "VisualRecords.h"

namespace
{
	class Photos : public FJoinedPlayersTest
	{
	protected:
		void Tap(const FKey& key)
		{
			Ann.GetScreen().Tap(key);
			Bench.Step(2);
		}
		bool HasKeys(const TCHAR* name) const
		{
			const auto* const keys =
				ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(Ann.GetController()->GetLocalPlayer());
			return keys->HasMappingContext(
				LoadObject<UInputMappingContext>(nullptr, *FString::Printf(TEXT("/Game/Input/%s.%s"), name, name)));
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		AQPPlayerController* const Player = GetController(Ann);
	};
}

TEST_F(Photos, AreTakenWithKeysAlone)
{
	const auto takePhoto = [this]
	{
		VisualRecords::Clear();
		Tap(EKeys::LeftMouseButton);
		const TArray<FVisualRecord> photos = VisualRecords::Get(EVisualRecord::Screenshot);
		return photos.Num() == 1 ? photos[0].Text : FString::Printf(TEXT("%d photos"), photos.Num());
	};
	EXPECT_EQ(takePhoto(), TEXT("0 photos"));
	Tap(EKeys::P);
	const UQPPhotoModeWidget* const window = Player->GetPhotoModeWidget();
	ASSERT_TRUE(window);
	const FString ordinary = takePhoto();
	EXPECT_TRUE(ordinary.StartsWith(TEXT("nosuffix filename=")) && ordinary.EndsWith(TEXT(".png\""))) << ordinary;
	Tap(EKeys::U);
	const FString large = takePhoto();
	EXPECT_TRUE(large.StartsWith(TEXT("2 filename="))) << large;
	Tap(EKeys::U);
	EXPECT_TRUE(takePhoto().StartsWith(TEXT("nosuffix filename="))) << "the second press returns to the normal size";

	const UUserWidget* const help = Cast<UUserWidget>(window->GetWidgetFromName(TEXT("Instructions")));
	const FString keys = Cast<UTextBlock>(help->GetWidgetFromName(TEXT("Keys")))->GetText().ToString();
	EXPECT_TRUE(keys.Contains(TEXT("U: Take photos in high resolution"))) << keys;
	EXPECT_TRUE(help->IsVisible());
	for (const bool isShown : {false, true})
	{
		Tap(EKeys::I);
		EXPECT_EQ(help->IsVisible(), isShown);
	}

	// Photo mode ends while the mouse has a cursor. Afterwards the mouse turns the view again.
	Tap(EKeys::R);
	EXPECT_TRUE(Player->ShouldShowMouseCursor() && Player->IsLookInputIgnored());
	Tap(EKeys::Escape);
	EXPECT_FALSE(Player->GetIsPhotoMode() || Player->GetPhotoModeWidget());
	EXPECT_FALSE(Player->ShouldShowMouseCursor() || Player->IsLookInputIgnored());
	EXPECT_EQ(takePhoto(), TEXT("0 photos"));
}

TEST_F(Photos, PhotoModeEndsWhenTheMapChanges)
{
	Tap(EKeys::P);
	ASSERT_TRUE(Player->GetIsPhotoMode());
	Ann.Browse(TEXT("/Game/Maps/FlatGround"));
	Bench.Step(8);
	EXPECT_TRUE(HasKeys(TEXT("Keys_Play")));
	EXPECT_FALSE(HasKeys(TEXT("Keys_PhotoMode")));
}

TEST_F(Photos, PhotoModeRestoresEquipmentAndWindows)
{
	const FContentFolder folder{TEXT("/Test/")};
	folder.Write(TEXT("Tools.json"), R"({
		"Equip_Saw": { "parent": "QPEquipment", "mEquipmentSlot": "ES_ARMS", "components": { "Root": { "class": "SceneComponent" } } },
		"Desc_Saw": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Saw", "mStackSize": "SS_ONE" }
	})");
	UQPInventoryComponentEquipment* const hands =
		FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->AddStack(FInventoryStack(1, LoadClass<UQPEquipmentDescriptor>(nullptr, TEXT("/Test/Desc_Saw.Desc_Saw_C"))));
	Bench.Step(4);
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	Tap(EKeys::P);
	ASSERT_TRUE(Bench.StepUntil([hands] { return !hands->GetEquipmentInSlot(); }));
	// Each key press comes before the client knows the result of the last one.
	Tap(EKeys::P);
	Tap(EKeys::P);
	Tap(EKeys::P);
	Bench.Settle(32);
	EXPECT_TRUE(hands->GetEquipmentInSlot());

	Tap(EKeys::Tab);
	Tap(EKeys::P);
	Tap(EKeys::R);
	EXPECT_FALSE(Player->ShouldShowMouseCursor() || Player->IsLookInputIgnored()) << "the mouse turns the view";
	Tap(EKeys::Escape);
	ASSERT_TRUE(Player->GetGameUI()->HasActiveInteractWidget() && !Player->GetIsPhotoMode());
	EXPECT_FALSE(HasKeys(TEXT("Keys_Actions"))) << "the window has them still";
	EXPECT_TRUE(Player->ShouldShowMouseCursor() && Player->IsLookInputIgnored());
	Tap(EKeys::Tab);

	// A popup hides the cursor when it closes. The end of photo mode must not show the cursor again.
	Tap(EKeys::P);
	Tap(EKeys::R);
	UQPBlueprintFunctionLibrary::AddPopup(Player, FText(), FText(), FPopupConfirmClicked(), EPopupId::PID_OK, nullptr, nullptr);
	Bench.Step(4);
	Tap(EKeys::Enter);
	Tap(EKeys::P);
	ASSERT_FALSE(Player->GetGameUI()->GetPopup() || Player->GetIsPhotoMode());
	EXPECT_FALSE(Player->ShouldShowMouseCursor() || Player->IsLookInputIgnored());
}

TEST_F(Photos, CameraFlightsCanBePlannedInTheSequencer)
{
	AQPPhotoModeManager* const camera = AQPPhotoModeManager::Get(Player);
	const auto find = [this](const TCHAR* part) -> UWidget*
	{
		TArray<UUserWidget*> windows;
		UWidgetBlueprintLibrary::GetAllWidgetsOfClass(Player, windows, UQPSequencerWidget::StaticClass(), false);
		return windows.IsEmpty() || !windows[0]->IsConstructed() ? nullptr : windows[0]->GetWidgetFromName(part);
	};
	const auto read = [&find]
	{
		const UTextBlock* const text = Cast<UTextBlock>(find(TEXT("Cursor")));
		return text ? text->GetText().ToString() : FString();
	};
	Tap(EKeys::P);
	Tap(EKeys::T);
	EXPECT_EQ(read(), TEXT("0.00 s: 0 keys"));
	Tap(EKeys::Left);
	Tap(EKeys::H);
	EXPECT_EQ(read(), TEXT("0.00 s: 3 keys"));
	Ann.GetScreen().Press(EKeys::Right);
	Bench.Step(32 * 8);
	Ann.GetScreen().Release(EKeys::Right);
	EXPECT_EQ(read(), TEXT("5.00 s: 0 keys")) << "the end";
	Tap(EKeys::SpaceBar);
	EXPECT_FALSE(camera->GetCurrentSequence().IsPlaying()) << "Ann only jumped";
	Tap(EKeys::K);
	Tap(EKeys::L);
	EXPECT_EQ(read(), TEXT("5.00 s: 2 keys"));
	Tap(EKeys::Delete);
	EXPECT_EQ(read(), TEXT("5.00 s: 0 keys"));
	Tap(EKeys::O);
	EXPECT_TRUE(Player->ShouldShowMouseCursor());
	Ann.GetScreen().Click(find(TEXT("PlaySequence"))->GetCachedWidget());
	EXPECT_TRUE(camera->GetCurrentSequence().IsPlaying());
	Tap(EKeys::T);
	EXPECT_EQ(read(), FString());
	Tap(EKeys::H);
	EXPECT_EQ(camera->GetCurrentSequence().FOVTrack.FloatSections.Num(), 1) << "nobody hears the keys any more";
}

TEST_F(Photos, CameraFlightsMoveSmoothlyDespiteLag)
{
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	Tap(EKeys::P);
	AQPPhotoModeManager* const camera = AQPPhotoModeManager::Get(Player);
	ASSERT_TRUE(camera);
	const auto seesTools = [this]
	{
		return GetBody(Ann)->GetActiveEquipments().ContainsByPredicate(
			[](const AQPEquipment* tool) { return tool && !tool->IsHidden(); });
	};
	ASSERT_TRUE(seesTools());
	const FVector home = GetBody(Ann)->GetActorLocation();
	const FVector up(0, 500, 1000);
	const FVector eyes = home + FVector(-29, 0, 64);
	camera->AddPlayerLocation(FFrameTime(0), home + up);
	camera->AddPlayerLocation(FFrameTime(60), home + up + FVector(600, 0, 0));
	camera->AddPlayerRotation(FFrameTime(0), FRotator(0, 170, 0));
	camera->AddPlayerRotation(FFrameTime(60), FRotator(0, -170, 0));
	camera->AddPlayerFOV(FFrameTime(0), 40);
	camera->SetCurrentSequenceEnd(FFrameTime(60));
	camera->PlaySequence();
	EXPECT_FALSE(seesTools());
	// The body has not moved on the server, which must not pull the camera back.
	for (int32 frame = 1; frame <= 32; ++frame)
	{
		Bench.Step();
		const FVector way = Player->PlayerCameraManager->GetCameraLocation() - eyes;
		EXPECT_NEAR(way.X, 600 * frame / 64., 1) << frame;
		EXPECT_NEAR(way.Y, 500, 10) << frame;
		EXPECT_NEAR(way.Z, 1000, 1) << frame;
	}
	EXPECT_NEAR(FMath::Abs(FRotator::NormalizeAxis(Player->GetControlRotation().Yaw)), 180, 1) << "the shorter way round";
	EXPECT_EQ(Player->PlayerCameraManager->GetFOVAngle(), 40);
	EXPECT_TRUE(Player->IsMoveInputIgnored() && GetBody(Ann)->IsHidden());

	camera->ClearSequence();
	EXPECT_FALSE(Player->IsMoveInputIgnored() || Player->IsLookInputIgnored() || GetBody(Ann)->IsHidden());
	EXPECT_TRUE(seesTools());
	EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist(GetBody(Ann)->GetActorLocation(), home) < 10; }));
	Ann.GetScreen().TurnWheel(1.f);
	Bench.Step(2);
	EXPECT_EQ(Player->PlayerCameraManager->GetFOVAngle(), Player->GetPhotoModeFOV());
}

TEST_F(Photos, PhotoModeEndsWhenThePlayerDies)
{
	AQPPhotoModeManager* const camera = AQPPhotoModeManager::Get(Player);
	camera->AddCurrentPlayerLocAndRot(FFrameTime(0));
	camera->AddPlayerFOV(FFrameTime(0), 30);
	camera->SetCurrentSequenceEnd(FFrameTime(30 * 60));
	camera->PlaySequence();
	Tap(EKeys::P);
	Player->Suicide();
	EXPECT_TRUE(Bench.StepUntil([this] { return !GetBody(Ann)->IsAliveAndWell() && !Player->GetIsPhotoMode(); }));
	Bench.Step();
	EXPECT_FALSE(GetBody(Ann)->IsHidden() || Player->GetPhotoModeWidget());
	Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([this] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell() && !Player->IsRespawning(); }));
	EXPECT_FALSE(GetBody(Ann)->IsHidden() || Player->IsMoveInputIgnored() || Player->IsLookInputIgnored());

	// Outside photo mode, the field of view changes back at the end of the path.
	camera->PlaySequence();
	Bench.Step(2);
	EXPECT_EQ(Player->PlayerCameraManager->GetFOVAngle(), 30);
	camera->ClearSequence();
	EXPECT_GT(Player->PlayerCameraManager->GetFOVAngle(), 30);
}

TEST(CameraFlight, CausesNoFallDamage)
{
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FTestPlayer player{world};
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	world.Step(0.1f, 10);
	FQPSequence flight;
	flight.AddLocationKey(FFrameTime(0), ann->GetActorLocation() + FVector(0, 0, 300));
	flight.StartPlayback(ann);
	while (flight.IsPlaying())
	{
		flight.TickPlayback(0.1f);
		world.Step(0.1f);
	}
	EXPECT_GT(ann->GetActorLocation().Z, 300);
	world.Step(0.1f, 20);
	EXPECT_TRUE(ann->GetCharacterMovement()->IsMovingOnGround());
	EXPECT_EQ(ann->GetHealthPercentage(), 1);
}

TEST(CameraFlight, InterpolatesBetweenKeys)
{
	FQPSequence flight;
	EXPECT_FALSE(flight.FindFOV(1.f));
	flight.AddFOVKey(FFrameTime(60), 40);
	EXPECT_EQ(flight.FindFOV(0.f), 40) << "a single one holds at any time";
	flight.AddFOVKey(FFrameTime(30), 90);
	flight.AddFOVKey(FFrameTime(90), 1);
	flight.AddFOVKey(FFrameTime(90), 80);
	const struct
	{
		float Time;
		TOptional<float> Degrees;
	} cases[] = {{0.9f, {}}, {1.f, 90.f}, {1.5f, 65.f}, {2.f, 40.f}, {2.75f, 70.f}, {99.f, 80.f}};
	for (const auto& each : cases)
	{
		EXPECT_EQ(flight.FindFOV(each.Time), each.Degrees) << each.Time;
	}
}
