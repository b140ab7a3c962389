#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "SessionCreationInteractionHandler.generated.h"

/** The player's decision if no online session can be created. */
UENUM()
enum class EOfflineSessionPromptResult : uint8
{
	Cancel = 0,
	CreateOfflineSession = 1
};

UINTERFACE()
class NETLACE_API USessionCreationInteractionHandler : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by the HUD, which asks the player. */
class NETLACE_API ISessionCreationInteractionHandler
{
	GENERATED_BODY()

public:
	/** Calls onResult once, possibly before the function returns. */
	virtual void ShowSessionCreationFailurePopup(TDelegate<void(EOfflineSessionPromptResult)> onResult) = 0;
	virtual void HideSessionCreationFailurePopup() = 0;
};
