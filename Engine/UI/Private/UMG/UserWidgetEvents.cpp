#include "Blueprint/UserWidget.h"
#include "Components/InputComponent.h"
#include "GameFramework/InputSettings.h"
#include "GameFramework/PlayerController.h"
#include "Layout/WidgetPath.h"
#include "Slate/SObjectWidget.h"

void UUserWidget::NativeOnInitialized()
{
	OnInitialized();
}

void UUserWidget::NativePreConstruct()
{
	PreConstruct(false);
}

void UUserWidget::NativeConstruct()
{
	Construct();
}

void UUserWidget::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Tick(geometry, deltaTime);
}

void UUserWidget::NativeDestruct()
{
	UnregisterInputComponent();
	InputComponent = nullptr;
	Destruct();
}

FReply UUserWidget::NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	return OnPreviewKeyDown(geometry, event).NativeReply;
}

FReply UUserWidget::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	return OnKeyDown(geometry, event).NativeReply;
}

FReply UUserWidget::NativeOnKeyUp(const FGeometry& geometry, const FKeyEvent& event)
{
	return OnKeyUp(geometry, event).NativeReply;
}

FReply UUserWidget::NativeOnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	return OnPreviewMouseButtonDown(geometry, event).NativeReply;
}

FReply UUserWidget::NativeOnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	return OnMouseButtonDown(geometry, event).NativeReply;
}

FReply UUserWidget::NativeOnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event)
{
	return OnMouseButtonUp(geometry, event).NativeReply;
}

void UUserWidget::NativeOnMouseEnter(const FGeometry& geometry, const FPointerEvent& event)
{
	OnMouseEnter(geometry, event);
}

void UUserWidget::NativeOnMouseLeave(const FPointerEvent& event)
{
	OnMouseLeave(event);
}

FReply UUserWidget::NativeOnFocusReceived(const FGeometry& geometry, const FFocusEvent& event)
{
	return OnFocusReceived(geometry, event).NativeReply;
}

void UUserWidget::NativeOnFocusLost(const FFocusEvent& event)
{
	OnFocusLost(event);
}

void UUserWidget::NativeOnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event)
{
	const SWidget* const widget = GetCachedWidget().Get();
	const bool was = previous.ContainsWidget(widget);
	const bool is = next.ContainsWidget(widget);
	if (is && !was)
	{
		OnAddedToFocusPath(event);
	}
	else if (was && !is)
	{
		OnRemovedFromFocusPath(event);
	}
}

void UUserWidget::InitializeInputComponent()
{
	if (APlayerController* const player = GetOwningPlayer())
	{
		InputComponent = NewObject<UInputComponent>(this, UInputSettings::GetDefaultInputComponentClass());
		player->PushInputComponent(InputComponent);
	}
}

void UUserWidget::RegisterInputComponent()
{
	if (!InputComponent)
	{
		InitializeInputComponent();
	}
	else if (APlayerController* const player = GetOwningPlayer())
	{
		player->PushInputComponent(InputComponent);
	}
}

void UUserWidget::UnregisterInputComponent()
{
	if (APlayerController* const player = InputComponent ? GetOwningPlayer() : nullptr)
	{
		player->PopInputComponent(InputComponent);
	}
}

void UUserWidget::ListenForInputAction(
	FName ActionName, TEnumAsByte<EInputEvent> EventType, bool bConsume, FOnInputAction Callback)
{
	if (!InputComponent)
	{
		InitializeInputComponent();
	}
	if (InputComponent)
	{
		FInputActionBinding binding(ActionName, EventType);
		binding.bConsumeInput = bConsume;
		binding.ActionDelegate.BindWeakLambda(this, [this, Callback](FKey) { OnInputAction(Callback); });
		InputComponent->AddActionBinding(MoveTemp(binding));
	}
}

void UUserWidget::OnInputAction(FOnInputAction callback)
{
	callback.ExecuteIfBound();
}
