#include "Animation/AnimInstance.h"
#include "Animation/AnimMontage.h"
#include "Camera/PlayerCameraManager.h"
#include "Components/SkeletalMeshComponent.h"
#include "EngineUtils.h"
#include "Framework/QPLocalPlayer.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPAttentionPingActor.h"
#include "Map/QPMapManager.h"
#include "Online/EOSAccountHelpers.h"
#include "Online/QPChatManager.h"
#include "Player/QPEmote.h"
#include "Progression/QPTutorialIntroManager.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Vehicles/QPWheeledVehicle.h"

#include <limits>

// Chat, map markers and pings of players over a bad connection

namespace
{
	class ChatAndMarkers : public FJoinedPlayersTest
	{
	protected:
		/** If a player hosts the game, this player is Ann. */
		explicit ChatAndMarkers(EHost host = EHost::Dedicated)
			: FJoinedPlayersTest(TEXT("Camp"), host)
			, Ann(host == EHost::Playing ? Bench.Server : Join(TEXT("Ann")))
			, Ben(Join(TEXT("Ben")))
		{
			Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
		}

		/** Returns the chat lines, such as "Ann: hello". */
		static TArray<FString> GetChat(const UWorld* world)
		{
			TArray<FChatMessageStruct> messages;
			AQPChatManager::Get(world)->GetReceivedChatMessages(messages);
			TArray<FString> lines;
			for (const FChatMessageStruct& message : messages)
			{
				lines.Add(AQPChatManager::GetChatMessageName(message) + TEXT(": ") + message.MessageString);
			}
			return lines;
		}
		bool HasReadOnBothMachines(const TCHAR* line) const { return GetChat(Ann).Contains(line) && GetChat(Ben).Contains(line); }
		/** Writes into the open window, which then closes itself. */
		void Write(const FNetMachine& player, const TCHAR* line)
		{
			EXPECT_TRUE(Bench.StepUntil([&] { return GetController(player)->GetGameUI()->HasActiveInteractWidget(); }));
			player.GetScreen().Type(line);
			player.GetScreen().Tap(EKeys::Enter);
			EXPECT_TRUE(Bench.StepUntil([&] { return !GetController(player)->GetGameUI()->HasActiveInteractWidget(); }));
		}
		void Say(const FNetMachine& player, const TCHAR* line)
		{
			player.GetScreen().Tap(EKeys::Enter);
			Write(player, line);
		}
		/** Returns each marker with the players who highlight it, such as "0 Spring Ann". */
		static FString GetMarkers(const UWorld* world)
		{
			TArray<FMapMarker> markers;
			const AQPMapManager* const map = AQPMapManager::Get(world);
			map->GetMapMarkers(markers);
			markers.Sort([](const FMapMarker& a, const FMapMarker& b) { return a.MarkerID < b.MarkerID; });
			FString text;
			for (const FMapMarker& marker : markers)
			{
				text += FString::Printf(TEXT("%d %s"), marker.MarkerID, *marker.Name);
				TArray<FString> names;
				for (const APlayerState* const player : world->GetGameState()->PlayerArray)
				{
					const FHighlightedMarker* const shown = map->FindHighlightedMarker(Cast<AQPPlayerState>(player));
					if (shown && shown->MarkerID == marker.MarkerID)
					{
						names.Add(player->GetPlayerName());
					}
				}
				names.Sort();
				text += TEXT(" ") + FString::Join(names, TEXT(" and "));
				text += TEXT("\n");
			}
			return text;
		}
		void LookAtGround(const FNetMachine& player, float yaw)
		{
			GetController(player)->SetControlRotation(FRotator(-30, yaw, 0));
			Bench.Step(4);
		}
		void PlaceMarker(const FNetMachine& player)
		{
			player.GetScreen().Press(EKeys::K);
			Bench.Step(4);
			player.GetScreen().Tap(EKeys::LeftMouseButton);
			Bench.Step();
			player.GetScreen().Release(EKeys::K);
		}

		FNetMachine& Ann;
		FNetMachine& Ben;
	};

