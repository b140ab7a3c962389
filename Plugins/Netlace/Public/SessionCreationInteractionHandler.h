#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "SessionCreationInteractionHandler.generated.h"

/** What a player wants when no online session can be made. */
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

/** The HUD that asks the player. */
class NETLACE_API ISessionCreationInteractionHandler
{
	GENERATED_BODY()

public:
	/** Answers once, perhaps inside the call. */
	virtual void ShowSessionCreationFailurePopup(TDelegate<void(EOfflineSessionPromptResult)> onResult) = 0;
	virtual void HideSessionCreationFailurePopup() = 0;
};
