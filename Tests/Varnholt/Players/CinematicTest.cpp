#include "Async/TaskGraphInterfaces.h"
#include "Components/WidgetComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPSubsystemClasses.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "JoinedPlayers.h"
#include "Online/QPSessionInformationModel.h"
#include "Player/QPPlayerCinematicDriver.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Rooted.h"
#include "SampleContent.h"

namespace
{
	/** Input that the hero's tool received: + pressed, - released. */
	FString ToolLog;
	const FScriptBodyRegistration UseTool(
		TEXT("Cinematic.UseTool"), MakeScriptBody([](AQPEquipment*, EDefaultEquipmentAction, EDefaultEquipmentActionEvent event)
									   { ToolLog += event == EDefaultEquipmentActionEvent::Pressed ? TEXT("+") : TEXT("-"); }));

	constexpr const char* Scene = R"({
		"Equip_Hat": { "parent": "QPEquipment", "mEquipmentSlot": "ES_HEAD" },
		"Equip_Torch": {
			"parent": "QPEquipment",
			"mEquipmentSlot": "ES_ARMS",
			"mDefaultEquipmentActions": "PrimaryFire | SecondaryFire",
			"events": { "DoHandleDefaultEquipmentActionEvent": "Cinematic.UseTool" }
		},
		"Desc_Hat": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Hat", "mStackSize": "SS_ONE" },
		"Desc_Torch": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Torch", "mStackSize": "SS_ONE" },
		"BP_Hero": {
			"parent": "BP_Player",
			"mCinematicControlled": true,
			"mCinematicPlayerSettings": {
				"PlayerName": "Hero",
				"DefaultInventoryItems": [{ "ItemClass": "Desc_Hat", "Amount": 1 }, { "ItemClass": "Desc_Torch", "Amount": 1 }]
			}
		},
		"Stage": {
			"type": "Map",
			"actors": {
				"Ground": {
					"class": "BlockingVolume",
					"location": [0, 0, -500],
					"components": {
						"BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 100000, "Y": 100000, "Z": 1000 }] } } }
					}
				},
				"Hero": { "class": "BP_Hero", "location": [1000, 0, 97] },
				"Start": { "class": "PlayerStart", "location": [0, 0, 100] }
			}
		}
	})";

	/** A map with a hero in it, and a host who watches. */
	class Cinematic : public testing::Test
	{
	protected:
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		Cinematic() { Folder.Write(TEXT("Scene.json"), Scene); }

		struct FStage : FNetBench
		{
			explicit FStage(const TCHAR* options = TEXT(""))
				: FNetBench({.Map = TEXT("/Test/Stage"),
					  .Options = options,
					  .GameInstance = UQPGameInstance::StaticClass(),
					  .IsDedicated = false})
			{
				EXPECT_TRUE(StepUntil([this] { return Server.GetController() && Server.GetController()->GetPawn(); }));
				for (AQPCharacterPlayer* const player : TActorRange<AQPCharacterPlayer>(Server))
				{
					Hero = player->IsCinematicControlled() ? player : Hero;
				}
			}
			AQPCharacterPlayer* Hero = nullptr;
		};

		const FContentFolder Folder{TEXT("/Test/")};
	};
}

TEST_F(Cinematic, PlayersWorkWithoutAHumanPlayer)
{
	FStage stage;
	AQPCharacterPlayer* const hero = stage.Hero;
	ASSERT_TRUE(hero);
	const TWeakObjectPtr<AQPPlayerState> player = hero->GetControllingPlayerState();
	ASSERT_TRUE(player.IsValid());
	EXPECT_EQ(player->GetPlayerName(), TEXT("Hero"));
	EXPECT_NE(player->GetNametagColor(), FLinearColor::Transparent);
	EXPECT_EQ(hero->GetCameraMode(), ECameraMode::ECM_ThirdPerson);
	EXPECT_TRUE(hero->GetEquipmentInSlot(EEquipmentSlot::ES_HEAD));

	// The scene moves the actor. The hero's velocity follows, and returns to zero when the actor stops.
	for (int32 frame = 0; frame < 64; ++frame)
	{
		hero->SetActorLocation(FVector(1000, 5 * frame, hero->GetActorLocation().Z));
		stage.Step(1, 1.f / 64);
	}
	EXPECT_GT(hero->GetVelocity().Y, 300);
	EXPECT_NEAR(hero->GetViewRotation().Yaw, 90, 1);
	EXPECT_NEAR(hero->GetActorRotation().Yaw, 90, 1);
	stage.Step(64, 1.f / 64);
	EXPECT_TRUE(hero->GetVelocity().IsZero());
	hero->SetActorLocation(hero->GetActorLocation() + FVector(600, 0, 0));
	stage.Step(1, 1.f / 64);
	EXPECT_TRUE(hero->GetVelocity().IsZero()) << "that was no walk";

	hero->GetCinematicDriver()->mWantsToCrouch = true;
	stage.Step(2);
	EXPECT_TRUE(hero->bIsCrouched);
	hero->GetCinematicDriver()->mWantsToCrouch = false;
	stage.Step(2);
	EXPECT_FALSE(hero->bIsCrouched);
	hero->GetCinematicDriver()->mWantsToJump = true;
	EXPECT_TRUE(stage.StepUntil([hero] { return hero->GetVelocity().Z > 100; }));

	hero->DestroyCinematicDriver();
	EXPECT_FALSE(player.IsValid());
	EXPECT_FALSE(hero->IsPlayerOnline());
}

