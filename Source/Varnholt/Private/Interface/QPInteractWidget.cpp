#include "Interface/QPInteractWidget.h"

#include "Blueprint/WidgetBlueprintLibrary.h"
#include "Components/InputComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerInput.h"
#include "Interface/QPButtonWidget.h"
#include "Interface/QPGamepadCursor.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"
#include "VarnholtLog.h"
#include "Widgets/SWidget.h"

void UQPInteractWidget::NativeConstruct()
{
	Super::NativeConstruct();
	const APlayerController* const player = GetOwningPlayer();
	if (!player)
	{
		UE_LOG(LogWidget, Log, TEXT("%s:GetOwningPlayer() was nullpeter."), *GetName());
		return;
	}
	FTimerManager& timers = player->GetWorld()->GetTimerManager();
	timers.SetTimerForNextTick(this, &UQPInteractWidget::NativeTestAndQueueInit);
	if (mCustomTickRate > 0.f)
	{
		timers.SetTimer(mCustomTickTimer, FTimerDelegate::CreateWeakLambda(this, [this] { OnCustomTick(mCustomTickRate); }),
			mCustomTickRate, true);
		if (mCallCustomTickOnConstruct)
		{
			OnCustomTick(mCustomTickRate);
		}
	}
}

void UQPInteractWidget::NativeDestruct()
{
	if (APlayerController* const player = GetOwningPlayer())
	{
		player->GetWorld()->GetTimerManager().ClearTimer(mCustomTickTimer);
		if (Exchange(mIgnoresLookInput, false))
		{
			player->SetIgnoreLookInput(false);
		}
		if (Exchange(mIgnoresMoveInput, false))
		{
			player->SetIgnoreMoveInput(false);
		}
	}
	if (Exchange(mHasGamepadCursor, false))
	{
		// The next window creates a cursor of its own if it needs one.
		FQPGamepadCursor::RemoveCursor();
	}
	mBoundActions.Empty();
	mConsumedActions.Empty();
	if (mClearBindingsOnDestruct)
	{
		UQPInputLibrary::ClearBindingsForWidget(this);
	}
	Super::NativeDestruct();
}

void UQPInteractWidget::NativeTestAndQueueInit()
{
	const APlayerController* const player = GetOwningPlayer();
	if (player && IsConstructed())
	{
		player->GetWorld()->GetTimerManager().SetTimerForNextTick(
			this, NativeCanCallInit() ? &UQPInteractWidget::Native_Init : &UQPInteractWidget::NativeTestAndQueueInit);
	}
}

void UQPInteractWidget::Native_Init()
{
	if (GetParent())
	{
		Init();
	}
}

// Input

void UQPInteractWidget::UpdateIgnoreLookInput_Implementation()
{
	APlayerController* const player = GetOwningPlayer();
	if (!player)
	{
		UE_LOG(LogWidget, Warning, TEXT("%s::UpdateIgnoreLookInput has no valid player owner."), *GetName());
	}
	else if (Exchange(mIgnoresLookInput, mUseMouse) != mUseMouse)
	{
		player->SetIgnoreLookInput(mUseMouse);
	}
}

void UQPInteractWidget::UpdateIgnoreMoveInput_Implementation()
{
	APlayerController* const player = GetOwningPlayer();
	if (!player)
	{
		UE_LOG(LogWidget, Warning, TEXT("%s::UpdateIgnoreMoveInput has no valid player owner."), *GetName());
	}
	else if (Exchange(mIgnoresMoveInput, mUseKeyboard) != mUseKeyboard)
	{
		player->SetIgnoreMoveInput(mUseKeyboard);
	}
}

void UQPInteractWidget::IgnoreInputAgain()
{
	mIgnoresLookInput = mIgnoresMoveInput = false;
	UpdateIgnoreLookInput();
	UpdateIgnoreMoveInput();
}

void UQPInteractWidget::SetInputMode_Implementation()
{
	UpdateIgnoreLookInput();
	UpdateIgnoreMoveInput();
	APlayerController* const player = GetOwningPlayer();
	if (mUseGamepadCursor)
	{
		FQPGamepadCursor::EnableAnalogCursor(player, nullptr);
		mHasGamepadCursor = true;
	}
	if (!player)
	{
		return;
	}
	player->SetShowMouseCursor(mUseMouse);
	if (!mUseMouse && !mUseKeyboard)
	{
		UWidgetBlueprintLibrary::SetInputMode_GameOnly(player);
		return;
	}
	UWidgetBlueprintLibrary::SetInputMode_GameAndUIEx(player, mDefaultFocusWidget, mMouseLockMode, mHideCursorDuringCapture);
	PassThroughKeybindings();
}