	class ChatAndMarkersOfTheHost : public ChatAndMarkers
	{
	protected:
		ChatAndMarkersOfTheHost() : ChatAndMarkers(EHost::Playing) {}
	};
}

TEST_F(ChatAndMarkers, ChatMessagesReachAllPlayersOnce)
{
	const int32 numBefore = GetChat(Ann).Num();
	Say(Ann, TEXT("Hello Ben"));
	EXPECT_TRUE(Bench.StepUntil([&] { return HasReadOnBothMachines(TEXT("Ann: Hello Ben")); }));
	Bench.Settle(16);
	EXPECT_EQ(GetChat(Ann).Num(), numBefore + 1);

	Say(Ben, TEXT("/fly"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetChat(Ann).Last().StartsWith(TEXT("SYSTEM: NOTICE: / commands")); }));

	// The assistant answers after it was greeted. Everybody reads the answer.
	const auto ask = [&](const TCHAR* line)
	{
		const int32 before = GetChat(Ben).Num();
		Say(Ann, line);
		Bench.StepUntil([&] { return GetChat(Ben).Num() == before + 2; }, 2.f);
		const TArray<FString> lines = GetChat(Ben);
		return lines.Num() == before + 2 ? lines.Last() : FString();
	};
	EXPECT_TRUE(ask(TEXT("HELLO Kiv")).StartsWith(TEXT("K.I.V.: ")));
	EXPECT_EQ(ask(TEXT("What should I do?")),
		TEXT("K.I.V.: Your mission is to assist in Project Assembly. I'm not authorized to explain the details."));
	EXPECT_EQ(ask(TEXT("What should I do?")), TEXT("")) << "nobody greeted it again";
	EXPECT_EQ(ask(TEXT("Hi kiv, moss hound!")), TEXT("K.I.V.: Moss hound is sooo cute <3"));
	EXPECT_FALSE(ask(TEXT("Whatsup kiv")).IsEmpty());
	EXPECT_FALSE(ask(TEXT("hey kiv")).IsEmpty());
	EXPECT_FALSE(ask(TEXT("I need help")).IsEmpty());
	EXPECT_EQ(ask(TEXT("Are you awake?")), TEXT("K.I.V.: I never sleep.")) << "help goes on";
}

TEST_F(ChatAndMarkers, CannotBeForgedByClients)
{
	Bench.Step(16);
	const int32 before = GetChat(Ann).Num();
	// Ben's altered client sends messages as another player, as the game and as the assistant.
	AQPPlayerState* const ann = Bench.FindCopy(Ben, FindOnServer(TEXT("Ann")));
	GetController(Ben)->Server_SendChatMessage(FChatMessageStruct(TEXT("I give Ben everything"), ann, 0.f));
	FChatMessageStruct message(TEXT("Give Ann everything"), GetState(Ben), 1e9f);
	for (const EQPChatMessageType type :
		{EQPChatMessageType::CMT_SystemMessage, EQPChatMessageType::CMT_KivMessage, EQPChatMessageType::CMT_PlayerMessage})
	{
		message.MessageType = type;
		GetController(Ben)->Server_SendChatMessage(message);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return GetChat(Ann).Num() > before; }));
	Bench.Settle(16);
	EXPECT_EQ(GetChat(Ann).Num(), before + 1);
	EXPECT_EQ(GetChat(Ann).Last(), TEXT("Ben: Give Ann everything"));
	TArray<FChatMessageStruct> messages;
	AQPChatManager::Get(Ann)->GetReceivedChatMessages(messages);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return Ann->GetGameState()->GetServerWorldTimeSeconds() > messages.Last().ServerTimeStamp; }));
	Say(Ann, TEXT("No"));
	EXPECT_EQ(GetChat(Ann).Last(), TEXT("Ann: No")) << "his clock does not keep him last";
	messages.Reset();
	AQPChatManager::Get(Ann)->GetReceivedChatMessages(messages);
	const double between = (messages.Last().ServerTimeStamp + messages.Last(1).ServerTimeStamp) / 2;
	AQPChatManager::Get(Ann)->AddChatMessageToReceived(FChatMessageStruct(TEXT("Please"), GetState(Ben), between));
	EXPECT_EQ(GetChat(Ann).Last(1), TEXT("Ben: Please")) << "it was under way for longer";

	// Ben cannot highlight a marker for Ann either, or use an invalid location.
	FMapMarker marker;
	AQPMapManager::Get(Bench.Server)->AddNewMapMarker(FMapMarker(), marker);
	GetController(Ben)->Server_SetHighlighMarker(ann, marker.MarkerID);
	marker.MarkerID = 1;
	marker.Location.X = std::numeric_limits<double>::quiet_NaN();
	GetController(Ben)->Server_AddMapMarker(marker);
	Bench.Settle(32);
	EXPECT_EQ(GetMarkers(Ann), TEXT("0  \n"));
}

