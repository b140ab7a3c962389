#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPResourceScanner.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/HUD.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPPopupWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"
#include "PlayersGame.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "Settings/QPFactorySettings.h"
#include "Settings/QPGameUserSettings.h"

#include <gtest/gtest.h>

namespace
{
	/** Input that the saws on the server received: + pressed, - released. */
	FString SawLog;
	const FScriptBodyRegistration HearKey(
		TEXT("Equipment.HearKey"), MakeScriptBody(
									   [](AQPEquipment* saw, EDefaultEquipmentAction, EDefaultEquipmentActionEvent event)
									   {
										   if (saw->HasAuthority())
										   {
											   SawLog += event == EDefaultEquipmentActionEvent::Pressed ? TEXT("+") : TEXT("-");
										   }
									   }));

	constexpr const char* Content = R"({
		"Equip_Saw": {
			"parent": "QPEquipment",
			"mEquipmentSlot": "ES_ARMS",
			"mDefaultEquipmentActions": "PrimaryFire",
			"events": { "DoHandleDefaultEquipmentActionEvent": "Equipment.HearKey" },
			"components": { "Root": { "class": "SceneComponent" } }
		},
		"Equip_Hat": { "parent": "QPEquipment", "mEquipmentSlot": "ES_HEAD", "components": { "Root": { "class": "SceneComponent" } } },
		"Equip_Gun": { "parent": "QPBuildGun", "mEquipmentSlot": "ES_ARMS", "components": { "Root": { "class": "SceneComponent" } } },
		"Equip_Scanner": { "parent": "QPResourceScanner" },
		"Desc_Saw": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Saw", "mStackSize": "SS_ONE" },
		"Desc_Hat": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Hat", "mStackSize": "SS_ONE" }
	})";

	template <typename T = UObject>
	TSubclassOf<T> Load(const TCHAR* name)
	{
		return LoadClass<T>(nullptr, *FString::Printf(TEXT("/Test/%s.%s_C"), name, name));
	}

	/** Sets the equipment that the game gives to every player, until the end of the test. */
	class FToolSettings
	{
	public:
		explicit FToolSettings(const FContentFolder& folder)
		{
			folder.Write(TEXT("Tools.json"), Content);
			Settings.mBuildGunClass = Load<AQPBuildGun>(TEXT("Equip_Gun"));
			Settings.mResourceScannerClass = Load<AQPResourceScanner>(TEXT("Equip_Scanner"));
		}
		~FToolSettings()
		{
			Settings.mBuildGunClass = BuildGunClass;
			Settings.mResourceScannerClass = ScannerClass;
		}

	private:
		UQPFactorySettings& Settings = const_cast<UQPFactorySettings&>(*UQPFactorySettings::Get());
		const TSubclassOf<AQPBuildGun> BuildGunClass = Settings.mBuildGunClass;
		const TSubclassOf<AQPResourceScanner> ScannerClass = Settings.mResourceScannerClass;
	};

	/**
	 * Ann has two saws and a hat, Ben has one saw. Both start with a build gun and a scanner. They stand far from the origin, where a
	 * scanner without a location of its own would be.
	 */
	class Equipment : public testing::Test
	{
	protected:
		Equipment()
		{
			AnnsBody = GetBody(Ann);
			for (const FNetMachine* const client : {&Ann, &Ben})
			{
				GetBody(*client)->SetActorLocation(GetBody(*client)->GetActorLocation() + FVector(45000, 0, 0));
			}
			for (const TCHAR* const name : {TEXT("Desc_Saw"), TEXT("Desc_Saw"), TEXT("Desc_Hat")})
			{
				Wear(Ann, name);
			}
			Wear(Ben, TEXT("Desc_Saw"));
			Bench.Step(4);
			EXPECT_TRUE(Bench.StepUntil(
				[this] { return Bench.FindCopy(Ann, AnnsBody->GetBuildGun()) && Bench.FindCopy(Ben, AnnsBody); }));
		}

		AQPCharacterPlayer* GetBody(const FNetMachine& client) const
		{
			return Cast<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		void Wear(const FNetMachine& client, const TCHAR* item) const
		{
			const TSubclassOf<UQPEquipmentDescriptor> type = Load<UQPEquipmentDescriptor>(item);
			const EEquipmentSlot place = AQPEquipment::GetEquipmentSlot(UQPEquipmentDescriptor::GetEquipmentClass(type));
			UQPInventoryComponentEquipment* const slot = GetBody(client)->GetEquipmentSlot(place);
			slot->Resize(place == EEquipmentSlot::ES_ARMS ? 3 : 1);
			EXPECT_EQ(slot->AddStack(FInventoryStack(1, type)), 1);
		}
		/** Equipment that Ann uses, as the server, Ann and Ben see it. Empty if they do not agree. */
		FString GetShown() const
		{
			AQPCharacterPlayer* const body = AnnsBody;
			const AQPCharacterPlayer* const copies[] = {body, Bench.FindCopy(Ann, body), Bench.FindCopy(Ben, body)};
			FString shown;
			for (AQPEquipment* const equipment : body->GetActiveEquipments())
			{
				for (const AQPCharacterPlayer* const copy : copies)
				{
					const AQPEquipment* const seen =
						copy == body ? equipment : Bench.FindCopy(copy == copies[1] ? Ann : Ben, equipment);
					const bool isShown =
						copy && seen && seen->GetPlayerCharacter() == copy && !seen->IsHidden() &&
						copy->GetActiveEquipments().Num() == body->GetActiveEquipments().Num() &&
						(!seen->GetRootComponent() || seen->GetRootComponent()->GetAttachParent() == copy->GetMainMesh());
					if (!isShown)
					{
						return FString();
					}
				}
				UQPInventoryComponentEquipment* const arms = body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
				shown += equipment == arms->GetStackEquipmentActorAtIdx(0)   ? TEXT("saw ")
						 : equipment == arms->GetStackEquipmentActorAtIdx(1) ? TEXT("other saw ")
						 : equipment == body->GetBuildGun()                  ? TEXT("gun ")
						 : equipment == body->GetResourceScanner()           ? TEXT("scanner ")
																			 : TEXT("hat ");
			}
			return shown;
		}
		bool IsShown(const TCHAR* equipment) const
		{
			return Bench.StepUntil([&] { return GetShown() == equipment; }, 2.f);
		}

		const FContentFolder Folder{TEXT("/Test/")};
		const FToolSettings Settings{Folder};
		mutable FNetBench Bench{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		FNetMachine& Ann = Bench.AddClient();
		FNetMachine& Ben = Bench.AddClient();
		AQPCharacterPlayer* AnnsBody = nullptr;
	};
}

TEST_F(Equipment, IsReplicatedToAllPlayers)
{
	Bench.Step(24, 0.25f); // by now, the server would have removed what it believes to be out of sight
	ASSERT_TRUE(IsShown(TEXT("scanner saw hat "))) << GetShown();
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	EXPECT_EQ(Bench.FindCopy(Ben, AnnsBody)->GetBuildGun(), nullptr) << "only its owner has to know it";

	own->Server_CycleHandEquipmentPressed(1000);
	EXPECT_TRUE(IsShown(TEXT("scanner hat other saw ")));
	own->ToggleEquipment();
	EXPECT_TRUE(IsShown(TEXT("scanner hat ")));
	EXPECT_TRUE(own->HasHolsteredEquipment());
	// The same saw comes out again, and not the next one.
	own->Server_CycleHandEquipmentPressed(1);
	EXPECT_TRUE(IsShown(TEXT("scanner hat other saw ")));
	for (const FKey& key : {EKeys::V, EKeys::MouseScrollUp})
	{
		for (const TCHAR* const next : {TEXT("scanner hat saw "), TEXT("scanner hat other saw ")})
		{
			Ann.GetScreen().Tap(key);
			EXPECT_TRUE(IsShown(next)) << key.GetFName() << " " << GetShown();
		}
	}

	own->SetCameraMode(ECameraMode::ECM_ThirdPerson);
	EXPECT_TRUE(IsShown(TEXT("scanner hat other saw "))) << "at the body that she sees now";

	own->SetOverrideEquipment(own->GetBuildGun());
	EXPECT_TRUE(IsShown(TEXT("scanner hat gun ")));
	own->ClearOverrideEquipment(own->GetBuildGun());
	EXPECT_TRUE(IsShown(TEXT("scanner hat other saw ")));

	// A ragdoll has nothing in its hands.
	AnnsBody->RagdollCharacter(true);
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return AnnsBody->GetResourceScanner()->IsHidden() && own->GetResourceScanner()->IsHidden(); }, 2.f));
}

