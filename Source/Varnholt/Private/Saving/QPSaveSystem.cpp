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
	UE_LOG(LogGame, Log, TEXT("MaxNumBackupsaves: %i"), mMaxNumBackupSaves);
	mSaveCollectionChangedHandle = OnSaveCollectionChanged.AddWeakLambda(this, [this] { mOnSavesChanged.Broadcast(); });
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

void UQPSaveSystem::SaveGame(const FString& SaveName, const FOnSaveMgrInterfaceSaveGameComplete& CompleteDelegate)
{
	if (UQPSaveSession* const session = UQPSaveSession::Get(static_cast<const UObject*>(this)))
	{
		session->SaveGame(SaveName, FOnSaveGameComplete::CreateLambda([CompleteDelegate](bool success, const FText& error, void*)
										{ CompleteDelegate.ExecuteIfBound(success, error); }));
	}
}
