#include "AkComponent.h"
#include "Core/TestHooks.h"
#include "Interface/QPGameUI.h"
#include "Inventory/QPInventoryComponent.h"
#include "ProgressingPlayers.h"
#include "Progression/QPAudioMessage.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPMessage.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPUnlockSubsystem.h"
#include "UObject/Class.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	/** Mara and the office send messages to the players of the sample game. */
	class Story : public FProgressingPlayersTest
	{
	protected:
		void Find(const TCHAR* player, const TCHAR* item) const
		{
			AQPStatisticsSubsystem::Get(Bench.Server)
				->Stat_ItemsPickedUp(LoadSample<UQPItemDescriptor>(item), FindOnServer(player), 1);
		}
		FString GetPlaying(const FNetMachine& client) const
		{
			const UQPGameUI* const screen = GetController(client)->GetGameUI();
			const UQPAudioMessage* const playing = screen ? screen->GetActiveAudioMessage() : nullptr;
			return playing ? playing->GetMessage()->GetName() : FString();
		}
		/** Waits for silence, and returns all messages that the player has heard so far. */
		FString Listen(const FNetMachine& client)
		{
			Bench.Settle(16);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(client).IsEmpty(); }, 30.f));
			Bench.Settle(16);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(client).IsEmpty(); }, 30.f));
			TArray<FString> names;
			for (const UQPMessage* const message : GetState(client)->GetPlayedMessages())
			{
				names.Add(message->GetName());
			}
			return FString::Join(names, TEXT(" "));
		}
	};
}

TEST_F(Story, MessagesPlayOnceForTheirPlayers)
{
	{
		const FLogCapture log(FLogCapture::ELines::All);
		Find(TEXT("Ann"), TEXT("Items/Desc_IronOre"));
		EXPECT_TRUE(log.Contains(TEXT("- Message_FirstOre"))) << "the log tells authors which messages an event triggers";
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(Ann) == TEXT("Message_FirstOre"); }));
	Find(TEXT("Ben"), TEXT("Items/Desc_OldRelic"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(Ben) == TEXT("Message_Relic"); }));
	EXPECT_EQ(GetPlaying(Ann), TEXT("Message_FirstOre")) << "one after the other";
	EXPECT_EQ(Listen(Ann), TEXT("Message_FirstOre Message_Relic"));
	EXPECT_EQ(Listen(Ben), TEXT("Message_Relic"));
	const TArray<TSubclassOf<UQPItemDescriptor>> finds =
		AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->GetScannableObjects(GetBody(Ann));
	EXPECT_TRUE(finds.Contains(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_OldRelic")))) << "the message unlocks it";

	// A player who joins later does not get old news, but does get the message for his own first ore.
	FNetMachine& cleo = Join(TEXT("Cleo"));
	Find(TEXT("Ann"), TEXT("Items/Desc_OldRelic"));
	Bench.Settle(16);
	EXPECT_EQ(GetPlaying(Ann) + GetPlaying(cleo), TEXT("")) << "both know it";
	// No message tells of containers.
	AQPStatisticsSubsystem::Get(Bench.Server)
		->Stat_ActorBuilt(LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), FindOnServer(TEXT("Ann")), 1);
	Find(TEXT("Cleo"), TEXT("Items/Desc_IronOre"));
	EXPECT_EQ(Listen(cleo), TEXT("Message_Relic Message_FirstOre"));
	EXPECT_EQ(Listen(Ann), TEXT("Message_FirstOre Message_Relic"));
}

TEST_F(Story, MessagesCanBeSkippedLineByLine)
{
	const auto getLine = [&]
	{
		const UQPAudioMessage* const playing = GetController(Ann)->GetGameUI()->GetActiveAudioMessage();
		return playing ? playing->GetCurrentSubtitle().Subtitle.ToString() : FString();
	};
	// She finds the second ore before her client can report the first message as heard.
	Find(TEXT("Ann"), TEXT("Items/Desc_IronOre"));
	Find(TEXT("Ann"), TEXT("Items/Desc_IronOre"));
	const FArrayProperty* const unheard =
		FindFProperty<FArrayProperty>(AQPStorySubsystem::StaticClass(), TEXT("mUnheardMessages"));
	EXPECT_EQ(1, FScriptArrayHelper(unheard, unheard->ContainerPtrToValuePtr<void>(AQPStorySubsystem::Get(Bench.Server))).Num())
		<< "Otherwise, saves could grow without limit";
	EXPECT_TRUE(Bench.StepUntil([&] { return getLine() == TEXT("You have found ore."); }));
	Ann.GetScreen().Press(EKeys::BackSpace);
	Bench.Step(2);
	Ann.GetScreen().Release(EKeys::BackSpace);
	EXPECT_TRUE(Bench.StepUntil([&] { return getLine() == TEXT("You need it to make iron."); }, 0.5f));
	const auto isTalking = [&]
	{
		bool isHeard = false;
		GetBody(Ann)->ForEachComponent<UAkComponent>(
			false, [&](const UAkComponent* sound) { isHeard |= sound->HasActiveEvents(); });
		return isHeard;
	};
	EXPECT_TRUE(isTalking());
	EXPECT_TRUE(Bench.StepUntil([&] { return !isTalking(); }, 1.2f)) << "the voice skips the same part as the text";
	EXPECT_EQ(getLine(), TEXT("You need it to make iron.")) << "the last line stays a little longer";
	Find(TEXT("Ann"), TEXT("Items/Desc_OldRelic"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(Ann) == TEXT("Message_Relic"); }, 5.f));
	Ann.GetScreen().Press(EKeys::BackSpace);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(Ann).IsEmpty(); }, 1.f));
	Ann.GetScreen().Release(EKeys::BackSpace);
	Bench.Step(16);
	EXPECT_EQ(GetPlaying(Ann), TEXT(""));
}

