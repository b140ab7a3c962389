#include "Async/TaskGraphInterfaces.h"
#include "AutosaveListener.h"
#include "Framework/QPGameState.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"

#include <gtest/gtest.h>

TEST(Autosave, TellsPlayersAheadAndKeepsTheLastThree)
{
	FSavedWorld world(TEXT("FlatGround"), TEXT("?sessionName=Auto"));
	UAutosaveListener* const listener = NewObject<UAutosaveListener>();
	listener->AddToRoot();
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
	listener->RemoveFromRoot();
	const UQPSaveSystem* const saves = UQPSaveSystem::Get(world);
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_0")));
	EXPECT_TRUE(saves->SaveGameExistsSync(TEXT("Auto_autosave_2")));
	EXPECT_FALSE(saves->SaveGameExistsSync(TEXT("Auto_autosave_3")));
}
