#include "AkAudioDevice.h"
#include "AkComponent.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Camera/PlayerCameraManager.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/Canvas.h"
#include "EngineUtils.h"
#include "Environment/QPProximitySubsystem.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/HUD.h"
#include "GameFramework/WorldSettings.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "Map/QPAttentionPingActor.h"
#include "Map/QPMapArea.h"
#include "Online/QPAdminInterface.h"
#include "Player/QPPlayerInput.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Settings/QPGameUserSettings.h"
#include "SignalrySubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"
#include "TemporaryFolder.h"
#include "Vehicles/QPVehicle.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "VisualRecords.h"

namespace
{
	class PlayerController : public FJoinedPlayersTest
	{
	};
}

TEST_F(PlayerController, RestoresKeptItemsWhenDeadPlayersRejoin)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const int32 carried = body->GetInventory()->GetNumItems(nullptr);
	EXPECT_GT(carried, 0);
	// Ann keeps the items that would have been dropped, in the slots from the sixth on, and more stones than one slot holds.
	constexpr int32 numStones = 5000;
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	body->mOnDeathCrateSpawned.AddLambda(
		[stone](EPlayerKeepInventoryMode, FInventoryToRespawnWith& kept, TArray<FInventoryStack>& dropped)
		{
			kept.mInventoryStacks.SetNum(5);
			kept.mInventoryStacks.Append(Exchange(dropped, TArray<FInventoryStack>()));
			kept.mInventoryStacks.Add(FInventoryStack(numStones, stone));
		});
	GetController(ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !body->IsAliveAndWell(); }));
	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_TRUE(body->GetTearOff());
	EXPECT_TRUE(body->GetInventory()->IsEmpty());

	Join(TEXT("Ann"));
	const AQPCharacterPlayer* const next = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	EXPECT_NE(next, body);
	int32 inCrates = 0;
	for (const AQPCrate* const crate : TActorRange<AQPCrate>(Bench.Server))
	{
		inCrates += crate->GetInventory()->GetNumItems(stone);
	}
	EXPECT_GT(inCrates, 0) << "stones that do not fit are not lost";
	EXPECT_EQ(next->GetInventory()->GetNumItems(nullptr), carried + numStones - inCrates);
	EXPECT_TRUE(next->GetInventory()->IsIndexEmpty(4));
	EXPECT_FALSE(next->GetInventory()->IsIndexEmpty(5));
}

TEST_F(PlayerController, AppliesKeepInventoryModeOnRespawn)
{
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	const TSubclassOf<UQPItemDescriptor> boots = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_SpringBoots"));
	const FNetMachine& ann = Join(TEXT("Ann"));
	const AQPCentralStorageSubsystem* const shared = AQPCentralStorageSubsystem::Get(Bench.Server);
	const auto getBody = [this] { return FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>(); };
	for (const EPlayerKeepInventoryMode mode : {EPlayerKeepInventoryMode::Keep_Nothing, EPlayerKeepInventoryMode::Keep_Equipment,
			 EPlayerKeepInventoryMode::Keep_Everything})
	{
		SCOPED_TRACE(int32(mode));
		getBody()->GetInventory()->Empty();
		getBody()->GetInventory()->AddStack(FInventoryStack(3, plate));
		getBody()->GetEquipmentSlot(EEquipmentSlot::ES_LEGS)->AddStack(FInventoryStack(1, boots));
		// Items in the upload inventory are still on their way to the shared storage.
		getBody()->GetUploadInventory()->AddStack(FInventoryStack(2, screw));
		FindOnServer(TEXT("Ann"))->SetKeepInventory(mode);
		const bool keepsAll = mode == EPlayerKeepInventoryMode::Keep_Everything;
		if (keepsAll)
		{
			// This time, Ann dies in a truck.
			AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
				LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(0, 1000, 100), FRotator::ZeroRotator);
			ASSERT_TRUE(truck->DriverEnter(getBody()));
			ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetPawn<AQPWheeledVehicle>() != nullptr; }));
		}
		GetController(ann)->Suicide();
		ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ann)->NeedRespawn(); }));
		ann.GetScreen().Tap(EKeys::E);
		ASSERT_TRUE(Bench.StepUntil(
			[&] { return GetBody(ann) && GetBody(ann)->IsAliveAndWell() && !GetController(ann)->IsRespawning(); }));
		EXPECT_EQ(getBody()->GetInventory()->GetNumItems(plate), keepsAll ? 3 : 0);
		EXPECT_EQ(
			getBody()->GetUploadInventory()->GetNumItems(screw) + shared->GetNumItemsFromCentralStorage(screw), keepsAll ? 2 : 0);
		EXPECT_EQ(getBody()->GetEquipmentSlot(EEquipmentSlot::ES_LEGS)->GetNumItems(boots),
			mode == EPlayerKeepInventoryMode::Keep_Nothing ? 0 : 1);
	}
}

