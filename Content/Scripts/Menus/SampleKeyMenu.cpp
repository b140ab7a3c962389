#include "SampleKeyMenu.h"

#include "Blueprint/WidgetTree.h"
#include "Components/PanelWidget.h"
#include "Components/TextBlock.h"
#include "Components/VerticalBox.h"
#include "GameFramework/PlayerController.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPInputMappingContext.h"
#include "SampleListWindow.h"
#include "SampleWidgets.h"

void USampleKeyMenu::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	UPanelWidget* const list = Cast<UPanelWidget>(GetWidgetFromName(TEXT("Entries")));
	if (!list || !Rows.IsEmpty())
	{
		return;
	}
	TArray<UQPInputMappingContext*> contexts;
	UQPInputLibrary::GetPlayerRebindableMappingContexts(contexts);
	for (const UQPInputMappingContext* const context : contexts)
	{
		AddText(*WidgetTree, *list, context->mDisplayName);
		for (const FEnhancedActionKeyMapping& mapping : context->GetMappings())
		{
			// Leaves out the mouse wheel, because this menu does not receive it and so could not assign it again.
			if (!mapping.IsPlayerMappable() || mapping.Key == EKeys::MouseScrollUp || mapping.Key == EKeys::MouseScrollDown)
			{
				continue;
			}
			FRow& row = Rows.AddDefaulted_GetRef();
			row.Mapping = mapping.GetMappingName();
			row.Name = mapping.PlayerMappableKeySettings->DisplayName.ToString();
			row.FirstKey = mapping.Key;
			UVerticalBox* const entry = WidgetTree->ConstructWidget<UVerticalBox>();
			list->AddChild(entry);
			row.Text = AddText(*WidgetTree, *entry, FText());
			USampleEntryButton* const button = WidgetTree->ConstructWidget<USampleEntryButton>();
			button->Init(TEXT("Change ") + row.Name, [this, name = row.Mapping] { Change(name); });
			entry->AddChild(button);
		}
	}
	ShowKeys();
}

/** Returns which other actions use the key, because only one of them may react. Only called for new keys: the default ones do not clash. */
static FString TellWhoElseHas(APlayerController* player, FName mapping, const FKey& key, const TArray<FKey>& modifiers)
{
	TArray<FEnhancedActionKeyMapping> besides, elsewhere;
	UQPInputLibrary::GetOverlappingEnhancedKeyMappings(player, mapping, key, modifiers, besides, elsewhere);
	FString others;
	for (const FEnhancedActionKeyMapping& other : elsewhere)
	{
		if (other.IsPlayerMappable())
		{
			others += (others.IsEmpty() ? TEXT(" (also used for ") : TEXT(", ")) +
					  other.PlayerMappableKeySettings->DisplayName.ToString();
		}
	}
	return others.IsEmpty() ? others : others + TEXT(")");
}

void USampleKeyMenu::ShowKeys()
{
	for (const FRow& row : Rows)
	{
		FKey key;
		TArray<FKey> modifiers;
		const bool hasKey =
			UQPInputLibrary::GetCurrentMappingForAction(GetOwningPlayer(), row.Mapping, key, modifiers) && key.IsValid();
		FString shown = TEXT("no key");
		if (row.Mapping == Changing)
		{
			shown = UQPInputLibrary::FormatStringWithInputActionNames(
				GetOwningPlayer(), INVTEXT("press the new key, or {PauseGame}"), false)
						.ToString();
		}
		else if (hasKey)
		{
			TArray<FKey> keys = modifiers;
			keys.Add(key);
			shown = FString::JoinBy(keys, TEXT(" + "), [](const FKey& each) { return each.GetDisplayName().ToString(); });
			shown += key != row.FirstKey ? TellWhoElseHas(GetOwningPlayer(), row.Mapping, key, modifiers) : FString();
		}
		if (UTextBlock* const text = row.Text.Get())
		{
			text->SetText(FText::FromString(row.Name + TEXT(": ") + shown));
		}
	}
}

void USampleKeyMenu::Change(FName mapping)
{
	Changing = mapping;
	ShowKeys();
}

void USampleKeyMenu::ResetKeys()
{
	UQPInputLibrary::ResetAllEnhancedKeyBindings(GetOwningPlayer());
	Change(NAME_None);
}

FReply USampleKeyMenu::Take(const FKey& key, const FInputEvent& event)
{
	const FName mapping = Exchange(Changing, FName());
	if (key != EKeys::Escape && key != EKeys::Gamepad_Special_Right)
	{
		TArray<FKey> modifiers;
		const TPair<bool, FKey> held[] = {{event.IsControlDown(), EKeys::LeftControl}, {event.IsShiftDown(), EKeys::LeftShift},
			{event.IsAltDown(), EKeys::LeftAlt}};
		for (const auto& [isHeld, modifier] : held)
		{
			if (isHeld && !key.IsModifierKey())
			{
				modifiers.Add(modifier);
			}
		}
		UQPInputLibrary::RebindEnhancedKeyMapping(GetOwningPlayer(), mapping, key, modifiers);
	}
	ShowKeys();
	return FReply::Handled();
}

FReply USampleKeyMenu::NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	if (Changing.IsNone())
	{
		return Super::NativeOnPreviewKeyDown(geometry, event);
	}
	// Waits, because a modifier key may be held for a combination.
	return event.GetKey().IsModifierKey() ? FReply::Handled() : Take(event.GetKey(), event);
}

FReply USampleKeyMenu::NativeOnKeyUp(const FGeometry& geometry, const FKeyEvent& event)
{
	return !Changing.IsNone() && event.GetKey().IsModifierKey() ? Take(event.GetKey(), event)
																: Super::NativeOnKeyUp(geometry, event);
}

FReply USampleKeyMenu::NativeOnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	return Changing.IsNone() ? Super::NativeOnPreviewMouseButtonDown(geometry, event) : Take(event.GetEffectingButton(), event);
}
