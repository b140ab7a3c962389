#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Components/TextBlock.h"
#include "Components/WidgetComponent.h"
#include "ContentBench.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPPlayerNameTagWidget.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Materials/MaterialInterface.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "PlayersGame.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleContent.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "ThingNames.h"

#include <gtest/gtest.h>

namespace
{
	/** Ben looks at Ann. */
	class PlayerLooks : public testing::Test
	{
	protected:
		AQPCharacterPlayer* GetSeen() const { return Bench.FindCopy(Ben, Body); }
		AQPCharacterPlayer* GetOwn() const { return Bench.FindCopy(Ann, Body); }
		static const UQPPlayerNameTagWidget* GetTag(const AQPCharacterPlayer* body)
		{
			const UWidgetComponent* const tag = body ? body->FindComponentByClass<UWidgetComponent>() : nullptr;
			return tag && tag->IsVisible() ? Cast<UQPPlayerNameTagWidget>(tag->GetUserWidgetObject()) : nullptr;
		}
		/** Two digits, 1 for on: the light at the player's own eyes, and the light at the head that others see. */
		static FString GetLights(const AQPCharacterPlayer* body)
		{
			FString lights;
			body->ForEachComponent<USpotLightComponent>(
				false, [&](const USpotLightComponent* light) { lights += light->IsVisible() ? TEXT("1") : TEXT("0"); });
			return lights;
		}
		const UQPActorRepresentation* GetMark() const
		{
			const AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(Ben.GetWorld());
			return manager ? manager->FindActorRepresentation(GetSeen()) : nullptr;
		}

		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		FNetMachine& Ann = Bench.AddClient(TEXT("?Name=Ann"));
		FNetMachine& Ben = Bench.AddClient(TEXT("?Name=Ben"));
		AQPCharacterPlayer* const Body = CastChecked<AQPCharacterPlayer>(Bench.GetConnection(Ann)->PlayerController->GetPawn());
	};
}

TEST_F(PlayerLooks, AreRememberedWhenThePlayerLeaves)
{
	AQPPlayerState* const player = Body->GetControllingPlayerState();
	player->SetPlayerColorData({FLinearColor::Red, FLinearColor::Green});
	ASSERT_TRUE(Bench.StepUntil([&] { return GetTag(GetSeen()) && GetTag(GetSeen())->mPlayerColor == FLinearColor::Green; }));
	EXPECT_EQ(GetTag(GetSeen())->mPlayerName, TEXT("Ann"));
	EXPECT_TRUE(GetTag(GetSeen())->mIsPlayerOnline);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetOwn() && GetMark(); }));
	EXPECT_FALSE(GetTag(GetOwn())) << "nobody sees the own name";
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMark()->GetRepresentationText().ToString() == TEXT("Ann"); }));
	const UTexture2D* const playing = GetMark()->GetRepresentationTexture();

	EXPECT_FALSE(GetTag(GetSeen())->mIsPlayerCheckmarked);
	AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockCheckmark(TEXT("Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetTag(GetSeen())->mIsPlayerCheckmarked; }));
	EXPECT_EQ(CastChecked<UTextBlock>(GetTag(GetSeen())->GetWidgetFromName(TEXT("Name")))->GetText().ToString(),
		FString(TEXT("Ann")) + FirstCamperMark);

	FPlayerCustomizationData look = player->GetPlayerCustomizationData();
	look.PrimaryColor = FLinearColor::Blue;
	ASSERT_TRUE(Bench.StepUntil([&] { return GetOwn()->GetControllingPlayerState() != nullptr; }));
	GetOwn()->GetControllingPlayerState()->SetPlayerCustomizationData(look);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return GetSeen()->GetCachedPlayerCustomizationData().PrimaryColor == FLinearColor::Blue; }));

	AController* const controller = Body->GetController();
	controller->UnPossess();
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetTag(GetSeen())->mIsPlayerOnline; }));
	EXPECT_EQ(GetTag(GetSeen())->mPlayerName, TEXT("Ann"));
	EXPECT_EQ(GetTag(GetSeen())->mPlayerColor, UQPPlayerSettings::Get()->mOfflinePlayerColor);
	EXPECT_EQ(GetSeen()->GetCachedPlayerCustomizationData().PrimaryColor, FLinearColor::Blue);
	EXPECT_EQ(GetMark()->GetRepresentationText().ToString(), TEXT("Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMark()->GetRepresentationTexture() != playing; }));
	controller->Possess(Body);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return GetTag(GetSeen())->mIsPlayerOnline && GetMark()->GetRepresentationTexture() == playing; }));
}

