#pragma once

#include "CoreMinimal.h"
#include "QPNetConstructionID.generated.h"

/**
 * ID of a construction request. When a building arrives on a client, the client uses the ID to remove the pending preview of this building.
 * The client and the server each add a number to the ID.
 */
USTRUCT()
struct FNetConstructionID
{
	GENERATED_BODY()

	bool IsValid() const { return NetPlayerID >= 0 && Server_ID != 0 && Client_ID != 0; }

	/** Index of the slot (AQPPlayerState::GetSlotNum) of the player who builds */
	UPROPERTY()
	int8 NetPlayerID = -1;
	UPROPERTY()
	uint16 Server_ID = 0;
	UPROPERTY()
	uint16 Client_ID = 0;
};
