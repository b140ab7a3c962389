#include "Engine/Player.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/HUD.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "Logging/LogMacros.h"
#include "Misc/OutputDevice.h"

DEFINE_LOG_CATEGORY_STATIC(LogConsoleResponse, Log, All);

namespace
{
	/** Collects the output of a command. */
	class FAnswer final : public FOutputDevice
	{
	public:
		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName&) override
		{
			Text += Text.IsEmpty() ? text : TEXT("\n") + FString(text);
		}

		FString Text;
	};
}

void UPlayer::SwitchController(APlayerController* controller)
{
	if (PlayerController)
	{
		PlayerController->Player = nullptr;
	}
	controller->Player = this;
	PlayerController = controller;
}

APlayerController* UPlayer::GetPlayerController(const UWorld* world) const
{
	return PlayerController && (!world || PlayerController->GetWorld() == world) ? PlayerController.Get() : nullptr;
}

bool UPlayer::Exec(UWorld* world, const TCHAR* command, FOutputDevice& output)
{
	if (!PlayerController)
	{
		return GEngine->Exec(world, command, output);
	}
	// The first object that knows the command runs it. Clients have no game mode and no cheat manager.
	APawn* const pawn = PlayerController->GetPawnOrSpectator();
	UObject* const listeners[] = {PlayerController, pawn, PlayerController->GetHUD(),
		PlayerController->GetWorld()->GetAuthGameMode(),
		PlayerController->HasAuthority() ? PlayerController->CheatManager.Get() : nullptr,
		PlayerController->GetWorld()->GetGameState()};
	for (UObject* listener : listeners)
	{
		if (listener && listener->ProcessConsoleExec(command, output, pawn))
		{
			return true;
		}
	}
	return GEngine->Exec(world, command, output);
}

FString UPlayer::ConsoleCommand(const FString& command, bool writeToLog)
{
	FAnswer answer;
	UWorld* const world = PlayerController ? PlayerController->GetWorld() : nullptr;
	if (!Exec(world, *command, answer))
	{
		answer.Logf(TEXT("Command not recognized: %s"), *command);
	}
	UE_CLOG(writeToLog && !answer.Text.IsEmpty(), LogConsoleResponse, Display, TEXT("%s"), *answer.Text);
	return MoveTemp(answer.Text);
}
