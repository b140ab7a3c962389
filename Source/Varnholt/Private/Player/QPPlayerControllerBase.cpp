#include "Player/QPPlayerControllerBase.h"

#include "GameFramework/Character.h"

// The player's body.

void AQPPlayerControllerBase::EnablePlayerInput(bool enable)
{
	if (enable != mPlayerInputEnabled)
	{
		mPlayerInputEnabled = enable;
		SetIgnoreMoveInput(!enable);
	}
}

void AQPPlayerControllerBase::ClientRestart_Implementation(APawn* NewPawn)
{
	Super::ClientRestart_Implementation(NewPawn);
	EnablePlayerInput(true);
}

void AQPPlayerControllerBase::OnControlledCharacterDied(ACharacter* character)
{
	check(character == GetPawn());
	EnablePlayerInput(false);
}

void AQPPlayerControllerBase::OnControlledCharacterRevived(ACharacter* character)
{
	check(character == GetPawn());
	EnablePlayerInput(true);
}
