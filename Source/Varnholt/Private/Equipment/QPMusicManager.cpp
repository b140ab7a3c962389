#include "Equipment/QPMusicManager.h"

#include "AkGameplayStatics.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Templates/SubclassOf.h"
#include "VarnholtLog.h"

UQPMusicManager* UQPMusicManager::CreateMusicManager(UGameInstance* gameInstance)
{
	const FSoftClassPath& configured = GetDefault<UQPMusicManager>()->mMusicManagerClass;
	TSubclassOf<UQPMusicManager> type = configured.IsValid() ? configured.TryLoadClass<UQPMusicManager>() : StaticClass();
	if (!type)
	{
		UE_LOG(LogGame, Warning, TEXT("There is no music manager '%s'; the game takes its own."), *configured.ToString());
		type = StaticClass();
	}
	return NewObject<UQPMusicManager>(gameInstance, type);
}

UQPMusicManager* UQPMusicManager::Get(const UObject* worldContext)
{
	const UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	const UQPGameInstance* const game = world ? world->GetGameInstance<UQPGameInstance>() : nullptr;
	return game ? game->GetMusicManager() : nullptr;
}

void UQPMusicManager::OnPlayerControllerBeginPlay(AQPPlayerController*)
{
	// Attackers from the previous world do not count.
	UpdateIncomingAttackers(0);
}

void UQPMusicManager::UpdateIncomingAttackers(int32 numAttackers)
{
	if (Exchange(mNumAttackers, numAttackers) != numAttackers)
	{
		// The sound project mixes the music by this parameter.
		UAkGameplayStatics::SetGlobalRTPCValue(nullptr, float(numAttackers), 0, TEXT("RTPC_IncomingAttackers"));
	}
}
