#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPFailedSaveMessage.generated.h"

/** Shown when a game could not be saved and its players have already left it. During a game, a chat message reports the failure instead. */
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
