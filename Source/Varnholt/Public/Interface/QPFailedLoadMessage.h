#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPFailedLoadMessage.generated.h"

/** Somebody wanted to go on from a save that is damaged: back in the main menu, they can choose another one. */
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
