#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPGameInUseMessage.generated.h"

/** Shown when another process already uses the game's saves, because both would overwrite each other's files. */
UCLASS()
class VARNHOLT_API UQPGameInUseMessage : public UQPErrorMessage
{
	GENERATED_BODY()

public:
	UQPGameInUseMessage()
	{
		mErrorMessage = FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Load/InUse"));
		mErrorResponse = EErrorResponse::ER_SendToMainMenu;
	}
};
