#include "Cheats/QPCheatBoardWidget.h"

#include "Cheats/QPCheatManager.h"
#include "Cheats/SCheatTreeView.h"
#include "Engine/GameViewportClient.h"
#include "Engine/World.h"
#include "GameFramework/InputMode.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Misc/Paths.h"
#include "Player/QPPlayerController.h"
#include "Widgets/Input/SButton.h"
#include "Widgets/Layout/SBorder.h"
#include "Widgets/SOverlay.h"
#include "Widgets/Text/STextBlock.h"

TMulticastDelegate<void(UQPCheatManager*, TArray<UObject*>&)> SQPCheatBoardWidget::GetCheatObjects;

static const FText BoardTitle = INVTEXT("Cheat Board");

// Layout and styles

void SQPCheatBoardWidget::MakeStyles()
{
	const FString font = FPaths::EngineContentDir() / TEXT("Slate/Fonts/Roboto-Bold.ttf");
	mTextStyle.Font = FSlateFontInfo(font, 18.f);
	mTextStyle.ColorAndOpacity = FLinearColor(2.f, 2.f, 2.f, 1.f);
	mToggleStateTextStyle.Font = mTextStyle.Font;
	mToggleStateTextStyle.ColorAndOpacity = FLinearColor(2.f, 0.2f, 0.2f, 1.f);
	mCategoryTextStyle.Font = FSlateFontInfo(font, 21.f);
	mCategoryTextStyle.ColorAndOpacity = FLinearColor(1.f, 0.9f, 0.8f, 1.f);
	mCategoryTextStyle.ShadowOffset = FVector2D(-2., 4.);
	mCategoryTextStyle.ShadowColorAndOpacity = FLinearColor(0.f, 0.f, 0.f, 0.6f);
	mEditableTextBoxStyle.TextStyle.Font = mTextStyle.Font;
}

void SQPCheatBoardWidget::Construct(const FArguments& arguments)
{
	mCheatManager = arguments._CheatManager;
	mPlayer = CastChecked<AQPPlayerController>(mCheatManager->GetOuterAPlayerController());
	SetCanTick(true);
	for (UObject* const object : GatherCheatObjects())
	{
		PopulateCheatMenuFromObject(object);
	}
	mRootCategory->SortRecursive();

	MakeStyles();
	SAssignNew(mFilterTextBox, SEditableTextBox)
		.Style(&mEditableTextBoxStyle)
		.MinDesiredWidth(250.f)
		.OnTextChanged_Lambda([this](const FText&) { ApplyFilterWithFilterString(false); })
		.OnTextCommitted(this, &SQPCheatBoardWidget::OnInputFilterCommitted)
		.OnKeyDownHandler(this, &SQPCheatBoardWidget::OnInputFilterKeyDown);
	SAssignNew(mCheatTreeView, SCheatTreeView)
		.TreeItemsSource(&mTreeItems)
		.OnGenerateRow(this, &SQPCheatBoardWidget::CheatMenu_OnGenerateRow)
		.OnGetChildren(this, &SQPCheatBoardWidget::CheatMenu_OnGetChildren)
		.OnMouseButtonClick(this, &SQPCheatBoardWidget::CheatMenu_OnMouseClick);
	mCheatTreeView->mCheatBoard = this;

	// clang-format off
	SAssignNew(mFilterRow, SHorizontalBox)
	+ SHorizontalBox::Slot().AutoWidth()[mFilterTextBox.ToSharedRef()]
	+ SHorizontalBox::Slot().AutoWidth()
	[
		SNew(SButton).Text(INVTEXT("X")).OnClicked(this, &SQPCheatBoardWidget::OnClearFilter)
	];
	ChildSlot
	[
		SNew(SOverlay)
		+ SOverlay::Slot().Padding(30.f)
		[
			SNew(SVerticalBox)
			+ SVerticalBox::Slot().AutoHeight()
			[
				SNew(SBorder)
				.BorderBackgroundColor(FSlateColor(FLinearColor(0.05f, 0.05f, 0.05f, 0.8f)))
				.Padding(FMargin(8.f, 4.f))
				[
					SAssignNew(mTitleText, STextBlock)
					.Font(FSlateFontInfo(mTextStyle.Font.Path, 28.f))
					.ColorAndOpacity(FSlateColor(FLinearColor(0.9f, 0.7f, 0.2f, 0.9f)))
					.ShadowOffset(FVector2D(-1., 2.))
					.ShadowColorAndOpacity(FLinearColor(0.f, 0.f, 0.f, 0.6f))
				]
			]
			+ SVerticalBox::Slot().AutoHeight()[mFilterRow.ToSharedRef()]
			+ SVerticalBox::Slot().MaxHeight(1000.f).Expose(mButtonSlot)[mCheatTreeView.ToSharedRef()]
		]
	];
	// clang-format on
	ResetMenu();
}

