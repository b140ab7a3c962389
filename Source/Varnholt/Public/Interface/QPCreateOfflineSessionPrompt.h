#pragma once

#include "Interface/QPPopupWidgetContent.h"
#include "SessionCreationInteractionHandler.h"
#include "QPCreateOfflineSessionPrompt.generated.h"

/** Asks the player whether to create an offline session after creating an online session has failed. */
UCLASS(Abstract)
class VARNHOLT_API UQPCreateOfflineSessionPrompt : public UQPPopupWidgetContent
{
	GENERATED_BODY()
public:
	void SetDelegate(TDelegate<void(EOfflineSessionPromptResult)> onResult) { mOnResult = MoveTemp(onResult); }

	UFUNCTION(BlueprintCallable)
	void CreateOfflineSession() { mOnResult.ExecuteIfBound(EOfflineSessionPromptResult::CreateOfflineSession); }
	UFUNCTION(BlueprintCallable)
	void CancelSessionCreation() { mOnResult.ExecuteIfBound(EOfflineSessionPromptResult::Cancel); }

private:
	TDelegate<void(EOfflineSessionPromptResult)> mOnResult;
};