TEST_F(Equipment, MouseWheelObeysTheSwapDirectionOption)
{
	const UQPInventoryComponentEquipment* const hands = AnnsBody->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	Wear(Ann, TEXT("Desc_Saw"));
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const struct
	{
		int32 Option;
		FKey Key;
		int32 Slot;
	} cases[] = {{0, EKeys::MouseScrollUp, 2}, {0, EKeys::MouseScrollDown, 0}, {1, EKeys::MouseScrollUp, 1},
		{1, EKeys::MouseScrollDown, 0}};
	for (const auto& item : cases)
	{
		settings->ForceSetOptionValue(TEXT("QP.EquipmentSwapDirection"), FVariant(item.Option), nullptr);
		Ann.GetScreen().Tap(item.Key);
		EXPECT_TRUE(Bench.StepUntil([&] { return hands->GetActiveIndex() == item.Slot; }, 2))
			<< item.Option << item.Key.GetFName();
	}
}

TEST_F(Equipment, UnlockingSlotsEnlargesHandsAndInventory)
{
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(Bench.Server.GetWorld());
	unlocks->UnlockArmEquipmentSlots(9);
	EXPECT_GE(AnnsBody->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->GetSizeLinear(), 9);
	const int32 numBefore = AnnsBody->GetInventory()->GetSizeLinear();
	unlocks->UnlockInventorySlots(99);
	EXPECT_GT(AnnsBody->GetInventory()->GetSizeLinear(), numBefore);
}

