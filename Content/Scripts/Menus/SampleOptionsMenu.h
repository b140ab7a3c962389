#pragma once

#include "Interface/QPPopupWidgetContent.h"
#include "Settings/QPOptionInterface.h"
#include "Templates/Function.h"
#include "UObject/ScriptInterface.h"
#include "SampleOptionsMenu.generated.h"

class UQPDynamicOptionsRow;

/**
 * All options: those of the player, and in a game the rules of its world. Stands in a popup, so that it can be opened everywhere.
 *
 * Whoever has no screen presses its buttons on the console: `Press More Field of view`, `Press Apply`.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleOptionsMenu : public UQPPopupWidgetContent
{
	GENERATED_BODY()
public:
	/** For the player's controller. */
	static void Open(APlayerController* player);

	void NativeConstruct() override;
	/** "Okay" has applied what was chosen. Whoever leaves in another way does not want it. */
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

	/** What players can choose, by the name of the culture. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FText> Languages;
	/** For previews, by what players call them. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FVector> PreviewColors;

	UPROPERTY(Transient)
	TArray<TScriptInterface<IQPOptionInterface>> Managers;
	/** They live as long as somebody holds them. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPDynamicOptionsRow>> Rows;
};