TSharedRef<SWidget> SQPCheatBoardWidget::MakeButton(const FText& text, const FElement& element, const FLinearColor& tint)
{
	return SNew(SButton)
		.TextStyle(&mTextStyle)
		.ForegroundColor(FSlateColor(tint))
		.ContentPadding(FMargin(1.3f, 1.3f, 1.3f, 1.5f))
		.Text(text)
		.OnClicked_Lambda([this, element] { return OnCheatClicked(element); });
}

TSharedRef<ITableRow> SQPCheatBoardWidget::CheatMenu_OnGenerateRow(FElement element, const TSharedRef<STableViewBase>& table)
{
	const FText name = FText::FromString(element->Name);
	TSharedPtr<SWidget> content;
	switch (element->GetType())
	{
	case FCheatMenuElement::IT_Category:
		content = SNew(STextBlock).TextStyle(&mCategoryTextStyle).Text(FText::FromString(TEXT("#") + element->Name));
		break;
	case FCheatMenuElement::IT_CheatToggle:
	{
		const auto isOn = [element] { return StaticCastSharedPtr<FCheatMenuCheatToggle>(element)->GetCheatToggleState(); };
		// clang-format off
		content = SNew(SHorizontalBox)
			+ SHorizontalBox::Slot().AutoWidth()[MakeButton(name, element, FLinearColor::White)]
			+ SHorizontalBox::Slot().AutoWidth()
			[
				SNew(SButton)
				.OnClicked_Lambda([this, element] { return OnCheatClicked(element); })
				[
					SNew(STextBlock)
					.TextStyle(&mToggleStateTextStyle)
					.Text_Lambda([isOn] { return isOn() ? INVTEXT("On") : INVTEXT("Off"); })
					.ColorAndOpacity_Lambda([isOn]
						{ return FSlateColor(isOn() ? FLinearColor(0.2f, 1.f, 0.4f) : FLinearColor(1.f, 0.4f, 0.2f)); })
				]
			];
		// clang-format on
		break;
	}
	case FCheatMenuElement::IT_Object:
	{
		TArray<FString> parameters;
		for (const FProperty* const parameter : GetCheatInputs(StaticCastSharedPtr<FCheatMenuObject>(element)->Function))
		{
			parameters.Add(parameter->GetAuthoredName());
		}
		const FString list = FString::Printf(TEXT("(%s)"), *FString::Join(parameters, TEXT(", ")));
		// clang-format off
		content = SNew(SHorizontalBox)
			+ SHorizontalBox::Slot().AutoWidth()[MakeButton(name, element, FLinearColor::White)]
			+ SHorizontalBox::Slot().AutoWidth()
				[MakeButton(FText::FromString(list), element, FLinearColor(0.7f, 0.7f, 0.7f, 0.7f))];
		// clang-format on
		break;
	}
	case FCheatMenuElement::IT_Param:
		content = MakeButton(name, element, FLinearColor::White);
		break;
	}
	return SNew(STableRow<FElement>, table).Padding(FMargin(5.f, 2.f))[content.ToSharedRef()];
}

void SQPCheatBoardWidget::CheatMenu_OnGetChildren(FElement element, TArray<FElement>& children)
{
	if (element->GetType() == FCheatMenuElement::IT_Category)
	{
		children = StaticCastSharedPtr<FCheatMenuCategory>(element)->GetVisibleChildren();
	}
}

void SQPCheatBoardWidget::CheatMenu_OnMouseClick(FElement element)
{
	mCheatTreeView->SetSelection(element);
	mCheatTreeView->SetItemExpansion(element, !mCheatTreeView->IsItemExpanded(element));
}

// Opening and closing

void SQPCheatBoardWidget::OnScreenEntered()
{
	mPlayer->SetInputMode(FInputModeUIOnly().SetWidgetToFocus(mFilterTextBox));
	mPlayer->SetShowMouseCursor(true);
}