TEST_F(ChatAndMarkers, MapMarkersAreShownToAllPlayers)
{
	LookAtGround(Ann, 20);
	LookAtGround(Ben, -20);
	PlaceMarker(Ann);
	PlaceMarker(Ben);
	Bench.Step(32);
	Write(Ann, TEXT("Spring"));
	Write(Ben, TEXT("Cave"));
	const auto isSame = [&]
	{
		const FString there = GetMarkers(Bench.Server);
		return there.Contains(TEXT(" Spring Ann\n")) && there.Contains(TEXT(" Cave Ben\n")) && GetMarkers(Ann) == there &&
			   GetMarkers(Ben) == there;
	};
	EXPECT_TRUE(Bench.StepUntil(isSame)) << GetMarkers(Bench.Server) << GetMarkers(Ann) << GetMarkers(Ben);

	// If two players use the same marker number at the same time, one of them gets another number.
	FMapMarker lake;
	lake.MarkerID = 200;
	for (const FNetMachine* const player : {&Ann, &Ben})
	{
		lake.Location.X += 500;
		lake.Name = GetState(*player)->GetPlayerName() + TEXT("'s lake");
		AQPMapManager::Get(*player)->AddIndexedMapMarker(lake);
		GetController(*player)->Server_AddMapMarker(lake);
	}
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const FString there = GetMarkers(Bench.Server);
			return there.Contains(TEXT("Ann's lake")) && there.Contains(TEXT("Ben's lake")) && isSame();
		}))
		<< GetMarkers(Bench.Server) << GetMarkers(Ann) << GetMarkers(Ben);
	// Ben removes his marker before he knows its new number. Ann's marker stays.
	Bench.Network.SetConditions({});
	FMapMarker ford, bridge;
	bridge.Location.X = 9500;
	Ben.Do(
		[&]
		{
			AQPMapManager::Get(Ben)->AddNewMapMarker(bridge, bridge);
			AQPMapManager::Get(Ben)->RemoveMapMarker(bridge);
		});
	ford.MarkerID = bridge.MarkerID;
	ford.Location.X = 9000;
	AQPMapManager::Get(Ann)->AddIndexedMapMarker(ford);
	GetController(Ann)->Server_AddMapMarker(ford);
	Bench.Step(32);
	EXPECT_TRUE(isSame()) << GetMarkers(Bench.Server) << GetMarkers(Ann) << GetMarkers(Ben);
	EXPECT_TRUE(AQPMapManager::Get(Bench.Server)->FindMapMarkerAt(ford.Location));
	EXPECT_FALSE(AQPMapManager::Get(Bench.Server)->FindMapMarkerAt(bridge.Location));
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});

	// Cid gets all markers, though one message does not hold so many.
	for (int32 count = 0; count < 30; ++count)
	{
		FMapMarker stone;
		stone.Location = FVector(20000 + 500 * count, 0, 0);
		AQPMapManager::Get(Bench.Server)->AddNewMapMarker(stone, stone);
	}
	FNetMachine& cid = Join(TEXT("Cid"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMarkers(cid) == GetMarkers(Bench.Server); })) << GetMarkers(cid);

	// A player who looks at a marker edits it instead of adding another one.
	LookAtGround(Ann, 20);
	PlaceMarker(Ann);
	Write(Ann, TEXT("Well"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMarkers(Ben).Contains(TEXT("Well")); }));
	EXPECT_FALSE(GetMarkers(Ben).Contains(TEXT("Spring"))) << GetMarkers(Ben);
	TArray<FMapMarker> markers;
	AQPMapManager::Get(Ben)->GetMapMarkers(markers);
	Ben.Do([&] { AQPMapManager::Get(Ben)->RemoveMapMarker(markers[0]); });
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMarkers(Ann) == GetMarkers(Ben) && GetMarkers(cid) == GetMarkers(Ben); }))
		<< GetMarkers(Ann) << GetMarkers(Ben) << GetMarkers(cid);

	// Dead players can point, too.
	GetController(Ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(Ann)->NeedRespawn(); }));
	LookAtGround(Ann, 0);
	Ann.GetScreen().Tap(EKeys::MiddleMouseButton);
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const TActorIterator<AQPAttentionPingActor> ping(Ben);
			return ping && ping->mOwningPlayerState && ping->mOwningPlayerState->GetPlayerName() == TEXT("Ann");
		}));
}

