#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"

template <typename T>
TConstControllerIterator<T>::TConstControllerIterator(const TArray<TWeakObjectPtr<AController>>& list) : List(list)
{
	++*this;
}

template <typename T>
TConstControllerIterator<T>& TConstControllerIterator<T>::operator++()
{
	Current = nullptr;
	while (!Current.IsValid() && Next < List.Num())
	{
		Current = Cast<T>(List[Next++].Get());
	}
	return *this;
}

template class TConstControllerIterator<AController>;
template class TConstControllerIterator<APlayerController>;

FConstPlayerControllerIterator UWorld::GetPlayerControllerIterator() const
{
	return FConstPlayerControllerIterator(ControllerList);
}

int32 UWorld::GetNumPlayerControllers() const
{
	int32 count = 0;
	for (auto controller = GetPlayerControllerIterator(); controller; ++controller)
	{
		++count;
	}
	return count;
}

APlayerController* UWorld::GetFirstPlayerController() const
{
	return GetPlayerControllerIterator()->Get();
}

ULocalPlayer* UWorld::GetFirstLocalPlayerFromController() const
{
	for (auto controller = GetPlayerControllerIterator(); controller; ++controller)
	{
		if (ULocalPlayer* const player = Cast<ULocalPlayer>((*controller)->Player.Get()))
		{
			return player;
		}
	}
	return nullptr;
}

void UWorld::AddController(AController* controller)
{
	ControllerList.AddUnique(controller);
}

void UWorld::RemoveController(AController* controller)
{
	ControllerList.Remove(controller);
}

APlayerController* UWorld::SpawnPlayActor(
	UPlayer* player, ENetRole remoteRole, const FURL& url, const FUniqueNetIdRepl& uniqueId, FString& error, uint8 netPlayerIndex)
{
	error.Empty();
	if (!AuthorityGameMode)
	{
		error = TEXT("There is no game to join");
		return nullptr;
	}
	APlayerController* const controller =
		AuthorityGameMode->Login(player, remoteRole, url.Portal, url.GetOptions(), uniqueId, error);
	if (!controller)
	{
		return nullptr;
	}
	controller->NetPlayerIndex = netPlayerIndex;
	controller->SetPlayer(player);
	AuthorityGameMode->PostLogin(controller);
	return controller;
}
