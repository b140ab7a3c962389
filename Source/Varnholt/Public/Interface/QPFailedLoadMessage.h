#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPFailedLoadMessage.generated.h"

/** Shown when a player loads a damaged save. The player returns to the main menu and can choose another save. */
UCLASS()
class VARNHOLT_API UQPFailedLoadMessage : public UQPErrorMessage
{
	GENERATED_BODY()

public:
	UQPFailedLoadMessage()
	{
		mErrorMessage = FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Load/Damaged"));
		mErrorResponse = EErrorResponse::ER_SendToMainMenu;
	}
};
