#pragma once

#include "GameFramework/PlayerController.h"
#include "QPPlayerControllerBase.generated.h"

class ACharacter;

/** What all player controllers of the game have in common, in menus too. */
UCLASS()
class VARNHOLT_API AQPPlayerControllerBase : public APlayerController
{
	GENERATED_BODY()
public:
	void ClientRestart_Implementation(APawn* NewPawn) override;

	// The player's body.

	virtual void OnControlledCharacterDied(ACharacter* character);
	virtual void OnControlledCharacterRevived(ACharacter* character);

protected:
	/** Whether the player can move. */
	void EnablePlayerInput(bool enable);

private:
	bool mPlayerInputEnabled = true;
};