TEST_F(PlayerController, UnequipsTheBuildGunWhenThePlayerLeaves)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	body->GetInventory()->Empty();
	const auto takes = [&](const FNetMachine& player, bool isTaken)
	{
		player.Do([&] { GetBody(player)->ToggleBuildGun(); });
		return Bench.StepUntil(
			[&] { return body->IsBuildGunEquipped() == isTaken && GetBody(player)->IsBuildGunEquipped() == isTaken; });
	};
	EXPECT_TRUE(takes(ann, true));
	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_FALSE(body->IsBuildGunEquipped());

	FNetMachine& again = Join(TEXT("Ann"));
	EXPECT_EQ(FindOnServer(TEXT("Ann"))->GetPawn(), body);
	EXPECT_FALSE(GetBody(again)->IsBuildGunEquipped());
	EXPECT_TRUE(takes(again, true));
	EXPECT_TRUE(takes(again, false));

	// The J key puts the gun away even if its menu showed customizations before the player began to dismantle.
	GetBody(again)->GetBuildGun()->SetMenuStateSection(EMenuStateSection::MSS_CUSTOMIZE, true);
	GetBody(again)->HotKeyDismantle();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(again)->IsBuildGunEquipped(); }));
	again.GetScreen().Tap(EKeys::J);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(again)->IsBuildGunEquipped(); }));
}

TEST_F(PlayerController, OnboardingStepsDisableInput)
{
	const FContentFolder steps(TEXT("/Steps/"));
	steps.Write(
		TEXT("Steps.json"), R"({ "Step_Land": { "type": "QPOnboardingStep", "mDisabledInputGate": { "mBuildGun": true } } })");
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPGameState::Find(Bench.Server)
		->GetTutorialIntroManager()
		->SetCurrentOnboardingStep(LoadObject<UQPOnboardingStep>(nullptr, TEXT("/Steps/Step_Land.Step_Land")));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetDisabledInputGate().mBuildGun; }));

	// Another script has changed the input gate meanwhile. A reset restores what the onboarding step demands.
	GetController(ann)->SetDisabledInputGate(FDisabledInputGate(true));
	GetController(ann)->ResetDisabledInputGate();
	EXPECT_TRUE(GetController(ann)->GetDisabledInputGate().mBuildGun);
	EXPECT_FALSE(GetController(ann)->GetDisabledInputGate().mJump);
}

TEST_F(PlayerController, DetectsNewlyDiscoveredMapAreas)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPPlayerState* const state = FindOnServer(TEXT("Ann"));
	struct FStep
	{
		double X;
		const TCHAR* Area;
		bool IsKnown;
	};
	const FStep steps[] = {{0, TEXT("Meadows"), false}, {-40000, TEXT("Heath"), false}, {0, TEXT("Meadows"), true}};
	for (const FStep& step : steps)
	{
		state->GetPawn()->SetActorLocation(FVector(step.X, 0, 100), false, nullptr, ETeleportType::TeleportPhysics);
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return UQPMapArea::GetAreaDisplayName(GetController(ann)->GetCurrentMapArea()).ToString() == step.Area; }));
		EXPECT_EQ(GetController(ann)->HasCurrentAreaBeenPreviouslyVisited(), step.IsKnown);
		Bench.Step(32);
	}
	EXPECT_EQ(state->GetPlayerVisitedAreas().Num(), 2);
	EXPECT_TRUE(AQPGameState::Find(Bench.Server)->IsMapAreaVisisted(GetController(ann)->GetCurrentMapArea()));

	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(-40000, 0, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(truck->DriverEnter(state->GetPawn<AQPCharacterPlayer>()));
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return UQPMapArea::GetAreaDisplayName(GetController(ann)->GetCurrentMapArea()).ToString() == TEXT("Heath"); }))
		<< "the area of a player who drives";
}

TEST_F(PlayerController, WindSoundDependsOnTheFallingSpeed)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const UAkComponent* const air = GetController(ann)->FindComponentByClass<UAkComponent>();
	const auto getWind = [air] { return FAkAudioDevice::Get()->GetParameter(TEXT("MoveWindSpeed"), air).Get(0.f); };
	EXPECT_TRUE(air->HasActiveEvents());
	FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(FVector(0, 0, 8000), false, nullptr, ETeleportType::TeleportPhysics);
	Bench.Step(96);
	// The sound comes from below her, and the wind is faster than she falls.
	EXPECT_GT(getWind(), 1.5 * GetBody(ann)->GetVelocity().Size());
	EXPECT_LT(air->GetComponentLocation().Z, GetBody(ann)->GetActorLocation().Z);
	EXPECT_TRUE(Bench.StepUntil([&] { return getWind() < 1; }));
}

