#include "Saving/QPSaveSystem.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Saving/QPSaveSession.h"
#include "VarnholtLog.h"

TMulticastDelegate<void()> UQPSaveSystem::OnSaveCollectionChanged;

UQPSaveSystem* UQPSaveSystem::Get(const UObject* worldContext)
{
	UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	return world ? Get(world) : nullptr;
}

UQPSaveSystem* UQPSaveSystem::Get(UWorld* world)
{
	check(world);
	const UQPGameInstance* const game = Cast<UQPGameInstance>(world->GetGameInstance());
	return game ? game->GetSaveSystem() : nullptr;
}

void UQPSaveSystem::Init()
{
	mOnEnumerateSaveGamesComplete = MakeShared<FOnEnumerateSaveGamesComplete>();
	check(!IsVerifyingSaveSystem());
	GatherUsedSaveIdsAsync();
	UE_LOG(LogGame, Log, TEXT("MaxNumBackupsaves: %i"), mMaxNumBackupSaves);
	BackupSaveCleanup();
	UQPSaveSession::RemoveOldLocks();
	TArray<FString> directories;
	GetSourceSaveDirectoriesPaths(GetWorld(), directories);
	for (const FString& directory : directories)
	{
		FQPSavePlatform::RemoveLeftovers(directory);
	}
	mSaveCollectionChangedHandle = OnSaveCollectionChanged.AddWeakLambda(this,
		[this]
		{
			GatherUsedSaveIdsAsync();
			mOnSavesChanged.Broadcast();
		});
}

void UQPSaveSystem::BeginDestroy()
{
	OnSaveCollectionChanged.Remove(mSaveCollectionChangedHandle);
	Super::BeginDestroy();
}

UWorld* UQPSaveSystem::GetWorld() const
{
	return GetOuter() && !IsTemplate() ? GetOuter()->GetWorld() : nullptr;
}
