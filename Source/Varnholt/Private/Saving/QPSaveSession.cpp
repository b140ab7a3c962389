#include "Saving/QPSaveSession.h"

#include "Engine/Engine.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Misc/CoreDelegates.h"
#include "Saving/QPSaveManagerInterface.h"
#include "Settings/QPGameUserSettings.h"

static const TCHAR* const AutosaveIntervalOption = TEXT("QP.AutosaveInterval");

UQPSaveSession* UQPSaveSession::Get(const UObject* worldContext)
{
	UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	return world ? Get(world) : nullptr;
}

UQPSaveSession* UQPSaveSession::Get(UWorld* world)
{
	check(world);
	const AQPGameMode* const gameMode = world->GetAuthGameMode<AQPGameMode>();
	return gameMode ? gameMode->GetSaveSession() : nullptr;
}

void UQPSaveSession::Init()
{
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		mAutosaveInterval = settings->GetFloatOptionValue(AutosaveIntervalOption);
		settings->SubscribeToOptionUpdate(
			AutosaveIntervalOption, FOnOptionUpdated::CreateUObject(this, &ThisClass::OnAutosaveIntervalUpdated));
	}
	UWorld* const world = GetWorld();
	check(world);
	for (ULevel* const level : world->GetLevels())
	{
		level->bSaveMarker = false;
		OnLevelAddedToWorld(level, world);
	}
	mLevelAddedHandle = FWorldDelegates::LevelAddedToWorldPreBeginPlay.AddUObject(this, &ThisClass::OnLevelAddedToWorld);
	mLevelRemovedHandle = FWorldDelegates::PreLevelRemovedFromWorld.AddUObject(this, &ThisClass::OnLevelRemovedFromWorld);
	FCoreDelegates::OnPreExit.AddUObject(this, &ThisClass::AutosaveBeforeExit);
	SetupAutosave();
}

void UQPSaveSession::Cleanup()
{
	FWorldDelegates::LevelAddedToWorldPreBeginPlay.Remove(mLevelAddedHandle);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(mLevelRemovedHandle);
	FCoreDelegates::OnPreExit.RemoveAll(this);
	CleanupPerLevelData();
}

void UQPSaveSession::BeginDestroy()
{
	Super::BeginDestroy();
	mWorldSaveData = FWorldSaveData();
}

void UQPSaveSession::CleanupPerLevelData()
{
	if (const UWorld* const world = GetWorld())
	{
		for (ULevel* const level : world->GetLevels())
		{
			level->bSaveMarker = false;
		}
	}
	mWorldSaveData = FWorldSaveData();
}

FString UQPSaveSession::GetSaveSessionName(const FSessionSaveStruct& session)
{
	return session.SessionName;
}
