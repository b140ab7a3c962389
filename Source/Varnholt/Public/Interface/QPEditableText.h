#pragma once

#include "Components/EditableText.h"
#include "QPEditableText.generated.h"

/** A line to write in that opens with all of its text selected. */
UCLASS()
class VARNHOLT_API UQPEditableText : public UEditableText
{
	GENERATED_BODY()
public:
	/** What is typed next takes the place of the text. Nothing happens before the line was built. */
	UFUNCTION(BlueprintCallable)
	void SetKeyboardFocusAndSelectAllText();
};