void SQPCheatBoardWidget::Tick(const FGeometry&, const double, const float)
{
	// Closes the board if the player has lost the right to cheat.
	if (mPlayer.IsValid() && (!mCheatManager || mPlayer->GetCheatManager() != mCheatManager))
	{
		CloseCheatBoard();
	}
}

void SQPCheatBoardWidget::CloseCheatBoard()
{
	const TSharedRef<SWidget> self = AsShared();
	AQPPlayerController* const player = mPlayer.Get();
	if (!player || !IsOnScreen())
	{
		return;
	}
	if (UGameViewportClient* const viewport = player->GetWorld()->GetGameViewport())
	{
		viewport->RemoveViewportWidgetContent(self);
	}
	player->SetShowMouseCursor(false);
	player->SetInputMode(FInputModeGameOnly());
	AQPHUD* const hud = player->GetHUD<AQPHUD>();
	const UQPGameUI* const screen = hud ? hud->GetGameUI() : nullptr;
	if (screen && screen->HasActiveInteractWidget())
	{
		// Gives the input back to the window that is open behind the cheat board.
		screen->GetInteractWidgetStack().Last()->SetInputMode();
	}
	if (hud)
	{
		hud->OnCheatBoardClosed();
	}
}

void SQPCheatBoardWidget::AddReferencedObjects(FReferenceCollector& collector)
{
	collector.AddReferencedObject(mCheatManager);
	mRootCategory->AddReferencedObjects(collector);
	mCurrentMenu->AddReferencedObjects(collector);
}

// Keys

FReply SQPCheatBoardWidget::OnKeyDown(const FGeometry&, const FKeyEvent& event)
{
	const bool isEscape = event.GetKey() == EKeys::Escape;
	const bool isAtTop = mCurrentMenu == mRootCategory && IsFilterShown();
	if ((isEscape && isAtTop) || (event.GetKey() == EKeys::C && event.IsAltDown()))
	{
		CloseCheatBoard();
		return FReply::Handled();
	}
	if (isEscape)
	{
		ResetMenu();
		return FReply::Handled();
	}
	return FReply::Unhandled();
}

FReply SQPCheatBoardWidget::OnInputFilterKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	if (event.GetKey() == EKeys::Enter)
	{
		// Returns Unhandled, because the text field also has to handle the key.
		OnChosenByKey();
		return FReply::Unhandled();
	}
	return OnFieldKeyDown(geometry, event);
}

FReply SQPCheatBoardWidget::OnFieldKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	return event.IsAltDown() ? OnKeyDown(geometry, event) : FReply::Unhandled();
}

FReply SQPCheatBoardWidget::OnChosenByKey()
{
	const TArray<FElement> selected = mCheatTreeView->GetSelectedItems();
	return selected.IsEmpty() ? FReply::Unhandled() : OnCheatClicked(selected[0]);
}

FReply SCheatTreeView::OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	const FKey& key = event.GetKey();
	if (key == EKeys::Enter)
	{
		return mCheatBoard->OnChosenByKey();
	}
	static const TSet<FKey> own = {EKeys::Right, EKeys::Left, EKeys::Up, EKeys::Down, EKeys::SpaceBar, EKeys::Escape};
	if (mCheatBoard->IsFilterShown() && !own.Contains(key))
	{
		mCheatBoard->FocusFilter();
		return key == EKeys::Tab ? FReply::Handled() : FReply::Unhandled();
	}
	return FReply::Unhandled();
}

bool SQPCheatBoardWidget::IsFilterShown() const
{
	return mFilterRow->GetVisibility() != EVisibility::Collapsed;
}

void SQPCheatBoardWidget::FocusFilter()
{
	FSlateApplication::Get().SetUserFocus(0, mFilterTextBox);
	mFilterTextBox->SelectAllText();
}

// Lists and filters

FCheatBoardParamSelectionData SQPCheatBoardWidget::GetSelection() const
{
	return mCurrentCheat ? UQPCheatManager::GetSelection(
							   mCurrentCheat->Function, GetCheatInputs(mCurrentCheat->Function)[mCurrentParameter]->GetFName())
						 : UQPCheatManager::GetBoardSelection();
}