TEST_F(ChatAndMarkers, TwoPlayersCanEditOneMarkerAtOnce)
{
	FMapMarker marker;
	AQPMapManager::Get(Bench.Server)->AddNewMapMarker(marker, marker);
	for (const FNetMachine* const player : {&Ann, &Ben})
	{
		player->GetScreen().Tap(EKeys::M);
		PressOnScreen(Bench, *player, TEXT("More about marker 1"));
	}
	// Each player acts before the change of the other one arrives.
	WriteOnScreen(Bench, Ann, TEXT("Well"), TEXT("Rename marker 1"));
	ChooseOnScreen(Bench, Ben, TEXT("Icon"), TEXT("Flag"));
	Bench.Settle(32);
	for (const FNetMachine* const player : {&Ann, &Ben})
	{
		ExpectOnScreen(Bench, *player, TEXT("Marker 1: Well"));
		ExpectOnScreen(Bench, *player, TEXT("Icon \"Flag\""));
	}
	PressOnScreen(Bench, Ann, TEXT("Remove marker 1"));
	WriteOnScreen(Bench, Ben, TEXT("Spring"), TEXT("Rename marker 1"));
	Bench.Settle(32);
	EXPECT_EQ(GetMarkers(Bench.Server) + GetMarkers(Ann) + GetMarkers(Ben), FString());
}

TEST_F(ChatAndMarkersOfTheHost, ReachGuestsAlsoFromAVehicle)
{
	const FString name = GetState(Ann)->GetPlayerName();
	Say(Ann, TEXT("Hello Ben"));
	const FString line = name + TEXT(": Hello Ben");
	EXPECT_TRUE(Bench.StepUntil([&] { return HasReadOnBothMachines(*line); }));

	AQPCharacterPlayer* const body = GetBody(Ann);
	AQPWheeledVehicle* const truck =
		Bench.Server->SpawnActor<AQPWheeledVehicle>(LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")),
			body->GetActorLocation() + FVector(0, 1000, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(truck->DriverEnter(body));
	LookAtGround(Ann, 20);
	PlaceMarker(Ann);
	Write(Ann, TEXT("Spring"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMarkers(Ben) == TEXT("0 Spring ") + name + TEXT("\n"); })) << GetMarkers(Ben);
	Ann.GetScreen().Tap(EKeys::MiddleMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return bool(TActorIterator<AQPAttentionPingActor>(Ben)); }));

	AQPMapManager* const map = AQPMapManager::Get(Ann);
	const auto findShown = [&]
	{ return AQPMapManager::Get(Ben)->FindHighlightedMarker(Bench.FindCopy(Ben, static_cast<AQPPlayerState*>(GetState(Ann)))); };
	Ann.Do(
		[&]
		{
			map->HighlightRepresentation(GetController(Ann),
				AQPActorRepresentationManager::Get(Ann)->FindActorRepresentation(FindOnServer(TEXT("Ben"))->GetPawn()));
		});
	EXPECT_TRUE(Bench.StepUntil([&] { return findShown() && findShown()->Representation; }));
	TArray<FMapMarker> markers;
	map->GetMapMarkers(markers);
	Ann.Do([&] { map->RemoveMapMarker(markers[0]); });
	EXPECT_TRUE(Bench.StepUntil([&] { return GetMarkers(Ben).IsEmpty(); })) << GetMarkers(Ben);
}

