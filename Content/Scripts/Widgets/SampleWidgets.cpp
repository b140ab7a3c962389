#include "SampleWidgets.h"

#include "Blueprint/UserWidget.h"
#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/EditableText.h"
#include "Components/PanelWidget.h"
#include "Components/TextBlock.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"

void BindSampleButtons(UUserWidget& widget)
{
	BindSampleButtons(widget, widget);
}

void BindSampleButtons(const UUserWidget& widget, UObject& listener)
{
	widget.WidgetTree->ForEachWidget(
		[&listener](UWidget* part)
		{
			UButton* const button = Cast<UButton>(part);
			if (button && listener.FindFunction(button->GetFName()))
			{
				FScriptDelegate call;
				call.BindUFunction(&listener, button->GetFName());
				button->OnClicked.AddUnique(call);
			}
		});
}

void ShowText(const UUserWidget& widget, const TCHAR* name, const FText& text)
{
	UTextBlock* const block = Cast<UTextBlock>(widget.GetWidgetFromName(name));
	if (block && !block->GetText().EqualTo(text))
	{
		block->SetText(text);
	}
}

void ShowText(const UUserWidget& widget, const TCHAR* name, const FString& text)
{
	ShowText(widget, name, FText::FromString(text));
}

void SetShown(const UUserWidget& widget, const TCHAR* name, bool isShown)
{
	if (UWidget* const part = widget.GetWidgetFromName(name))
	{
		part->SetVisibility(isShown ? ESlateVisibility::Visible : ESlateVisibility::Collapsed);
	}
}

FString ReadLine(const UUserWidget& widget, const TCHAR* name)
{
	const UEditableText* const line = Cast<UEditableText>(widget.GetWidgetFromName(name));
	return line ? line->GetText().ToString().TrimStartAndEnd() : FString();
}

UTextBlock* AddText(UWidgetTree& tree, UPanelWidget& list, const FText& text)
{
	UTextBlock* const block = tree.ConstructWidget<UTextBlock>();
	block->SetText(text);
	list.AddChild(block);
	return block;
}

void CloseWindow(UQPInteractWidget& window)
{
	const AQPPlayerController* const player = window.GetOwningPlayer<AQPPlayerController>();
	if (UQPGameUI* const screen = player ? player->GetGameUI() : nullptr)
	{
		screen->PopWidget(&window);
	}
}

void ShowMessage(UUserWidget& widget, const FText& message)
{
	UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(
		widget.GetOwningPlayer(), FText(), message, FPopupClosed(), EPopupId::PID_OK, nullptr, &widget, true);
}

void OpenPopup(APlayerController* player, const FText& title, const TCHAR* menu)
{
	UQPBlueprintFunctionLibrary::AddPopupWithContent(player, title, FText(), FPopupClosed(),
		CreateWidget<UQPPopupWidgetContent>(player, LoadSample<UQPPopupWidgetContent>(TEXT("Interface"), menu)), EPopupId::PID_OK,
		nullptr, true);
}