TEST_F(PlayerLooks, OfACharacterWithoutPlayerAreThoseOfItsClass)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Puppet.json"), R"({ "BP_Puppet": {
		"parent": "BP_Player",
		"mDefaultPlayerCustomization": { "HelmetCustomizationDesc": "Helmet_Plain", "PrimaryColor": { "R": 1, "A": 1 } }
	} })");
	// These players have a helmet from the start, too.
	Bench.Server->GetAuthGameMode()->PlayerStateClass = LoadSample<APlayerState>(TEXT("Players/BP_PlayerState"));
	const AQPCharacterPlayer* const puppet =
		Bench.Server->SpawnActor<AQPCharacterPlayer>(LoadClass<AActor>(nullptr, TEXT("/Test/BP_Puppet.BP_Puppet_C")));
	EXPECT_EQ(puppet->GetCachedPlayerCustomizationData().PrimaryColor, FLinearColor::Red);
}

TEST_F(PlayerLooks, ShowAnotherMapIconForDeadPlayers)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return GetMark() != nullptr; }));
	const UTexture2D* const living = GetMark()->GetRepresentationTexture();
	ASSERT_TRUE(living);
	Body->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMark()->GetRepresentationTexture() != living; }));
	Body->RevivePlayerWithFullHealth();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMark()->GetRepresentationTexture() == living; }));
}

TEST_F(PlayerLooks, AreReplicatedToLateJoiners)
{
	Body->ToggleFlashlight();
	Body->RagdollCharacter(true);
	Bench.Step(32);
	const FNetMachine& cleo = Bench.AddClient(TEXT("?Name=Cleo"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetTag(Bench.FindCopy(cleo, Body)) != nullptr; }));
	const AQPCharacterPlayer* const seen = Bench.FindCopy(cleo, Body);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetTag(seen)->mPlayerName == TEXT("Ann") && GetLights(seen) == TEXT("01"); }));
	if (!Body->IsRagdolled())
	{
		// Ann has got up already, because Cleo has needed long to join.
		Body->RagdollCharacter(true);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return seen->IsRagdolled(); }, 2));
	const auto findMiddle = [](const AQPCharacterPlayer* body) { return body->GetMesh3P()->GetBoneLocation(TEXT("Pelvis")); };
	EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist(findMiddle(seen), findMiddle(Body)) < 50; }));
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen->IsRagdolled(); })) << "she gets up again";
	EXPECT_EQ(seen->GetMesh3P()->GetAttachParent(), seen->GetRootComponent());
}

TEST_F(PlayerLooks, IncludeTheFlashlight)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return GetOwn() && GetOwn()->IsFirstPerson() && GetSeen(); }));
	GetOwn()->HandleFlashlightToggle();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetLights(GetOwn()) == TEXT("10") && GetLights(GetSeen()) == TEXT("01"); }));
	// The camera moves behind Ann, as in a tube.
	GetOwn()->ToggleCameraMode(true);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetLights(GetOwn()) == TEXT("01"); }));
	GetOwn()->ToggleCameraMode(true);

	FDisabledInputGate gate;
	gate.mFlashLight = true;
	Cast<AQPPlayerController>(Ann.GetController())->SetDisabledInputGate(gate);
	GetOwn()->HandleFlashlightToggle();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetLights(GetSeen()) == TEXT("00"); }));
	GetOwn()->HandleFlashlightToggle();
	Bench.Settle(8);
	EXPECT_FALSE(Body->IsFlashlightOn()) << "it can only be put out now";
}

TEST(Helmets, HaveTheirOwnMaterialsAndSocket)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Helmets.json"), R"({
		"Rust": { "type": "Material" },
		"Helmet_Old": { "parent": "QPPlayerHelmetCustomizationDesc", "mMaterialOverrides": ["Rust"], "SocketName": "Pelvis" },
		"Helmet_New": { "parent": "QPPlayerHelmetCustomizationDesc" }
	})");
	const FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	const FTestPlayer player{world};
	const UStaticMeshComponent* helmet = nullptr;
	player->GetPawn()->ForEachComponent<UStaticMeshComponent>(
		false, [&helmet](const UStaticMeshComponent* part) { helmet = part->GetFName() == TEXT("mHelmetMesh") ? part : helmet; });
	ASSERT_TRUE(helmet);
	const auto wear = [&](const TCHAR* path)
	{
		FPlayerCustomizationData look;
		look.HelmetCustomizationDesc = LoadClass<UQPPlayerHelmetCustomizationDesc>(nullptr, path);
		player->GetPlayerState<AQPPlayerState>()->SetPlayerCustomizationData(look);
		return GetNameSafe(helmet->GetMaterial(0)) + TEXT(" ") + helmet->GetAttachSocketName().ToString();
	};
	EXPECT_EQ(wear(TEXT("/Test/Helmet_Old.Helmet_Old_C")), TEXT("Rust Pelvis"));
	EXPECT_EQ(wear(TEXT("/Test/Helmet_New.Helmet_New_C")), TEXT("None Head"));
}
