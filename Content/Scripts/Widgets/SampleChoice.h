#pragma once

#include "Interface/QPComboBoxSearch.h"
#include "Templates/Function.h"
#include "SampleChoice.generated.h"

/** One of many things to choose, by its name. */
UCLASS()
class SAMPLESCRIPTS_API USampleChoice : public UQPComboBoxSearch
{
	GENERATED_BODY()
public:
	/** @param choose   is told the place of what the player has chosen */
	void Offer(const TArray<FString>& options, TFunction<void(int32)> choose);
	/** What is chosen by now; -1 for none of them. Nobody is told. */
	void Show(int32 chosen);
	/** The same for the icons that players may put into that element of a sign, by their numbers. 0 = none, if that is possible. */
	void OfferIcons(const TCHAR* element, bool canBeNone, TFunction<void(int32)> choose);
	void ShowIcon(int32 icon) { Show(Icons.Find(icon)); }

	/** What is to be chosen: what content calls it, unless it has another caption. */
	FString GetCaption() const { return Caption.IsEmpty() ? GetName() : Caption; }
	void SetCaption(const FString& caption) { Caption = caption; }

private:
	UFUNCTION()
	void HearChoice(FString SelectedItem, ESelectInfo::Type SelectionType);

	FString Caption;
	/** In their order here, if it has icons. */
	TArray<int32> Icons;
	TFunction<void(int32)> Choose;
	bool bIsShowing = false;
};
