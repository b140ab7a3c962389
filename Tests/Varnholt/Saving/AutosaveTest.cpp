#include "Async/TaskGraphInterfaces.h"
#include "Containers/StringConv.h"
#include "AutosaveListener.h"
#include "Framework/QPGameState.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Rooted.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

TEST(Autosave, TellsPlayersAheadAndKeepsTheLastThree)
{
	FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Auto"));
	const TRooted<UAutosaveListener> listener;
	AQPGameState* const state = world->GetGameState<AQPGameState>();
	state->mOnAutoSaveTimeNotification.AddDynamic(listener, &UAutosaveListener::HearTime);
	state->mOnAutoSaveFinished.AddDynamic(listener, &UAutosaveListener::HearEnd);
	world.GetSession().SetAutosaveInterval(100);
	world.Step(1.f);
	for (int32 round = 0; round < 4; ++round)
	{
		listener->Heard.Empty();
		world.Step(1.f, 98);
		EXPECT_EQ(TEXT("60 30 10 "), listener->Heard);
		world.Step(1.f, 2);
		WaitForBackgroundTasks();
		world.Step(0.f);
		EXPECT_EQ(TEXT("60 30 10 end "), listener->Heard);
	}
	const UQPSaveSystem* const saves = UQPSaveSystem::Get(world);
	FString file;
	ASSERT_TRUE(UQPSaveSystem::GetAbsolutePathForSaveGame(world, TEXT("Auto_autosave_1"), file));
	chmod(TCHAR_TO_UTF8(*file), S_IRUSR);
	world.Step(1.f, 100);
	WaitForBackgroundTasks();
	world.Step(0.f);
	EXPECT_EQ(TEXT("60 30 10 end 60 30 10 "), listener->Heard) << "the host keeps this file";
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_0")));
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_2")));
	EXPECT_FALSE(saves->SaveGameExistsSync(TEXT("Auto_autosave_3")));
}

TEST(Saving, WaitsForTheSaveBefore)
{
	FSavedWorld world(TEXT("FlatGround"));
	FString answers;
	const auto save = [&](const TCHAR* name)
	{
		world.GetSession().SaveGame(name, FOnSaveGameComplete::CreateLambda([&answers, name](bool success, const FText&, void*)
											  { answers += FString(name) + (success ? TEXT(" saved ") : TEXT(" refused ")); }));
	};
	save(TEXT("First"));
	save(TEXT("Second"));
	world.Step();
	save(TEXT("Third"));
	WaitForBackgroundTasks();
	world.Step();
	save(TEXT("Fourth"));
	world.Step();
	WaitForBackgroundTasks();
	world.Step();
	EXPECT_EQ(TEXT("Second refused Third refused First saved Fourth saved "), answers);
}
