#pragma once

#include "GameFramework/HUD.h"
#include "SessionCreationInteractionHandler.h"
#include "SessionHud.generated.h"

/** Answers the popup at once with AnswerAtOnce. If that is not set, the test has to call Answer. */
UCLASS()
class ASessionHud : public AHUD, public ISessionCreationInteractionHandler
{
	GENERATED_BODY()

public:
	void ShowSessionCreationFailurePopup(TDelegate<void(EOfflineSessionPromptResult)> onResult) override
	{
		++NumAsked;
		Answer = onResult;
		if (AnswerAtOnce.IsSet())
		{
			Answer.Execute(AnswerAtOnce.GetValue());
			Answer.Execute(EOfflineSessionPromptResult::Cancel);
		}
	}
	void HideSessionCreationFailurePopup() override { ++NumHidden; }

	TOptional<EOfflineSessionPromptResult> AnswerAtOnce;
	TDelegate<void(EOfflineSessionPromptResult)> Answer;
	int32 NumAsked = 0;
	int32 NumHidden = 0;
};
