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
 * The cheat board of one player. Lists all functions marked CheatBoard in the cheat manager and other objects. A chosen cheat runs after
 * all its parameters were entered (QPCheatBoardParameters.cpp). The board suggests the entered values again next time.
 */
class SQPCheatBoardWidget : public SCompoundWidget, public FGCObject
{
public:
	SLATE_BEGIN_ARGS(SQPCheatBoardWidget) {}
	SLATE_ARGUMENT(UQPCheatManager*, CheatManager)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments);
	/** Closes the board, and gives keyboard and mouse back to the player. */
	void CloseCheatBoard();

	/** Called when the board collects the objects whose cheats it lists. Listeners can add objects. */
	static TMulticastDelegate<void(UQPCheatManager*, TArray<UObject*>&)> GetCheatObjects;

	/** Called when the player chooses an element of the list: a cheat, a switch, or the value of a parameter. */
	FReply OnCheatClicked(TSharedPtr<FCheatMenuElement> element);
	FReply OnChosenByKey();
	void FocusFilter();
	/** False while the player types the value of a parameter. */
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

	// Contents

	TArray<UObject*> GatherCheatObjects() const;
	void PopulateCheatMenuFromObject(UObject* object);
	void AddToMenu(const TSharedRef<FCheatMenuElement>& element, const FString& category);

	// Layout and styles

	void MakeStyles();
	TSharedRef<SWidget> MakeButton(const FText& text, const FElement& element, const FLinearColor& tint);
	TSharedRef<ITableRow> CheatMenu_OnGenerateRow(FElement element, const TSharedRef<STableViewBase>& table);
	void CheatMenu_OnGetChildren(FElement element, TArray<FElement>& children);
	void CheatMenu_OnMouseClick(FElement element);

	// Navigation

	/** Shows a list, with the filter text and the selected element that `selection` contains. */
	void ShowMenu(const TSharedRef<FCheatMenuCategory>& menu, const FCheatBoardParamSelectionData& selection);
	/** Returns to the list of all cheats. */
	void ResetMenu();
	void SelectVisibly(const FElement& element);
	void ApplyFilterWithFilterString(bool bSelectFirst);
	void OnInputFilterCommitted(const FText& text, ETextCommit::Type how);
	FReply OnInputFilterKeyDown(const FGeometry& geometry, const FKeyEvent& event);
	/** Handles shortcuts with Alt. Otherwise, the text field would insert the letter as text. */
	FReply OnFieldKeyDown(const FGeometry& geometry, const FKeyEvent& event);
	FReply OnClearFilter();
	/** Returns the filter and selection that SetSelection has stored for the current list. They are restored when this list opens again. */
	FCheatBoardParamSelectionData GetSelection() const;
	void SetSelection(const FCheatBoardParamSelectionData& selection) const;

	// Parameters (QPCheatBoardParameters.cpp)

	void ShowInputWindowForNextCheatParameter();
	void ShowInputWindowForProperty(const FProperty& parameter);
	void ShowInputWindowForEnum(const UEnum& type);
	void ShowInputForClass(UClass* base, IQPCheatBoardParameterFilter& filter);
	void ShowInputForAsset(const UClass* type, IQPCheatBoardParameterFilter& filter);
	/** Shows a text field instead of a list. */
	void ShowInputWindowForText(const FText& hint, const FString& initial);
	void OnParamPicked(const FCheatMenuParam& choice);
	void OnInputTextCommitted(const FText& text, ETextCommit::Type how);
	/** Returns the filter of the class or its nearest parent class, or else a filter that accepts everything. */
	static FFilter ResolveGlobalParameterFilter(const TMap<const UClass*, FFilter>& filters, const UClass* type);

	/** Needed to close the board after the player has lost the right to cheat. mCheatManager is already destroyed then. */
	TWeakObjectPtr<AQPPlayerController> mPlayer;
	TObjectPtr<UQPCheatManager> mCheatManager;
	TSharedRef<FCheatMenuCategory> mRootCategory = MakeShared<FCheatMenuCategory>(TEXT("Root"));
	/** List that is shown: all cheats, or the choices for a parameter. */
	TSharedRef<FCheatMenuCategory> mCurrentMenu = mRootCategory;
	TArray<FElement> mTreeItems;
	TMap<const UClass*, FFilter> mGlobalClassParameterFilters;
	TMap<const UClass*, FFilter> mGlobalAssetParameterFilters;

	/** Cheat whose parameters are being entered, or null. */
	TSharedPtr<FCheatMenuObject> mCurrentCheat;
	int32 mCurrentParameter = INDEX_NONE;

	TSharedPtr<STextBlock> mTitleText;
	TSharedPtr<SWidget> mFilterRow;
	TSharedPtr<SEditableTextBox> mFilterTextBox;
	TSharedPtr<SCheatTreeView> mCheatTreeView;
	/** Slot that contains the tree of cheats, or a text field while the player types the value of a parameter. */
	SVerticalBox::FSlot* mButtonSlot = nullptr;

	FTextBlockStyle mTextStyle;
	FTextBlockStyle mToggleStateTextStyle;
	FTextBlockStyle mCategoryTextStyle;
	FEditableTextBoxStyle mEditableTextBoxStyle;
};
