#pragma once

#include "Blueprint/UserWidget.h"
#include "InputCoreTypes.h"
#include "SampleKeyMenu.generated.h"

class UTextBlock;

/**
 * Menu for changing keys, with a button for each action.
 *
 * After a click on the button, the next key that is pressed becomes the action's new key, together with Ctrl, Shift or Alt if held.
 * Escape cancels. On the console: `Press Change Jump`, `Press J`.
 */
UCLASS(Abstract)
class USampleKeyMenu : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply NativeOnKeyUp(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply NativeOnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;

	/** True while the next key that is pressed becomes the new key of an action. Always false after the menu was closed. */
	bool IsWaitingForKey() const { return IsConstructed() && !Changing.IsNone(); }

	UFUNCTION()
	void ResetKeys();

private:
	struct FRow
	{
		FName Mapping;
		FString Name;
		/** Default key. */
		FKey FirstKey;
		TWeakObjectPtr<UTextBlock> Text;
	};

	void Change(FName mapping);
	FReply Take(const FKey& key, const FInputEvent& event);
	void ShowKeys();

	TArray<FRow> Rows;
	/** Action that gets the next key. None if no key is being changed. */
	FName Changing;
};