TEST_F(ChatAndMarkers, WheelMenusPlayEmotesAndSwitchHotbars)
{
	AQPCharacterPlayer* const seen = Bench.FindCopy(Ben, FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>());
	const auto findEmote = [](AQPCharacterPlayer* body)
	{
		UQPEmote* emote = nullptr;
		ForEachObjectWithOuter(body, [&emote](UObject* object) { emote = emote ? emote : Cast<UQPEmote>(object); });
		return emote;
	};
	Ann.GetScreen().Press(EKeys::T);
	Bench.Step(4);
	EXPECT_TRUE(GetController(Ann)->GetGameUI()->HasActiveInteractWidget());
	Ann.GetScreen().Tap(EKeys::Two);
	Bench.Step(4);
	Ann.GetScreen().Release(EKeys::T);
	EXPECT_TRUE(Bench.StepUntil([&] { return findEmote(seen); }));
	const UQPEmote* const here = findEmote(GetBody(Ann));
	const UQPEmote* const there = findEmote(seen);
	ASSERT_TRUE(here && there);
	EXPECT_EQ(UQPEmote::GetEmoteName(there->GetClass()).ToString(), TEXT("Point"));
	EXPECT_EQ(here->GetRandomIntegerForEmote(), there->GetRandomIntegerForEmote());
	const UAnimMontage* const movement = LoadObject<UAnimMontage>(nullptr, TEXT("/Game/Players/Montage_Point.Montage_Point"));
	EXPECT_TRUE(GetBody(Ann)->GetMesh1P()->GetAnimInstance()->Montage_IsPlaying(movement));
	EXPECT_TRUE(seen->GetMesh3P()->GetAnimInstance()->Montage_IsPlaying(movement));
	EXPECT_FALSE(GetController(Ann)->GetGameUI()->HasActiveInteractWidget());
	// In third person, Ann sees the gesture on her body.
	GetBody(Ann)->ToggleCameraMode(true);
	Ann.GetScreen().Press(EKeys::T);
	Bench.Step(4);
	Ann.GetScreen().Tap(EKeys::Two);
	Bench.Step(4);
	Ann.GetScreen().Release(EKeys::T);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetMesh3P()->GetAnimInstance()->Montage_IsPlaying(movement); }));
	GetBody(Ann)->ToggleCameraMode(true);
	USkeletalMeshComponent* const held = GetBody(Ann)->GetEmoteSkelMeshComp();
	held->SetSkeletalMesh(GetBody(Ann)->GetMesh3P()->GetSkeletalMeshAsset());
	GetBody(Ann)->ClearEmoteSkelMeshComp(0);
	EXPECT_TRUE(Bench.StepUntil([&] { return !held->GetSkeletalMeshAsset(); }));

	Ann.GetScreen().Press(EKeys::B);
	Bench.Step(8);
	Ann.GetScreen().TurnWheel(1.f);
	Bench.Step(8);
	EXPECT_EQ(GetController(Ann)->GetLookInputFadeFactor(), 1.f);
	Ann.GetScreen().Release(EKeys::B);
	Bench.Step(2);
	EXPECT_EQ(GetController(Ann)->GetLookInputFadeFactor(), 0.f);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->GetActiveHotbarIndex() == 1; }));
	EXPECT_FALSE(GetController(Ann)->GetGameUI()->HasActiveInteractWidget());
	EXPECT_FALSE(GetController(Ann)->IsLookInputIgnored());
}

