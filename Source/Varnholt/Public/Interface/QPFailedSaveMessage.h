#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPFailedSaveMessage.generated.h"

/** Somebody has left a game that could not be saved at its end. */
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
