#pragma once

#include "Interface/QPPopupWidgetContent.h"
#include "SessionCreationInteractionHandler.h"
#include "QPCreateOfflineSessionPrompt.generated.h"

/** Asks a player whether an offline session would do, as no online one can be made. */
UCLASS(Abstract)
class VARNHOLT_API UQPCreateOfflineSessionPrompt : public UQPPopupWidgetContent
{
	GENERATED_BODY()
public:
	/** Who waits for the answer. */
	void SetDelegate(TDelegate<void(EOfflineSessionPromptResult)> onResult) { mOnResult = MoveTemp(onResult); }

	UFUNCTION(BlueprintCallable)
	void CreateOfflineSession() { mOnResult.ExecuteIfBound(EOfflineSessionPromptResult::CreateOfflineSession); }
	UFUNCTION(BlueprintCallable)
	void CancelSessionCreation() { mOnResult.ExecuteIfBound(EOfflineSessionPromptResult::Cancel); }

private:
	TDelegate<void(EOfflineSessionPromptResult)> mOnResult;
};
