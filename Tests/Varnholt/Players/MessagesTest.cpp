#include "Components/NamedSlot.h"
#include "HeardMessage.h"
#include "Interface/QPGameUI.h"
#include "JoinedPlayers.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPMessage.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Settings/QPNarrativeSettings.h"
#include "Settings/QPUISettings.h"

// Story messages play one after the other

namespace
{
	class Messages : public FJoinedPlayersTest
	{
	protected:
		Messages() : Ann(Join(TEXT("Ann"))), Screen(*GetController(Ann)->GetGameUI())
		{
			GetMutableDefault<UQPUISettings>()->mDefaultAudioMessageWidget = UHeardMessage::StaticClass();
			GetMutableDefault<UQPNarrativeSettings>()->mQueueLimit = 3;
			GetMutableDefault<UQPNarrativeSettings>()->mMessageCooldown = 1.f;
		}

		UQPMessage* Make(const TCHAR* name, float priority)
		{
			UQPMessage* const message = NewObject<UQPMessage>(&Screen, name);
			message->mPriority = priority;
			message->mCanBeQueued = true;
			return message;
		}
		void Send(const TArray<UQPMessage*>& messages)
		{
			Ann.Do([&] { Screen.AddPendingMessages(messages); });
		}
		FString GetPlaying() const
		{
			const UQPAudioMessage* const playing = Screen.GetActiveAudioMessage();
			return playing ? playing->GetMessage()->GetName() : FString();
		}
		/** Ends the message that is playing, and returns the next one. */
		FString Next()
		{
			Ann.Do([&] { Screen.GetActiveAudioMessage()->CancelPlayback(); });
			Bench.Step();
			return GetPlaying();
		}

		FNetMachine& Ann;
		UQPGameUI& Screen;
	};
}

TEST_F(Messages, PlayInOrderOfPriority)
{
	Send({Make(TEXT("Now"), 1)});
	Bench.Step();
	EXPECT_EQ(GetPlaying(), TEXT("Now"));

	UQPMessage* const alone = Make(TEXT("Alone"), 9);
	alone->mCanBeQueued = false;
	// The queue holds three messages. D5 is not important enough for it, and E6 replaces C5.
	Send({Make(TEXT("A5"), 5), alone, Make(TEXT("B5"), 5), Make(TEXT("C5"), 5), Make(TEXT("D5"), 5), Make(TEXT("E6"), 6)});
	EXPECT_EQ(Next(), TEXT("E6"));
	EXPECT_EQ(Next(), TEXT("A5"));
	EXPECT_EQ(Next(), TEXT("B5"));
	EXPECT_EQ(Next(), TEXT(""));
	EXPECT_FALSE(Cast<UNamedSlot>(Screen.GetWidgetFromName(TEXT("Message")))->GetContent()) << "the last words go away";
	EXPECT_EQ(Screen.GetPlayedMessages().Num(), 4);

	// The interrupted speaker complains before the new message plays.
	Send({Make(TEXT("Talk"), 1)});
	Bench.Step();
	UQPMessage* const news = Make(TEXT("News"), 2);
	news->mCanInterrupt = true;
	Send({news});
	Bench.Step();
	EXPECT_EQ(GetPlaying(), TEXT("Message_CutOff"));
	EXPECT_EQ(Next(), TEXT("News"));

	// For a while, the other messages of the same folder stay unavailable.
	UClass* const type = LoadSample<UObject>(TEXT("Progression/Unless_SameFolder"));
	const TRooted<UQPAvailabilityDependency> condition(
		NewObject<UQPAvailabilityDependency>(NewObject<UQPMessage>(&Screen, TEXT("Other")), type));
	const auto isMet = [&] { return condition->AreLocalDependenciesMet(Ann.GetWorld()); };
	EXPECT_FALSE(isMet());
	EXPECT_TRUE(Bench.StepUntil(isMet, 6));
}

TEST_F(Messages, ObeyDelaysCooldownsAndInterruptions)
{
	UQPMessage* const later = Make(TEXT("Later"), 2);
	later->mTriggerDelay = 1.f;
	Send({later});
	Bench.Step(28);
	EXPECT_EQ(GetPlaying(), TEXT(""));
	Bench.Step(8);
	EXPECT_EQ(GetPlaying(), TEXT("Later"));

	UQPMessage* const shy = Make(TEXT("Shy"), 9);
	shy->mBlockedByCooldown = true;
	UQPMessage* const alarm = Make(TEXT("Alarm"), 2);
	alarm->mCanInterrupt = true;
	alarm->mPlayInterruptMessage = false;
	alarm->mCanBeRepeated = true;
	Send({shy, Make(TEXT("Tip"), 1), alarm});
	Bench.Step();
	EXPECT_EQ(GetPlaying(), TEXT("Later")) << "it is as important";
	alarm->mPriority = 3;
	Send({alarm});
	Bench.Step();
	EXPECT_EQ(GetPlaying(), TEXT("Alarm"));
	EXPECT_TRUE(Screen.GetPlayedMessages().Contains(later));

	// Dead players get no messages.
	GetController(Ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
	EXPECT_EQ(Next(), TEXT(""));
	Ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPlaying() == TEXT("Alarm"); }));

	// While audio messages are suppressed, a message counts as played at once.
	UQPMessage* const silent = LoadObject<UQPMessage>(nullptr, TEXT("/Game/Progression/Message_Relic.Message_Relic"));
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	Send({silent});
	EXPECT_EQ(Next(), TEXT(""));
	EXPECT_TRUE(Screen.GetPlayedMessages().Contains(silent));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->HasMessageBeenPlayed(silent); }));
	// Players can read all messages again.
	Ann.GetScreen().Tap(EKeys::O);
	PressOnScreen(Bench, Ann, TEXT("More about messages"));
	ExpectOnScreen(Bench, Ann, TEXT("An Old Relic: This is not from our people"));
}
