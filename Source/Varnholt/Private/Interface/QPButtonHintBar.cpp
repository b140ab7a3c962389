#include "Interface/QPButtonHintBar.h"

#include "Engine/World.h"
#include "EnhancedInputSubsystems.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPLocalPlayer.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPUserWidget.h"
#include "Layout/WidgetPath.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

void UQPButtonHintBar::NativeConstruct()
{
	Super::NativeConstruct();
	if (mMode == EQPButtonHintBarMode::FocusPath && FSlateApplication::IsInitialized())
	{
		mFocusChangingHandle = FSlateApplication::Get().OnFocusChanging().AddWeakLambda(
			this, [this](const FFocusEvent&, const FWeakWidgetPath&, const TSharedPtr<SWidget>&, const FWidgetPath&,
					  const TSharedPtr<SWidget>&) { UpdateNextTick(); });
		if (UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance()))
		{
			game->mOnKeyHintsChanged.AddUniqueDynamic(this, &UQPButtonHintBar::HandleKeyHintsChanged);
		}
		UpdateNextTick();
	}
	else if (mMode == EQPButtonHintBarMode::EnhancedInput)
	{
		if (UEnhancedInputLocalPlayerSubsystem* const input = GetEnhancedInputSubsystem())
		{
			input->ControlMappingsRebuiltDelegate.AddUniqueDynamic(this, &UQPButtonHintBar::HandleEnhancedInputMappingsRebuilt);
		}
		HandleEnhancedInputMappingsRebuilt();
	}
}

void UQPButtonHintBar::NativeDestruct()
{
	if (FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().OnFocusChanging().Remove(mFocusChangingHandle);
	}
	if (UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance()))
	{
		game->mOnKeyHintsChanged.RemoveDynamic(this, &UQPButtonHintBar::HandleKeyHintsChanged);
	}
	if (UEnhancedInputLocalPlayerSubsystem* const input = GetEnhancedInputSubsystem())
	{
		input->ControlMappingsRebuiltDelegate.RemoveDynamic(this, &UQPButtonHintBar::HandleEnhancedInputMappingsRebuilt);
	}
	Super::NativeDestruct();
}

void UQPButtonHintBar::SetKeyHints(TArray<FQPKeyHint> hints)
{
	mCurrentKeyHints = MoveTemp(hints);
	OnKeyHintsUpdated();
}

// Hints that the widgets themselves provide

void UQPButtonHintBar::UpdateNextTick()
{
	if (const APlayerController* const player = GetOwningPlayer())
	{
		player->GetWorld()->GetTimerManager().SetTimerForNextTick(this, &UQPButtonHintBar::HandleKeyHintsChanged);
	}
}

void UQPButtonHintBar::HandleKeyHintsChanged()
{
	if (FSlateApplication::IsInitialized())
	{
		UpdateFromPathTo(FSlateApplication::Get().GetUserFocusedWidget(0));
	}
}

void UQPButtonHintBar::UpdateKeyHintsFromWidgetPath()
{
	if (mMode == EQPButtonHintBarMode::WidgetPath)
	{
		UpdateFromPathTo(GetCachedWidget());
	}
}

void UQPButtonHintBar::UpdateFromPathTo(const TSharedPtr<SWidget>& widget)
{
	const FWidgetPath path = FWidgetPath::To(widget);
	if (!path.IsValid())
	{
		return;
	}
	TArray<FQPKeyHint> hints;
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		UQPUserWidget* const around = UQPUserWidget::FromSlateWidget(path.Widgets[index].Widget.Get());
		TArray<FQPKeyHint> offered;
		if (around)
		{
			around->GetKeyHints(mHintTag, offered);
		}
		for (const FQPKeyHint& hint : offered)
		{
			// If several widgets use the same key, the one nearest to the focus gets it.
			const bool isTaken = hints.ContainsByPredicate(
				[&hint](const FQPKeyHint& inner) { return inner.Key == hint.Key && inner.Variant == hint.Variant; });
			if (!isTaken)
			{
				hints.Add(hint);
			}
		}
		if (around && around->IsPopup())
		{
			break;
		}
	}
	SetKeyHints(MoveTemp(hints));
}

// Hints for input actions

void UQPButtonHintBar::UpdateButtonHints(const TArray<FQPButtonHintDescription>& buttonHints)
{
	mButtonHints = buttonHints;
	if (mMode != EQPButtonHintBarMode::EnhancedInput)
	{
		UE_LOG(LogGame, Warning,
			TEXT("ButtonHintBar not in EnhancedInput mode! ButtonHintBar will not get updated automatically when "
				 "MappingContexts change!"));
	}
	HandleEnhancedInputMappingsRebuilt();
}

void UQPButtonHintBar::HandleEnhancedInputMappingsRebuilt()
{
	const UEnhancedInputLocalPlayerSubsystem* const input = GetEnhancedInputSubsystem();
	if (!input)
	{
		return;
	}
	TArray<FQPKeyHint> hints;
	for (const FQPButtonHintDescription& description : mButtonHints)
	{
		FKey key = description.Key;
		if (!key.IsValid())
		{
			const TArray<FKey> mapped = input->QueryKeysMappedToAction(description.InputAction);
			const FKey* const found = mapped.FindByPredicate([](const FKey& each) { return each.IsGamepadKey(); });
			key = found ? *found : FKey();
		}
		if (key.IsValid())
		{
			hints.Add({key, description.ComboKey, description.HintText, description.Variant, description.OverrideHintTag});
		}
	}
	SetKeyHints(MoveTemp(hints));
}

UEnhancedInputLocalPlayerSubsystem* UQPButtonHintBar::GetEnhancedInputSubsystem() const
{
	const UQPLocalPlayer* const player = Cast<UQPLocalPlayer>(GetOwningLocalPlayer());
	return player ? ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(player) : nullptr;
}

void UQPButtonHintFunctionLibrary::GroupAndSortKeyHints(const TArray<FQPKeyHint>& KeyHints, TArray<FQPKeyHintGroup>& out_Groups)
{
	for (const FQPKeyHint& hint : KeyHints)
	{
		FQPKeyHintGroup* group =
			out_Groups.FindByPredicate([&hint](const FQPKeyHintGroup& each) { return each.GroupKey == hint.ComboKey; });
		if (!group)
		{
			group = &out_Groups.Add_GetRef({hint.ComboKey, {}});
		}
		group->KeyHints.Add(hint);
	}
}
