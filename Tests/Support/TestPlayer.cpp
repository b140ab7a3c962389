#include "TestPlayer.h"

#include "Containers/StringConv.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"

FTestPlayer::FTestPlayer(UWorld* world) : FTestPlayer(world, FOptions()) {}

FTestPlayer::FTestPlayer(UWorld* world, const FOptions& options)
{
	if (options.Remote)
	{
		AGameModeBase* const gameMode = world->GetAuthGameMode();
		Controller = gameMode->Login(nullptr, ROLE_AutonomousProxy, FString(), options.Options, options.Id, Error);
		if (Controller.IsValid())
		{
			gameMode->PostLogin(Controller.Get());
		}
		return;
	}
	UGameInstance* const game = world->GetGameInstance();
	LocalPlayer = game->CreateLocalPlayer(game->GetNumLocalPlayers(), Error, false);
	LocalPlayer->SetCachedUniqueNetId(options.Id);
	if (LocalPlayer->SpawnPlayActor(options.Options, Error, world))
	{
		Controller = LocalPlayer->PlayerController;
	}
}

FTestPlayer::~FTestPlayer()
{
	LogOut();
}

void FTestPlayer::LogOut()
{
	if (ULocalPlayer* const player = LocalPlayer.Get())
	{
		if (UGameInstance* const game = player->GetGameInstance())
		{
			game->RemoveLocalPlayer(player);
		}
	}
	else if (APlayerController* const controller = Controller.Get())
	{
		controller->Destroy();
	}
	LocalPlayer = nullptr;
	Controller = nullptr;
}

void FTestPlayer::LookFrom(const FVector& location, const FRotator& rotation)
{
	AActor* const eyes = Controller->GetWorld()->SpawnActor<AActor>();
	eyes->SetActorLocationAndRotation(location, rotation);
	Controller->SetControlRotation(rotation);
	Controller->SetViewTarget(eyes);
}

FUniqueNetIdRepl MakeTestId(const TCHAR* name)
{
	const FTCHARToUTF8 text(name);
	return FUniqueNetIdRepl(uint8(0), TArray<uint8>(reinterpret_cast<const uint8*>(text.Get()), text.Length()));
}