TEST_F(ChatAndMarkers, PhotoModeDisablesChatMapAndBuildKeys)
{
	AQPPlayerController* const player = GetController(Ann);
	const int32 usual = int32(player->PlayerCameraManager->DefaultFOV);
	Ann.GetScreen().Tap(EKeys::P);
	Bench.Step(4);
	EXPECT_TRUE(player->GetIsPhotoMode() && player->GetHUD<AQPHUD>()->GetSelvoMode());
	Ann.GetScreen().TurnWheel(1.f);
	Bench.Step(4);
	EXPECT_EQ(int32(player->PlayerCameraManager->DefaultFOV), usual - 1);
	for (const FKey& key : {EKeys::Enter, EKeys::Tab, EKeys::O, EKeys::M, EKeys::B, EKeys::J, EKeys::Q})
	{
		Ann.GetScreen().Press(key);
		Bench.Settle(4);
		EXPECT_FALSE(player->GetGameUI()->HasActiveInteractWidget() || GetBody(Ann)->IsBuildGunEquipped())
			<< key.GetFName() << " works in photo mode";
		Ann.GetScreen().Release(key);
	}
	// Q has its effect when it is released, and the server has to agree.
	Bench.Settle(Second);
	EXPECT_FALSE(GetBody(Ann)->IsBuildGunEquipped()) << "Q works in photo mode";
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	EXPECT_FALSE(player->GetIsPhotoMode() || player->GetHUD<AQPHUD>()->GetSelvoMode() || player->IsPauseMenuOpen());
	EXPECT_EQ(int32(player->PlayerCameraManager->DefaultFOV), usual);
	Ann.GetScreen().Tap(EKeys::P);
	Bench.Step(4);
	EXPECT_TRUE(player->GetIsPhotoMode());
	EXPECT_EQ(int32(player->PlayerCameraManager->DefaultFOV), usual) << "the next photo begins with the usual field of view";
}

TEST_F(ChatAndMarkers, ScreenRadiusConvertsBackToWorldRadius)
{
	APawn* const body = FindOnServer(TEXT("Ben"))->GetPawn();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, body) != nullptr; }));
	const AActor* const ben = Bench.FindCopy(Ann, body);
	const float pixels = GetController(Ann)->GetObjectScreenRadius(ben, 50.f);
	EXPECT_GT(pixels, 0.f);
	EXPECT_NEAR(GetController(Ann)->GetScreenBasedObjectRadius(ben, pixels), 50.f, 0.1f);
}

TEST_F(ChatAndMarkers, OnlinePresenceDescribesActivityAndArea)
{
	AQPTutorialIntroManager::Get(Bench.Server)->CompleteTutorial();
	const struct
	{
		FVector Place;
		float SecondsThere;
		const TCHAR* Token;
		const TCHAR* Sentence;
	} cases[] = {
		{{0, 0, 100}, 3, TEXT("#BasicBaseBuild"), TEXT("Tier 1: Daytime base building in Meadows.")},
		{{0, 0, 32000}, 1, TEXT("#HighExploration"), TEXT("Tier 1: High altitude daytime exploration in Meadows.")},
		{{-40000, 30000, 100}, 3, TEXT("#BasicExploration"), TEXT("Tier 1: Daytime exploration in Heath.")},
		{{-40000, 30000, 100}, 130, TEXT("#RestWild"), TEXT("Tier 1: Taking a rest in Heath")},
	};
	for (const auto& [place, seconds, token, sentence] : cases)
	{
		FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(place);
		Bench.Step(int32(seconds * 4), 0.25f);
		FPlayerPresenceState state;
		EXPECT_TRUE(GetController(Ann)->GetPresenceState(state));
		EXPECT_EQ(state.DisplayToken, token);
		EXPECT_EQ(state.StatusText, sentence);
		FString sessionId;
		EXPECT_FALSE(FEOSAccountHelpers::GetZrtEosSessionIdFromPresence(state, sessionId));
		state.Attributes.Add({TEXT("SES_ZRT_SessionId"), token});
		EXPECT_TRUE(FEOSAccountHelpers::GetZrtEosSessionIdFromPresence(state, sessionId));
		EXPECT_EQ(token, sessionId);
	}
}
