#pragma once

#include "CoreMinimal.h"
#include "QPNetConstructionID.generated.h"

/**
 * ID of a construction request. With it, a client finds the pending preview that belongs to a building that has arrived. The client and the
 * server each add a number.
 */
USTRUCT()
struct FNetConstructionID
{
	GENERATED_BODY()

	bool IsValid() const { return NetPlayerID >= 0 && Server_ID != 0 && Client_ID != 0; }

	/** Slot of the player who builds */
	UPROPERTY()
	int8 NetPlayerID = -1;
	UPROPERTY()
	uint16 Server_ID = 0;
	UPROPERTY()
	uint16 Client_ID = 0;
};
