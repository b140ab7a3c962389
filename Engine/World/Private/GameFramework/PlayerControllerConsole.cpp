#include "Engine/Player.h"
#include "Engine/World.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "Logging/LogMacros.h"

DEFINE_LOG_CATEGORY_STATIC(LogClientMessage, Log, All);

void APlayerController::AddCheats(bool force)
{
	AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode();
	if (!CheatManager && CheatClass && (force || (gameMode && gameMode->AllowCheats(this))))
	{
		CheatManager = NewObject<UCheatManager>(this, CheatClass.Get());
		CheatManager->InitCheatManager();
	}
}

FString APlayerController::ConsoleCommand(const FString& command, bool writeToLog)
{
	return Player ? Player->ConsoleCommand(command, writeToLog) : FString();
}

void APlayerController::ClientMessage_Implementation(const FString& S, FName, float)
{
	constexpr int32 MaxMessages = 64;
	if (ShownMessages.Num() == MaxMessages)
	{
		ShownMessages.RemoveAt(0);
	}
	ShownMessages.Add(S);
	UE_LOG(LogClientMessage, Display, TEXT("%s"), *S);
}
