#pragma once

#include "CoreMinimal.h"
#include "QPNetConstructionID.generated.h"

/**
 * Names one act of building, so that the player who asked for it can tell the building that arrives from the preview that waits.
 * The player numbers it and the server numbers it again.
 */
USTRUCT()
struct FNetConstructionID
{
	GENERATED_BODY()

	bool IsValid() const { return NetPlayerID >= 0 && Server_ID != 0 && Client_ID != 0; }

	/** The player's slot. */
	UPROPERTY()
	int8 NetPlayerID = -1;
	UPROPERTY()
	uint16 Server_ID = 0;
	UPROPERTY()
	uint16 Client_ID = 0;
};