TEST_F(PlayerController, SendsTheSpeedAchievementEventOnlyOnce)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	// Players do not fall this fast, but some buildings throw them.
	for (AQPCharacterPlayer* const body : {FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>(), GetBody(ann)})
	{
		body->LaunchCharacter(FVector(5000, 0, 500), true, true);
	}
	Bench.Settle(8);
	const auto isRecord = [](const USignalrySubsystem::FRecord& event)
	{ return event.Tag == QPGameplayEvents::SpeedTargetReachedForAchievement; };
	const USignalrySubsystem* const events = UGameInstance::GetSubsystem<USignalrySubsystem>(&ann.GetGameInstance());
	EXPECT_EQ(events->GetRecords().FilterByPredicate(isRecord).Num(), 1) << "one achievement for one throw";
}

TEST_F(PlayerController, DetectsABaseByTheNumberOfBuildings)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const AQPProximitySubsystem* const proximity = GetController(ann)->GetProximitySubsystem();
	EXPECT_EQ(proximity->GetAttachParentActor(), GetBody(ann));
	EXPECT_EQ(GetController(ann)->GetPresenceString(), TEXT("Exploring"));

	// The buildings stand on both sides of a border between two map regions.
	UClass* const type = LoadSample<AQPBuildable>(TEXT("Machines/Build_CraftingBench"));
	TArray<AActor*> buildings;
	for (const double x : {12100., 12400., 12700., 13000., 13300.})
	{
		buildings.Add(Bench.Server->SpawnActor<AQPBuildable>(type, FVector(x, 0, 0), FRotator::ZeroRotator));
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return proximity->IsNearBase(FVector(12450, 0, 0), 1000, 5, false); }));
	EXPECT_TRUE(proximity->IsNearBase(FVector(13000, 0, 0), 1000, 5, false));
	EXPECT_FALSE(proximity->IsNearBase(FVector(12450, 0, 0), 800, 5, false));
	FindOnServer(TEXT("Ann"))
		->GetPawn()
		->SetActorLocation(FVector(12000, 500, 100), false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetPresenceString() == TEXT("Building a base"); }));

	buildings[0]->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return !proximity->IsNearBase(FVector(12450, 0, 0), 1000, 5, false); }));
}

TEST_F(PlayerController, HandlesPingPhotoRespawnAndUseKeys)
{
	const auto tap = [this](const FNetMachine& client, const FKey& key)
	{
		client.GetScreen().Tap(key);
		Bench.Step(2);
	};
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPPlayerController* const controller = GetController(ann);

	// Ben sees where Ann points, and that it was Ann.
	controller->SetControlRotation(FRotator(-45, 0, 0));
	Bench.Step(2);
	tap(ann, EKeys::MiddleMouseButton);
	const AQPAttentionPingActor* seen = nullptr;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			TActorIterator<AQPAttentionPingActor> it(ben);
			seen = it ? *it : nullptr;
			return seen && seen->mOwningPlayerState;
		}));
	EXPECT_EQ(seen->mOwningPlayerState->GetPlayerName(), TEXT("Ann"));
	EXPECT_NEAR(seen->GetActorLocation().Z, 0, 1);
	EXPECT_GT(seen->GetActorLocation().X, GetBody(ann)->GetActorLocation().X + 50);
	ExpectOnScreen(Bench, ben, TEXT("Ann points at something"));

	// Ann can point as often as she likes, because only pings that are still there count.
	const auto isMarked = [this] { return bool(TActorIterator<AQPAttentionPingActor>(Bench.Server)); };
	for (int32 count = 0; count < 16; ++count)
	{
		tap(ann, EKeys::MiddleMouseButton);
		Bench.Step(3, 0.1f);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return !isMarked(); }, 10));
	tap(ann, EKeys::MiddleMouseButton);
	EXPECT_TRUE(Bench.StepUntil(isMarked));

	// Photo mode has its own keys. Until it ends, it also disables those of the build gun.
	FDisabledInputGate gate;
	gate.mHotbar = true;
	controller->SetDisabledInputGate(gate);
	tap(ann, EKeys::P);
	EXPECT_TRUE(controller->GetIsPhotoMode());
	EXPECT_TRUE(controller->GetDisabledInputGate().mBuildGun);
	EXPECT_EQ(controller->GetPhotoModeFOV(), 90);
	for (const auto& [turn, end] : {std::pair(1.f, controller->GetPhotoModeFOVMin()), {-1.f, controller->GetPhotoModeFOVMax()}})
	{
		for (int32 notch = 0; notch < 100; ++notch)
		{
			ann.GetScreen().TurnWheel(turn);
		}
		Bench.Step();
		EXPECT_EQ(controller->GetPhotoModeFOV(), end);
		EXPECT_EQ(controller->PlayerCameraManager->DefaultFOV, end);
	}
	controller->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsAliveAndWell() && !controller->GetIsPhotoMode(); }));
	EXPECT_FALSE(controller->GetDisabledInputGate().mBuildGun);
	EXPECT_TRUE(controller->GetDisabledInputGate().mHotbar);
	EXPECT_EQ(controller->PlayerCameraManager->DefaultFOV, 90);

	// For a dead player, the use key means "respawn".
	tap(ann, EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(ann) && GetBody(ann)->IsAliveAndWell() && !controller->IsRespawning(); }));
	EXPECT_TRUE(controller->FindComponentByClass<UAkComponent>()->HasActiveEvents())
		<< "Ann's client plays the sound of the wind again";
	EXPECT_FALSE(controller->GetDisabledInputGate().mHotbar);

	// After the respawn it means "use" again, even if a server script did not wait for the key.
	controller->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return controller->NeedRespawn(); }));
	Cast<AQPPlayerController>(FindOnServer(TEXT("Ann"))->GetOwningController())->StartRespawn();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(ann) && GetBody(ann)->IsAliveAndWell() && !controller->IsRespawning(); }));
	int32 numUses = 0;
	Bench.CountCalls(ann, TEXT("Server_OnUse"), numUses);
	tap(ann, EKeys::E);
	EXPECT_EQ(numUses, 1);
}

