#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPOtherMapMessage.generated.h"

/** Shown when a player loads a save in a map that it does not belong to. */
UCLASS()
class VARNHOLT_API UQPOtherMapMessage : public UQPErrorMessage
{
	GENERATED_BODY()

public:
	UQPOtherMapMessage()
	{
		mErrorMessage = FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Load/OtherMap"));
		mErrorResponse = EErrorResponse::ER_SendToMainMenu;
	}
};