void SQPCheatBoardWidget::SetSelection(const FCheatBoardParamSelectionData& selection) const
{
	if (mCurrentCheat)
	{
		UQPCheatManager::SetSelection(
			mCurrentCheat->Function, GetCheatInputs(mCurrentCheat->Function)[mCurrentParameter]->GetFName(), selection);
	}
	else
	{
		UQPCheatManager::SetBoardSelection(selection);
	}
}

void SQPCheatBoardWidget::ShowMenu(const TSharedRef<FCheatMenuCategory>& menu, const FCheatBoardParamSelectionData& selection)
{
	mCurrentMenu = menu;
	mFilterRow->SetVisibility(EVisibility::Visible);
	mButtonSlot->AttachWidget(mCheatTreeView.ToSharedRef());
	mFilterTextBox->SetText(FText::FromString(selection.LastFilterValue));
	ApplyFilterWithFilterString(true);
	FocusFilter();
	const FElement last =
		selection.LastItemSelectedName.IsEmpty() ? nullptr : mCurrentMenu->FindElement(selection.LastItemSelectedName);
	if (last && !last->bIsFilteredOut)
	{
		SelectVisibly(last);
	}
}

void SQPCheatBoardWidget::ResetMenu()
{
	mCurrentCheat = nullptr;
	mTitleText->SetText(BoardTitle);
	ShowMenu(mRootCategory, GetSelection());
}

void SQPCheatBoardWidget::SelectVisibly(const FElement& element)
{
	element->RequestItemExpansion(*mCheatTreeView);
	mCheatTreeView->SetSelection(element);
	mCheatTreeView->RequestScrollIntoView(element);
}

void SQPCheatBoardWidget::ApplyFilterWithFilterString(bool bSelectFirst)
{
	const FString filter = mFilterTextBox->GetText().ToString().ToLower();
	const TArray<FElement> selected = mCheatTreeView->GetSelectedItems();
	mCurrentMenu->FilterElementRecursive(filter);
	mTreeItems = mCurrentMenu->GetVisibleChildren();
	mCheatTreeView->ClearExpandedItems();
	if (!filter.IsEmpty())
	{
		mCurrentMenu->ExpandElementRecursive(*mCheatTreeView);
	}
	FElement next = selected.IsEmpty() || selected[0]->bIsFilteredOut ? nullptr : selected[0];
	if (!next && bSelectFirst)
	{
		next = mCurrentMenu->GetFirstNonFilteredSubItem();
	}
	if (next)
	{
		SelectVisibly(next);
	}
	else
	{
		mCheatTreeView->ClearSelection();
	}
}

void SQPCheatBoardWidget::OnInputFilterCommitted(const FText& text, ETextCommit::Type)
{
	if (!IsFilterShown())
	{
		return;
	}
	FCheatBoardParamSelectionData selection = GetSelection();
	selection.LastFilterValue = text.ToString();
	SetSelection(selection);
	ApplyFilterWithFilterString(true);
}

FReply SQPCheatBoardWidget::OnClearFilter()
{
	mFilterTextBox->ClearSelection();
	mFilterTextBox->SetText(FText());
	SetSelection(FCheatBoardParamSelectionData());
	ApplyFilterWithFilterString(false);
	return FReply::Handled();
}

FReply SQPCheatBoardWidget::OnCheatClicked(FElement element)
{
	FCheatBoardParamSelectionData selection = GetSelection();
	selection.LastFilterValue = mFilterTextBox->GetText().ToString();
	// Selects the clicked element when this list opens again. In the main list, only if a filter was entered.
	selection.LastItemSelectedName = mCurrentCheat || !selection.LastFilterValue.IsEmpty() ? element->Name : FString();
	SetSelection(selection);
	switch (element->GetType())
	{
	case FCheatMenuElement::IT_Object:
		mCurrentCheat = StaticCastSharedPtr<FCheatMenuObject>(element);
		mCurrentParameter = INDEX_NONE;
		ShowInputWindowForNextCheatParameter();
		break;
	case FCheatMenuElement::IT_CheatToggle:
	{
		const FCheatMenuCheatToggle& toggle = static_cast<const FCheatMenuCheatToggle&>(*element);
		toggle.SetCheatToggleState(!toggle.GetCheatToggleState());
		break;
	}
	case FCheatMenuElement::IT_Param:
		OnParamPicked(static_cast<const FCheatMenuParam&>(*element));
		break;
	case FCheatMenuElement::IT_Category:
		break;
	}
	return FReply::Handled();
}