TEST_F(Equipment, IsPutAwayToSwim)
{
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	for (const bool isBuilding : {false, true})
	{
		if (isBuilding)
		{
			own->SetOverrideEquipment(own->GetBuildGun());
		}
		ASSERT_TRUE(IsShown(isBuilding ? TEXT("scanner hat gun ") : TEXT("scanner saw hat ")));
		AnnsBody->GetCharacterMovement()->SetMovementMode(MOVE_Swimming);
		EXPECT_TRUE(IsShown(TEXT("scanner hat "))) << GetShown();

		// In the water, neither the build gun nor a saw comes out.
		own->Server_EquipEquipment(own->GetBuildGun());
		own->ClearOverrideEquipment(own->GetBuildGun());
		own->Server_CycleHandEquipmentPressed(1);
		Bench.Settle();
		ASSERT_TRUE(AnnsBody->GetCharacterMovement()->IsSwimming());
		EXPECT_EQ(GetShown(), TEXT("scanner hat "));

		AnnsBody->GetCharacterMovement()->SetMovementMode(MOVE_Walking);
		EXPECT_TRUE(IsShown(TEXT("scanner hat saw "))) << GetShown();
	}
}

TEST_F(Equipment, CannotBeUsedByOtherPlayers)
{
	AQPEquipment* const bensSaw = GetBody(Ben)->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, bensSaw); }));
	AQPEquipment* const seen = Bench.FindCopy(Ann, bensSaw);
	own->Server_UnequipEquipment(seen);
	own->Server_EquipEquipment(seen);
	own->SetOverrideEquipment(seen);
	own->ClearOverrideEquipment(seen);
	own->Server_EquipEquipment(nullptr);
	own->SetOverrideEquipment(nullptr);
	Bench.Settle();
	EXPECT_EQ(bensSaw->GetPlayerCharacter(), GetBody(Ben));
	EXPECT_EQ(GetShown(), TEXT("scanner saw hat "));
}

TEST_F(Equipment, CannotBeEquippedByDeadPlayers)
{
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	own->SetOverrideEquipment(own->GetBuildGun());
	AnnsBody->GetHealthComponent()->Kill(); // while the request is on its way
	own->Server_EquipEquipment(own->GetBuildGun());
	Bench.Settle();
	EXPECT_FALSE(AnnsBody->IsBuildGunEquipped());
	EXPECT_FALSE(own->IsBuildGunEquipped());
}

TEST_F(Equipment, BuildGunCannotBeEquippedWhileItsInputIsDisabled)
{
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	own->ToggleBuildGun();
	ASSERT_TRUE(IsShown(TEXT("scanner hat gun ")));
	FDisabledInputGate gate;
	gate.mBuildGun = gate.mDismantle = true;
	own->GetQPPlayerController()->SetDisabledInputGate(gate);
	EXPECT_TRUE(IsShown(TEXT("scanner hat saw ")));
	own->ToggleBuildGun();
	own->HotKeyDismantle();
	Bench.Settle();
	EXPECT_EQ(GetShown(), TEXT("scanner hat saw "));
}