TEST_F(Story, AchievementsTriggerMessages)
{
	AQPPlayerState* const ann = FindOnServer(TEXT("Ann"));
	AQPStatisticsSubsystem& statistics = *AQPStatisticsSubsystem::Get(Bench.Server);
	AQPGamePhaseManager& phases = *AQPGamePhaseManager::Get(Bench.Server);
	const auto buy = [&](const TCHAR* name)
	{ AQPSchematicManager::Get(Bench.Server.GetWorld())->GiveAccessToSchematic(LoadSample<UQPSchematic>(name), OnServer(Ann)); };
	statistics.Stat_ItemsManuallyCrafted(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")), ann, 1);
	statistics.Stat_ActorBuilt(LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), ann, 1);
	buy(TEXT("Progression/Research_Iron"));
	buy(TEXT("Progression/Milestone_Satchels"));
	for (const TCHAR* const name :
		{TEXT("Progression/Shop_Frames"), TEXT("Progression/Shop_Starter"), TEXT("Progression/Shop_Tape")})
	{
		buy(name);
	}
	AQPResourceSinkSubsystem::Get(Bench.Server.GetWorld())
		->AddPoints_ThreadSafe(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone")));
	phases.SetGamePhaseFromGamePhaseIndex(1);
	phases.SetGamePhaseFromGamePhaseIndex(2);
	phases.SetGameIsCompleted();
	for (const TCHAR* const name : {TEXT("FirstPlate"), TEXT("FirstSmelter"), TEXT("Research"), TEXT("Milestone"), TEXT("Hurry"),
			 TEXT("SinkRefuses"), TEXT("NewPhase"), TEXT("Ending")})
	{
		const auto isMeant = [name](const UQPMessage* message) { return message->GetName() == FString(TEXT("Message_")) + name; };
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return AQPStorySubsystem::Get(Bench.Server)->GetAllPlayedMessages().ContainsByPredicate(isMeant); }))
			<< FString(name);
	}
}

TEST_F(Story, SubtitlesTakeNoLongerInLongFrames)
{
	UQPGameUI* const screen = GetController(Ann)->GetGameUI();
	UQPMessage* const message = NewObject<UQPMessage>(screen);
	message->mIsLegacyMessage = true;
	FMessageSubtitle line;
	line.Subtitle = INVTEXT("Twenty characters..."); // shown for 1.3 s
	message->mDialogueData.AddDefaulted_GetRef().MessageSubtitles.Init(line, 10);
	Ann.Do([&] { screen->AddPendingMessages({message}); });
	Bench.Step(26, 0.5f);
	EXPECT_TRUE(screen->GetActiveAudioMessage());
	Bench.Step(3, 0.5f);
	EXPECT_FALSE(screen->GetActiveAudioMessage());
}

TEST_F(Story, UnheardMessagesPlayAfterRejoining)
{
	Find(TEXT("Ben"), TEXT("Items/Desc_IronOre"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(Ben) == TEXT("Message_FirstOre"); }));
	Find(TEXT("Ben"), TEXT("Items/Desc_OldRelic"));
	Bench.Step(8);
	// Ben needs to have changed something, otherwise the server would treat him as a new player.
	FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>()->GetInventory()->Empty();
	Bench.RemoveClient(Ben);
	Bench.Step(16);
	const FNetMachine& again = Join(TEXT("Ben"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying(again) == TEXT("Message_Relic"); }, 40.f));
}

TEST_F(Story, MessagesAreHeardByNearbyPlayers)
{
	OnServer(Ben)->SetActorLocation(OnServer(Ann)->GetActorLocation() + FVector(6000, 0, 0));
	AQPStatisticsSubsystem::Get(Bench.Server)
		->Stat_ActorBuilt(LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), FindOnServer(TEXT("Ann")), 1);
	Bench.Step(64);
	EXPECT_EQ(Listen(Ann), TEXT("Message_FirstSmelter"));
	EXPECT_EQ(Listen(Ben), TEXT(""));

	OnServer(Ben)->SetActorLocation(OnServer(Ann)->GetActorLocation() + FVector(900, 0, 0));
	AQPStatisticsSubsystem::Get(Bench.Server)
		->Stat_ItemsManuallyCrafted(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")), FindOnServer(TEXT("Ben")), 1);
	EXPECT_EQ(Listen(Ben), TEXT("Message_FirstPlate"));
	EXPECT_EQ(Listen(Ann), TEXT("Message_FirstSmelter")) << "she has just heard one, and this one can wait";

	// Her client has dropped the message, so it does not come when she joins again. The server only remembers players who have changed
	// something.
	OnServer(Ann)->GetInventory()->Empty();
	Bench.RemoveClient(Ann);
	Bench.Step(16);
	EXPECT_EQ(Listen(Join(TEXT("Ann"))), TEXT("Message_FirstSmelter"));
}
