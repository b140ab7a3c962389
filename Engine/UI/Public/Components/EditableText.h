#pragma once

#include "Components/Widget.h"
#include "EditableText.generated.h"

class SEditableTextBox;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnEditableTextChangedEvent, const FText&, Text);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnEditableTextCommittedEvent, const FText&, Text, ETextCommit::Type, CommitMethod);

/** A text field with one line. */
UCLASS()
class ENGINE_API UEditableText : public UWidget
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintPure)
	FText GetText() const;
	UFUNCTION(BlueprintCallable)
	void SetText(FText InText);
	void ReleaseSlateResources(bool releaseChildren) override;

	UPROPERTY(BlueprintAssignable)
	FOnEditableTextChangedEvent OnTextChanged;
	UPROPERTY(BlueprintAssignable)
	FOnEditableTextCommittedEvent OnTextCommitted;

protected:
	TSharedRef<SWidget> RebuildWidget() override;

	/** Null until the Slate widget is built. */
	TSharedPtr<SEditableTextBox> MyEditableText;

private:
	UPROPERTY(EditAnywhere)
	FText Text;
	UPROPERTY(EditAnywhere)
	FText HintText;
};
