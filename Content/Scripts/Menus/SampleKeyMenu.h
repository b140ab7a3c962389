#pragma once

#include "Blueprint/UserWidget.h"
#include "InputCoreTypes.h"
#include "SampleKeyMenu.generated.h"

class UTextBlock;

/**
 * The keys that players may change, and a button for each.
 *
 * The next key that is pressed after the button is the new one, with Ctrl, Shift or Alt if these are held; Escape leaves it as it is. On
 * the console: `Press Change Jump`, `Press J`.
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

	/** As the game comes. */
	UFUNCTION()
	void ResetKeys();

private:
	struct FRow
	{
		FName Mapping;
		FString Name;
		/** As the game comes. */
		FKey FirstKey;
		TWeakObjectPtr<UTextBlock> Text;
	};

	void Change(FName mapping);
	FReply Take(const FKey& key, const FInputEvent& event);
	void ShowKeys();

	TArray<FRow> Rows;
	/** Gets the next key. */
	FName Changing;
};