void UQPInteractWidget::PassThroughKeybindings()
{
	const APlayerController* const player = GetOwningPlayer();
	if (!player || !player->PlayerInput)
	{
		return;
	}
	if (mListenForShortcutPressed)
	{
		for (int32 slot = 1; slot <= 10; ++slot)
		{
			mInputToPassThrough.AddUnique(*FString::Printf(TEXT("Shortcut%d"), slot));
		}
	}
	const TArray<FInputActionKeyMapping>& mappings = player->PlayerInput->ActionMappings;
	TSet<FKey> keysToPass;
	for (const FInputActionKeyMapping& mapping : mappings)
	{
		if (mInputToPassThrough.Contains(mapping.ActionName))
		{
			keysToPass.Add(mapping.Key);
		}
	}
	// This function runs again when a window above this one closes. Actions that are bound already must not be bound again.
	const TSet<FName> boundBefore = mBoundActions;
	TSet<FName> copied;
	for (const FInputActionKeyMapping& mapping : mappings)
	{
		const FName action = mapping.ActionName;
		if (!keysToPass.Contains(mapping.Key) && !mInputToPassThrough.Contains(action) && action != TEXT("PauseGame"))
		{
			UE_LOG(LogWidget, Log, TEXT("%s::SetInputMode will consume action '%s' bound to key '%s'"), *GetName(),
				*action.ToString(), *mapping.Key.ToString());
			FOnInputAction consume;
			consume.BindDynamic(this, &UQPInteractWidget::OnConsume);
			for (const EInputEvent event : {IE_Pressed, IE_Released, IE_DoubleClick})
			{
				if (!boundBefore.Contains(action))
				{
					ListenForInputAction(action, event, true, consume);
				}
			}
			mBoundActions.Add(action);
			mConsumedActions.Add(action);
			continue;
		}
		keysToPass.Add(mapping.Key);
		UE_LOG(LogWidget, Log, TEXT("%s::SetInputMode will not consume input '%s'"), *GetName(), *action.ToString());
		if (!InputComponent)
		{
			InitializeInputComponent();
		}
		const FInputActionBinding* const binding =
			player->InputComponent
				? player->InputComponent->GetActionBindings().FindByPredicate(
					  [action](const FInputActionBinding& candidate) { return candidate.GetActionName() == action; })
				: nullptr;
		if (binding && InputComponent && !copied.Contains(action) && !boundBefore.Contains(action))
		{
			copied.Add(action);
			mBoundActions.Add(action);
			UE_LOG(LogWidget, Log, TEXT("%s::SetInputMode will copy input '%s'"), *GetName(), *action.ToString());
			FInputActionBinding copy = *binding;
			copy.bConsumeInput = true;
			copy.bExecuteWhenPaused = false;
			InputComponent->AddActionBinding(MoveTemp(copy));
		}
	}
}

void UQPInteractWidget::OnConsume()
{
	UE_LOG(LogWidget, Log, TEXT("%s::OnConsume consumed input."), *GetName());
}

void UQPInteractWidget::OnEscapePressed_Implementation()
{
	const APlayerController* const player = GetOwningPlayer();
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	if (hud && hud->GetGameUI())
	{
		hud->GetGameUI()->PopAllWidgets();
	}
}

// Focus

UWidget* UQPInteractWidget::FindFocusAmong(TSubclassOf<UUserWidget> type, const TCHAR* whenRejected) const
{
	TArray<UUserWidget*> candidates;
	UWidgetBlueprintLibrary::GetAllWidgetsOfClass(GetOwningPlayer(), candidates, type, false);
	for (UUserWidget* const candidate : candidates)
	{
		if (candidate && candidate->GetParent() && candidate->GetCachedWidget())
		{
			return candidate;
		}
		UE_LOG(LogWidget, Log, TEXT("%s %s"), whenRejected, *GetFullNameSafe(candidate));
	}
	return nullptr;
}

void UQPInteractWidget::SetupDefaultFocus_Implementation()
{
	if (!GetOwningPlayer())
	{
		return;
	}
	UWidget* widget = nullptr;
	if (mDefaultFocusWidgetClass)
	{
		widget = FindFocusAmong(mDefaultFocusWidgetClass, TEXT("Can't use widget for focus"));
	}
	else if (UWidget* const button = FindFocusAmong(UQPTitleButton::StaticClass(), TEXT("Can't use button for focus")))
	{
		widget = button;
		UE_LOG(LogWidget, Log, TEXT("#######setting focus to a button with internal state %s"),
			*button->GetCachedWidget()->ToString());
	}
	if (widget)
	{
		SetDefaultFocusWidget(widget);
	}
}

void UQPInteractWidget::SetDefaultFocusWidget(UWidget* widget)
{
	if (!widget)
	{
		return;
	}
	if (const TSharedPtr<SWidget> slateWidget = widget->GetCachedWidget())
	{
		if (slateWidget->SupportsKeyboardFocus())
		{
			mDefaultFocusWidget = widget;
		}
		else
		{
			UE_LOG(LogWidget, Warning, TEXT("%s: Trying to set the default focus widget with a widget that isn't focusable: %s"),
				*GetName(), *widget->GetName());
		}
		return;
	}
	UE_LOG(LogWidget, Log, TEXT("Widget has no internal state %s"), *widget->GetFullName());
	if (UWorld* const world = GetWorld())
	{
		world->GetTimerManager().SetTimerForNextTick(this, &UQPInteractWidget::SetupDefaultFocus);
	}
}

void UQPInteractWidget::OnPushedToGameUI()
{
	if (UWidget* const widget = UQPBlueprintFunctionLibrary::FindWidgetToFocus(this, EQPFocusReason::Navigation))
	{
		UE_LOG(LogWidget, Log, TEXT("OnPushedToGameUI [%s] - widgetToFocus %s"), *GetName(), *widget->GetFullName());
		widget->SetUserFocus(GetOwningPlayer());
	}
}

// Copying the settings of one building to another

static AQPPlayerState* FindPlayerState(const UUserWidget& widget)
{
	const APlayerController* const player = widget.GetOwningPlayer();
	return player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
}

void UQPInteractWidget::CopyFactoryClipboard()
{
	AQPPlayerState* const player = FindPlayerState(*this);
	if (player && mInteractObject)
	{
		player->CopyFactoryClipboard(mInteractObject);
	}
}

void UQPInteractWidget::PasteFactoryClipboard()
{
	AQPPlayerState* const player = FindPlayerState(*this);
	if (player && mInteractObject)
	{
		player->PasteFactoryClipboard(mInteractObject);
	}
}
