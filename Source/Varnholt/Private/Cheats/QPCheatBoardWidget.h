#pragma once

#include "Cheats/QPCheatBoardMenuElements.h"
#include "Styling/SlateTypes.h"
#include "UObject/GCObject.h"
#include "Widgets/Input/SEditableTextBox.h"
#include "Widgets/SBoxPanel.h"
#include "Widgets/SCompoundWidget.h"

class AQPPlayerController;
class ITableRow;
class SCheatTreeView;
class STableViewBase;
class STextBlock;
class UQPCheatManager;

/**
 * Lists what can be cheated, for one player: the functions marked CheatBoard of the cheat manager and of what else belongs to the player
 * and the world. AQPHUD opens it.
 *
 * A cheat runs as soon as it is chosen, once all its parameters are given, one after the other (QPCheatBoardParameters.cpp). What was
 * typed and chosen stands there again the next time.
 */
class SQPCheatBoardWidget : public SCompoundWidget, public FGCObject
{
public:
	SLATE_BEGIN_ARGS(SQPCheatBoardWidget) {}
	SLATE_ARGUMENT(UQPCheatManager*, CheatManager)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments);
	/** Gives the player the keys and the mouse back. */
	void CloseCheatBoard();

	/** Others may add objects with cheats. */
	static TMulticastDelegate<void(UQPCheatManager*, TArray<UObject*>&)> GetCheatObjects;

	/** Runs it, switches it, or takes it as the value of a parameter. */
	FReply OnCheatClicked(TSharedPtr<FCheatMenuElement> element);
	FReply OnChosenByKey();
	void FocusFilter();
	/** Not while something is typed for a parameter. */
	bool IsFilterShown() const;

	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	bool SupportsKeyboardFocus() const override { return true; }
	void AddReferencedObjects(FReferenceCollector& collector) override;
	FString GetReferencerName() const override { return TEXT("QPCheatBoardWidget"); }

protected:
	void OnScreenEntered() override;
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;

private:
	using FElement = TSharedPtr<FCheatMenuElement>;
	using FFilter = TSharedPtr<IQPCheatBoardParameterFilter>;

	// What it lists.

	TArray<UObject*> GatherCheatObjects() const;
	void PopulateCheatMenuFromObject(UObject* object);
	void AddToMenu(const TSharedRef<FCheatMenuElement>& element, const FString& category);

	// How it looks.

	void MakeStyles();
	TSharedRef<SWidget> MakeButton(const FText& text, const FElement& element, const FLinearColor& tint);
	TSharedRef<ITableRow> CheatMenu_OnGenerateRow(FElement element, const TSharedRef<STableViewBase>& table);
	void CheatMenu_OnGetChildren(FElement element, TArray<FElement>& children);
	void CheatMenu_OnMouseClick(FElement element);

	// Where it stands.

	/** Shows a list with what was typed and chosen there last. */
	void ShowMenu(const TSharedRef<FCheatMenuCategory>& menu, const FCheatBoardParamSelectionData& selection);
	/** Back to all cheats. */
	void ResetMenu();
	void SelectVisibly(const FElement& element);
	void ApplyFilterWithFilterString(bool bSelectFirst);
	void OnInputFilterCommitted(const FText& text, ETextCommit::Type how);
	FReply OnInputFilterKeyDown(const FGeometry& geometry, const FKeyEvent& event);
	/** Of any field to type in, which would keep all letters. */
	FReply OnFieldKeyDown(const FGeometry& geometry, const FKeyEvent& event);
	FReply OnClearFilter();
	/** Of the list that is shown. */
	FCheatBoardParamSelectionData GetSelection() const;
	void SetSelection(const FCheatBoardParamSelectionData& selection) const;

	// Parameters (QPCheatBoardParameters.cpp).

	void ShowInputWindowForNextCheatParameter();
	void ShowInputWindowForProperty(const FProperty& parameter);
	void ShowInputWindowForEnum(const UEnum& type);
	void ShowInputForClass(UClass* base, IQPCheatBoardParameterFilter& filter);
	void ShowInputForAsset(const UClass* type, IQPCheatBoardParameterFilter& filter);
	/** A field to type in, instead of a list. */
	void ShowInputWindowForText(const FText& hint, const FString& initial);
	void OnParamPicked(const FCheatMenuParam& choice);
	void OnInputTextCommitted(const FText& text, ETextCommit::Type how);
	/** That of the nearest class above, else one that lets everything through. */
	static FFilter ResolveGlobalParameterFilter(const TMap<const UClass*, FFilter>& filters, const UClass* type);

	/** Outlives the right to cheat. */
	TWeakObjectPtr<AQPPlayerController> mPlayer;
	TObjectPtr<UQPCheatManager> mCheatManager;
	TSharedRef<FCheatMenuCategory> mRootCategory = MakeShared<FCheatMenuCategory>(TEXT("Root"));
	/** The one that is shown: all cheats, or the choices for a parameter. */
	TSharedRef<FCheatMenuCategory> mCurrentMenu = mRootCategory;
	TArray<FElement> mTreeItems;
	TMap<const UClass*, FFilter> mGlobalClassParameterFilters;
	TMap<const UClass*, FFilter> mGlobalAssetParameterFilters;

	/** Waits for its parameters; null for none. */
	TSharedPtr<FCheatMenuObject> mCurrentCheat;
	/** Index of the parameter that is asked for. */
	int32 mCurrentParameter = INDEX_NONE;

	TSharedPtr<STextBlock> mTitleText;
	TSharedPtr<SWidget> mFilterRow;
	TSharedPtr<SEditableTextBox> mFilterTextBox;
	TSharedPtr<SCheatTreeView> mCheatTreeView;
	/** Has the tree in it, or a field to type in. */
	SVerticalBox::FSlot* mButtonSlot = nullptr;

	FTextBlockStyle mTextStyle;
	FTextBlockStyle mToggleStateTextStyle;
	FTextBlockStyle mCategoryTextStyle;
	FEditableTextBoxStyle mEditableTextBoxStyle;
};