TEST_F(Cinematic, PlayersUseOnlyTheirOwnEquipment)
{
	FStage stage;
	UQPPlayerCinematicDriver* const driver = stage.Hero->GetCinematicDriver();
	const auto use = [&](void (UQPPlayerCinematicDriver::*fire)(float), float seconds)
	{
		ToolLog.Empty();
		(driver->*fire)(seconds);
		const FString atOnce = ToolLog;
		stage.Step(9, 0.05f);
		const FString soon = ToolLog;
		stage.Step(2, 0.05f);
		return atOnce + TEXT(" ") + soon + TEXT(" ") + ToolLog;
	};
	for (const auto fire : {&UQPPlayerCinematicDriver::EquipmentPrimaryFire, &UQPPlayerCinematicDriver::EquipmentSecondaryFire})
	{
		EXPECT_EQ(use(fire, 0), TEXT("+- +- +-"));
		EXPECT_EQ(use(fire, 0.5f), TEXT("+ + +-"));
	}

	ToolLog.Empty();
	stage.Server.GetScreen().Tap(EKeys::LeftMouseButton);
	stage.Step(4);
	EXPECT_EQ(ToolLog, FString()) << "the host's button is the host's";

	driver->EquipmentPrimaryFire(0.1f);
	driver->ToggleEquipmentHolster();
	stage.Step(8);
	EXPECT_EQ(ToolLog, TEXT("+")) << "a tool that is put away has nothing to let go";
}

TEST_F(Cinematic, PlayersLoadAndFireTheirWeapons)
{
	FStage stage;
	UQPPlayerCinematicDriver* const driver = stage.Hero->GetCinematicDriver();
	const TSubclassOf<UQPEquipmentDescriptor> rifle = LoadSample<UQPEquipmentDescriptor>(TEXT("Equipment/Desc_Rifle"));
	const TSubclassOf<UQPAmmoType> dart = LoadSample<UQPAmmoType>(TEXT("Equipment/Ammo_Dart"));
	stage.Hero->GetInventory()->AddStack(FInventoryStack(1, rifle.Get()));
	stage.Hero->GetInventory()->AddStack(FInventoryStack(9, dart.Get()));
	stage.Hero->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->RemoveAllFromIndex(0);
	driver->EquipItemFromInventory(rifle, true);
	const AQPWeapon* const weapon = Cast<AQPWeapon>(stage.Hero->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	ASSERT_TRUE(weapon);
	driver->EquipmentChangeAmmoType(dart);
	driver->EquipmentReload();
	EXPECT_TRUE(stage.StepUntil([&] { return weapon->GetCurrentAmmo() == 5; }, 3));
	stage.Step(32);
	driver->EquipmentPrimaryFire(0);
	EXPECT_EQ(weapon->GetCurrentAmmo(), 4);
}

TEST_F(Cinematic, PlayersSkipTheIntroSequence)
{
	UQPSubsystemClasses* const classes = GetMutableDefault<UQPSubsystemClasses>();
	classes->mTutorialIntroManagerClass = LoadSample<AQPTutorialIntroManager>(TEXT("Progression/BP_ArrivalManager"));
	const FStage stage;
	classes->ReloadConfig();
	EXPECT_FALSE(stage.Hero->IsPlayingIntroSequence());
	EXPECT_TRUE(stage.Server.GetController()->GetPawn<AQPCharacterPlayer>()->IsPlayingIntroSequence());
}

TEST_F(Cinematic, PlayersAreNotDuplicatedByLoadingASave)
{
	{
		FStage stage;
		stage.Server->SpawnActor<AQPCharacterPlayer>(stage.Hero->GetClass(), FVector(1500, 0, 97), FRotator::ZeroRotator);
		stage.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Stage"));
		WaitForBackgroundTasks();
	}
	FStage stage(TEXT("?loadgame=Stage"));
	int32 count = 0;
	for (const AQPPlayerState* const player : TActorRange<AQPPlayerState>(stage.Server))
	{
		++count;
		EXPECT_TRUE(player->IsInPlayerArray());
	}
	EXPECT_EQ(count, 2) << "the host and the hero of the map";
}

TEST_F(Cinematic, PlayersAreVisibleButNotCountedAsOnline)
{
	FStage stage;
	FNetMachine& ann = stage.AddClient();
	EXPECT_TRUE(stage.StepUntil(
		[&]
		{
			const AQPCharacterPlayer* const seen = stage.FindCopy(ann, stage.Hero);
			return seen && seen->IsPlayerOnline();
		}));
	EXPECT_FALSE(stage.FindCopy(ann, stage.Hero)->FindComponentByClass<UWidgetComponent>()->IsVisible())
		<< "nobody reads a name over an actor";

	const TRooted<UQPSessionInformationModel> sessions[2];
	sessions[0]->InitializeState(nullptr, AQPGameState::Find(stage.Server));
	sessions[1]->InitializeState(nullptr, AQPGameState::Find(ann));
	stage.Server->SpawnActor<AQPCharacterPlayer>(stage.Hero->GetClass(), FVector(1500, 0, 97), FRotator::ZeroRotator);
	EXPECT_TRUE(stage.StepUntil([&] { return AQPGameState::Find(ann)->PlayerArray.Num() == 4; }));
	EXPECT_EQ(sessions[0]->GetNumSessionMembers(), 2) << "the host and Ann";
	EXPECT_EQ(sessions[1]->GetNumSessionMembers(), 2);
}
