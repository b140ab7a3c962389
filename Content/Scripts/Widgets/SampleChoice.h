#pragma once

#include "Interface/QPComboBoxSearch.h"
#include "Templates/Function.h"
#include "SampleChoice.generated.h"

/** Drop-down list with a search field. */
UCLASS()
class SAMPLESCRIPTS_API USampleChoice : public UQPComboBoxSearch
{
	GENERATED_BODY()
public:
	/** @param choose   called with the index of the option that the player has chosen */
	void Offer(const TArray<FString>& options, TFunction<void(int32)> choose);
	/** Shows the option with this index, or none for INDEX_NONE. Does not call `choose`. */
	void Show(int32 chosen);
	/** Offers the icons that players may use for this element of a sign. `choose` receives the icon's ID, or 0 for none if allowed. */
	void OfferIcons(const TCHAR* element, bool canBeNone, TFunction<void(int32)> choose);
	void ShowIcon(int32 icon) { Show(Icons.Find(icon)); }

	/** Returns the caption, or the widget's name if it has none. */
	FString GetCaption() const { return Caption.IsEmpty() ? GetName() : Caption; }
	void SetCaption(const FString& caption) { Caption = caption; }

private:
	UFUNCTION()
	void HearChoice(FString SelectedItem, ESelectInfo::Type SelectionType);

	FString Caption;
	/** IDs of the options if they are icons. */
	TArray<int32> Icons;
	TFunction<void(int32)> Choose;
	bool bIsShowing = false;
};
