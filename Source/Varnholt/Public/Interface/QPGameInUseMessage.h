#pragma once

#include "Interface/QPErrorMessage.h"
#include "QPGameInUseMessage.generated.h"

/** Two programs would write over each other's saves. */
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