TEST_F(Equipment, BuildGunPreventsPickingUpItems)
{
	AActor* const stones = Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("World/Pickup_Stones")),
		AnnsBody->GetActorLocation() + AnnsBody->GetActorForwardVector() * 300 + FVector(0, 0, 64), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return AnnsBody->GetBestUsableActor() == stones; }));
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	const int32 before = AnnsBody->GetInventory()->GetNumItems(nullptr);
	for (const bool isBuilding : {true, false})
	{
		isBuilding ? own->SetOverrideEquipment(own->GetBuildGun()) : own->ClearOverrideEquipment(own->GetBuildGun());
		Bench.Settle();
		Ann.GetScreen().Tap(EKeys::E);
		Bench.Settle();
		EXPECT_EQ(AnnsBody->GetInventory()->GetNumItems(nullptr) == before, isBuilding);
	}
}

TEST_F(Equipment, GetsNoInputWhileWindowsOrPopupsAreOpen)
{
	AQPCharacterPlayer* const own = Bench.FindCopy(Ann, AnnsBody);
	Bench.GetConnection(Ann)->PlayerController->ClientSetHUD(LoadClass<AHUD>(nullptr, TEXT("/Game/Interface/BP_HUD.BP_HUD_C")));
	ASSERT_TRUE(Bench.StepUntil([&] { return own->GetQPPlayerController()->GetGameUI() != nullptr; }));
	UQPGameUI* const screen = own->GetQPPlayerController()->GetGameUI();
	const auto make = [](const TCHAR* name)
	{ return NewObject<UQPInteractWidget>(GetTransientPackage(), LoadSample<UQPInteractWidget>(TEXT("Interface"), name)); };
	const TRooted<UQPInteractWidget> wheel(make(TEXT("Wheel_Tools")));
	const TRooted<UQPInteractWidget> window(make(TEXT("Window_Inventory")));
	const TRooted<UQPPopupWidget> popup(CastChecked<UQPPopupWidget>(make(TEXT("Popup_Message"))));
	const auto show = [&](UQPInteractWidget* widget, bool isOpen)
	{
		Ann.Do([&] { isOpen ? screen->AddInteractWidget(widget) : screen->RemoveInteractWidget(widget); });
		Bench.Step(2);
	};
	const auto press = [&](bool isHeld)
	{
		isHeld ? Ann.GetScreen().Press(EKeys::LeftMouseButton) : Ann.GetScreen().Release(EKeys::LeftMouseButton);
		Bench.Settle(8);
		return Exchange(SawLog, FString());
	};

	// Ann switches to the other saw while a round menu is open.
	show(wheel, true);
	own->Server_CycleHandEquipmentPressed(1);
	ASSERT_TRUE(IsShown(TEXT("scanner hat other saw ")));
	EXPECT_TRUE(own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)->IsMappingContextApplied());
	show(wheel, false);
	show(window, true);
	Ann.Do([&] { screen->SetPopup(popup); });
	EXPECT_EQ(press(true) + press(false), TEXT(""));
	Ann.Do([&] { screen->SetPopup(nullptr); });
	EXPECT_EQ(press(true) + press(false), TEXT("")) << "one is still open";
	show(window, false);
	EXPECT_EQ(press(true), TEXT("+"));
	AnnsBody->RagdollCharacter(true);
	EXPECT_EQ(press(false), TEXT("-")) << "also for those who fall";
}

TEST_F(Equipment, IsRestoredWhenThePlayerReturnsToTheBody)
{
	const TWeakObjectPtr<AQPBuildGun> gun = AnnsBody->GetBuildGun();
	AController* const player = AnnsBody->GetController();
	Bench.FindCopy(Ann, AnnsBody)->SetOverrideEquipment(Bench.FindCopy(Ann, AnnsBody->GetBuildGun()));
	ASSERT_TRUE(IsShown(TEXT("scanner hat gun ")));
	player->UnPossess();
	Bench.Settle();
	ASSERT_EQ(AnnsBody->GetActiveEquipments().Num(), 1) << "the hat stays on";
	EXPECT_TRUE(Bench.FindCopy(Ben, AnnsBody)->GetActiveEquipments()[0]->IsHidden());
	player->Possess(AnnsBody);
	EXPECT_TRUE(IsShown(TEXT("hat scanner saw ")));
	const TWeakObjectPtr<AQPEquipment> hat = AnnsBody->GetEquipmentInSlot(EEquipmentSlot::ES_HEAD);
	AnnsBody->Destroy();
	EXPECT_FALSE(gun.IsValid());
	EXPECT_FALSE(hat.IsValid());
}
