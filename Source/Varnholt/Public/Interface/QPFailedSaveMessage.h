#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPFailedSaveMessage.generated.h"

/**
 * Shown in the main menu when a game could not be saved and the player has already left it. During a game, a chat message reports the
 * failure instead.
 */
UCLASS()
class VARNHOLT_API UQPFailedSaveMessage : public UQPErrorMessage
{
	GENERATED_BODY()

public:
	UQPFailedSaveMessage()
	{
		mErrorMessage = FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Save/CantWriteFileToDisk"));
	}
};
