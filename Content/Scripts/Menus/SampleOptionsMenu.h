#pragma once

#include "Interface/QPPopupWidgetContent.h"
#include "Settings/QPOptionInterface.h"
#include "Templates/Function.h"
#include "UObject/ScriptInterface.h"
#include "SampleOptionsMenu.generated.h"

class UQPDynamicOptionsRow;

/**
 * All options of the player, and during a game the rules of its world. Shown in a popup, so that it can be opened everywhere.
 *
 * Players without a screen press its buttons on the console: `Press More Field of view`, `Press Apply`.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleOptionsMenu : public UQPPopupWidgetContent
{
	GENERATED_BODY()
public:
	static void Open(APlayerController* player);

	void NativeConstruct() override;
	/** Reverts changes that are not applied. The "Okay" button applies them before it closes the menu. */
	void NativeDestruct() override;

	UFUNCTION()
	void Apply();
	UFUNCTION()
	void Revert();
	UFUNCTION()
	void Reset();

protected:
	virtual void ListOptions();
	void AddOptions(IQPOptionInterface* options);

private:
	void OfferLanguages();
	void OfferPreviewColors();
	void Offer(
		const TCHAR* name, const TCHAR* caption, const TArray<FString>& options, int32 chosen, TFunction<void(int32)> choose);

	/** Languages that players can choose, by culture name. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FText> Languages;
	/** Colors for build previews, by display name. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FVector> PreviewColors;

	UPROPERTY(Transient)
	TArray<TScriptInterface<IQPOptionInterface>> Managers;
	/** Keeps the rows alive. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPDynamicOptionsRow>> Rows;
};
