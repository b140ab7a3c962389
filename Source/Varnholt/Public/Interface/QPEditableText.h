#pragma once

#include "Components/EditableText.h"
#include "QPEditableText.generated.h"

/** A single-line text field that can select all of its text when it opens. */
UCLASS()
class VARNHOLT_API UQPEditableText : public UEditableText
{
	GENERATED_BODY()
public:
	/** Selects the whole text, so that typing replaces it. Does nothing before the Slate widget exists. */
	UFUNCTION(BlueprintCallable)
	void SetKeyboardFocusAndSelectAllText();
};
