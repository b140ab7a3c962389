// What players use the buildings in Content/Signs for, and their notes

#include "Decor/Signs/QPBuildableSignSupport.h"
#include "TypingPlayers.h"

namespace
{
	class Signs : public FTypingPlayersTest
	{
	};
}

TEST_F(Signs, ShowWhatPlayersWriteAndCopy)
{
	Play({{"N Small Sign"}, {"Turn 0 -15"}, {"Click"}, {"Click"}, {"Turn 40 -15"}, {"Click"}, {"Click"}, {"Q"},
		{"WalkTo Small Sign"}, {"E"}, {"Write title Harbor"}, {"Write text \"Coal\""},
		{"Layout Lines", "Icon Arrow, Background Stripes, layout Lines"}, {"Background None", "Icon Arrow, Background None"},
		{"Close"}, {"Ctrl + C"}, {"WalkTo Small Sign 2", "Sign / Arrow"}, {"Ctrl + V", "Small Sign: Harbor / \"Coal\""}});
	// Ann sees the change before the server has received it.
	Bench.Settle();
	SaveAndLoad();
	Play(Join(TEXT("Ben")),
		{{"WalkTo Small Sign 2", "Small Sign: Harbor / \"Coal\""}, {"F", "Dismantles: Small Sign"}, {"Hold Click 2"}});
	EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPBuildableSignSupport>(Bench.Server).Num() == 1; }))
		<< "its pole goes along";
}

TEST_F(Signs, KeepSimultaneousEditsOfTwoPlayers)
{
	FNetMachine& ben = Join(TEXT("Ben"));
	Play({{"N Small Sign"}, {"Turn 0 -15"}, {"Click 2"}, {"Q"}, {"WalkTo Small Sign"}, {"E"}});
	Play(ben, {{"WalkTo Small Sign"}, {"E"}});
	// Ben writes before he sees Ann's title, and the server receives his text last.
	Bench.HoldCalls(ben, TEXT("Server_SetSignData"));
	Play(ben, {{"Write text Coal"}});
	Play({{"Write title Harbor"}});
	Bench.Settle();
	Bench.ReleaseCalls(ben);
	ExpectOnScreen(Bench, Ann, TEXT("Text \"Coal\""));
	ExpectOnScreen(Bench, Ann, TEXT("Title \"Harbor\""));
}

TEST_F(Signs, NotesWarnBeforeReplacingTheTextOfAnotherPlayer)
{
	const FNetMachine& ben = Join(TEXT("Ben"));
	Play(ben, {{"O", "Note for all"}});
	UEditableText* const line = Cast<UEditableText>(WaitForControl(Bench, ben, TEXT("Note for all"))->GetParent()->GetChildAt(2));
	ben.Do([&] { line->SetText(INVTEXT("Bring wood")); });
	Play({{"O"}, {"Note for all Bring coal", "\"Bring coal\""}});
	Bench.Step(Second);
	PressOnScreen(Bench, ben, TEXT("Note for all"));
	ExpectOnScreen(Bench, ben, TEXT("Somebody else has written: \"Bring coal\""));
	PressOnScreen(Bench, ben, TEXT("Okay"));
	PressOnScreen(Bench, ben, TEXT("Note for all"));
	ExpectOnScreen(Bench, Ann, TEXT("\"Bring wood\""));
}