TEST_F(PlayerController, AppliesFovSensitivityAndHeadBobOptions)
{
	const FTemporarySavedDir saved;
	FNetMachine& ann = Join(TEXT("Ann"));
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	for (const float value : {2.f, 1.f})
	{
		options->SetFloatOptionValue(TEXT("QP.MouseSensitivity"), value);
		options->SetFloatOptionValue(TEXT("QP.FOV"), 60 + 30 * value);
		EXPECT_EQ(GetController(ann)->GetMouseSensitivity(), value);
		EXPECT_EQ(GetController(ann)->PlayerCameraManager->DefaultFOV, 60 + 30 * value);
		EXPECT_EQ(NewObject<UQPPlayerInput>(GetController(ann))->GetMouseSensitivityY(), value) << "in the next world";

		options->SetFloatOptionValue(TEXT("QP.HeadBobScale"), value / 4);
		options->ApplyChanges();
		const auto isBobbing = [&]
		{
			GetBody(ann)->AddMovementInput(FVector::ForwardVector);
			return VisualRecords::Get(EVisualRecord::CameraAnimation)
				.ContainsByPredicate([value](const FVisualRecord& step) { return step.Values[1] == value / 4; });
		};
		EXPECT_TRUE(Bench.StepUntil(isBobbing)) << value;
	}
}

TEST_F(PlayerController, ReplicatesThePrivilegeLevelOnADedicatedServer)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	EXPECT_FALSE(GetController(ann)->IsConnectedToDedicatedServer());
	FindOnServer(TEXT("Ann"))->GetOwningController()->SetDSPrivilegeLevel(EPrivilegeLevel::Administrator);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(ann)->IsConnectedToDedicatedServer(); }));
	EXPECT_EQ(GetController(ann)->GetDSPrivilegeLevel(), EPrivilegeLevel::Administrator);
}

TEST_F(PlayerController, ShowsRespawnStateInDebugText)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AHUD* const hud = GetController(ann)->GetHUD();
	hud->ShowDebug(TEXT("Respawning"));
	const auto read = [&]
	{
		Bench.Step();
		return FString::JoinBy(hud->DebugCanvas->GetTexts(), TEXT("\n"), [](const FCanvasText& line) { return line.Text; });
	};
	const FString text = read();
	const FString place = GetBody(ann)->GetActorLocation().ToCompactString();
	EXPECT_TRUE(
		text.Contains(TEXT("Respawning: 0\nLevel Streaming Complete: 1\nClient Subsystems Valid: 1\nPawn Location: ") + place))
		<< text;
	EXPECT_TRUE(text.Contains(TEXT("Streaming Source Location: X="))) << text;

	AQPVehicle* const truck = Bench.Server->SpawnActor<AQPVehicle>(
		LoadSample<AQPVehicle>(TEXT("Vehicles/Build_Truck")), FVector(500, 0, 100), FRotator::ZeroRotator);
	truck->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>());
	EXPECT_TRUE(Bench.StepUntil([&] { return read().Contains(TEXT("Vehicle Driven: Build_Truck")); })) << read();
}

TEST_F(PlayerController, OnlyAdminsCanUseTheAdminCommand)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPPlayerController* const controller = GetController(ann);
	AGameSession* const session = Bench.Server->GetAuthGameMode()->GameSession;
	float speed = 1.f;
	for (const bool isAdmin : {false, true, false})
	{
		APlayerController* const onServer = FindOnServer(TEXT("Ann"))->GetOwningController();
		isAdmin ? session->AddAdmin(onServer) : session->RemoveAdmin(onServer);
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return GetState(ann)->IsServerAdmin() == isAdmin && IsValid(controller->GetAdminInterface()) == isAdmin; }));
		const int32 numAnswers = controller->GetShownMessages().Num();
		controller->ConsoleCommand(TEXT("Admin slomo"));
		// The client's own check must not matter, so this call goes straight to the server.
		controller->Server_Admin(TEXT("slomo"));
		Bench.Settle(8);
		const TArray<FString>& answers = controller->GetShownMessages();
		EXPECT_EQ(answers.Num() - numAnswers, isAdmin ? 2 : 1);
		EXPECT_EQ(answers.Last() == TEXT("Only admins can do that"), !isAdmin);

		// The speed of the client's own clock comes from the server.
		speed = isAdmin ? 2.f : speed;
		controller->ConsoleCommand(TEXT("Admin slomo 2"));
		Bench.Settle(8);
		controller->ConsoleCommand(TEXT("slomo 4"));
		EXPECT_EQ(controller->GetWorld()->GetWorldSettings()->GetEffectiveTimeDilation(), speed);
	}
}

TEST(Hosts, CanRespawnAndBeRevived)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false});
	AQPPlayerController* const controller = Cast<AQPPlayerController>(bench.Server.GetController());
	const auto isAlive = [controller]
	{ return !controller->NeedRespawn() && !controller->IsRespawning() && controller->GetControlledCharacter(); };
	EXPECT_TRUE(bench.StepUntil(isAlive));
	// Server scripts may also respawn a living player.
	for (const bool isDead : {false, true})
	{
		const TWeakObjectPtr<APawn> body = controller->GetPawn();
		if (isDead)
		{
			controller->Suicide();
			EXPECT_TRUE(bench.StepUntil([controller] { return controller->NeedRespawn(); }));
		}
		controller->StartRespawn();
		EXPECT_TRUE(bench.StepUntil(isAlive));
		EXPECT_FALSE(body.IsValid());
	}
	EXPECT_TRUE(controller->IsProtectedFromDamage());
	EXPECT_TRUE(bench.StepUntil([controller] { return !controller->IsProtectedFromDamage(); }, 6));

	controller->Suicide();
	EXPECT_TRUE(controller->IsMoveInputIgnored());
	controller->GetPawn<AQPCharacterPlayer>()->RevivePlayerWithFullHealth();
	EXPECT_TRUE(bench.StepUntil(isAlive));
	EXPECT_FALSE(controller->IsMoveInputIgnored()) << "a friend has helped the host up";
}

TEST(Hosts, OnlyTheHostCanUseGiveItemCommands)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false});
	FLogCapture output;
	FNetMachine& guest = bench.AddClient(TEXT("?Name=Ben"));
	for (FNetMachine* const machine : {&bench.Server, &guest})
	{
		AQPPlayerController* const player = Cast<AQPPlayerController>(machine->GetController());
		EXPECT_TRUE(bench.StepUntil([player] { return player->GetPawn<AQPCharacterPlayer>() && !player->IsRespawning(); }));
		const UQPInventoryComponent* const pockets = player->GetPawn<AQPCharacterPlayer>()->GetInventory();
		const int32 before = pockets->GetNumItems(nullptr);
		for (const TCHAR* const gift : {TEXT("GiveItemSingle /Game/Items/Desc_IronPlate.Desc_IronPlate_C 5"),
				 TEXT("GiveItemStacks /Game/Items/Desc_IronPlate.Desc_IronPlate_C 1")})
		{
			machine->Do([&] { EXPECT_TRUE(player->CallFunctionByNameWithArguments(gift, output, nullptr, true)); });
		}
		bench.Settle(16);
		EXPECT_EQ(pockets->GetNumItems(nullptr) > before + 5, machine == &bench.Server);
	}
}
