#include "Engine/GameViewportClient.h"

#include "Blueprint/UserWidget.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerInput.h"
#include "Slate/SObjectWidget.h"
#include "Slate/SViewport.h"
#include "Widgets/SWindow.h"

UGameViewportClient::UGameViewportClient() : InputMode(MakeUnique<FInputModeDataBase>(FInputModeGameOnly())) {}

UGameViewportClient::~UGameViewportClient() = default;

UWorld* UGameViewportClient::GetWorld() const
{
	return GameInstance ? GameInstance->GetWorld() : nullptr;
}

void UGameViewportClient::PostInitProperties()
{
	Super::PostInitProperties();
	if (IsTemplate())
	{
		return;
	}
	if (FSlateApplication::IsInitialized())
	{
		Window = SNew(SWindow)[SAssignNew(ViewportWidget, SViewport)];
		ViewportWidget->SetClient(this);
		FSlateApplication::Get().RegisterGameViewport(ViewportWidget.ToSharedRef());
		FSlateApplication::Get().SetUserFocusToGameViewport(0);
		FWorldDelegates::OnWorldBeginTearDown.AddUObject(this, &UGameViewportClient::OnWorldBeginTearDown);
	}
}

FViewport::FOnViewportResized FViewport::ViewportResizedEvent;

bool FViewport::KeyState(const FKey& key) const
{
	return FSlateApplication::IsInitialized() && FSlateApplication::Get().IsKeyHeld(key);
}

bool UGameViewportClient::InputKey(const FInputKeyEventArgs& event)
{
	if (IgnoreInput() || !GameInstance)
	{
		return false;
	}
	for (ULocalPlayer* const player : GameInstance->GetLocalPlayers())
	{
		if (player->GetControllerId() == event.ControllerId && player->PlayerController)
		{
			return player->PlayerController->InputKey(FInputKeyParams(event.Key, event.Event, event.AmountDepressed));
		}
	}
	return false;
}

void UGameViewportClient::SetInputMode(const FInputModeDataBase& mode)
{
	InputMode = MakeUnique<FInputModeDataBase>(mode);
	if (FSlateApplication::IsInitialized())
	{
		const TSharedPtr<SWidget> focus = mode.FocusViewport ? TSharedPtr<SWidget>(ViewportWidget) : mode.WidgetToFocus;
		if (focus)
		{
			FSlateApplication::Get().SetKeyboardFocus(focus);
		}
	}
}

bool UGameViewportClient::IgnoreInput() const
{
	return InputMode->IgnoreGameInput;
}

void FInputModeDataBase::Apply(UGameViewportClient& viewport) const
{
	viewport.SetInputMode(*this);
}

void UGameViewportClient::AddViewportWidgetContent(TSharedRef<SWidget> widget, int32 zOrder)
{
	if (ViewportWidget)
	{
		ViewportWidget->AddContent(widget, zOrder);
	}
}

void UGameViewportClient::RemoveViewportWidgetContent(TSharedRef<SWidget> widget)
{
	if (ViewportWidget)
	{
		ViewportWidget->RemoveSlot(widget);
	}
}

bool UGameViewportClient::HasViewportWidgetContent(const TSharedRef<SWidget>& widget) const
{
	return ViewportWidget && widget->GetParentWidget() == ViewportWidget;
}

void UGameViewportClient::OnWorldBeginTearDown(UWorld* world)
{
	for (int32 index = ViewportWidget->NumSlots() - 1; index >= 0; --index)
	{
		// Checks the index in each iteration, because removing a widget may also remove other widgets.
		const TSharedRef<SWidget> widget =
			index < ViewportWidget->NumSlots() ? ViewportWidget->GetSlot(index).GetWidget() : SNullWidget::NullWidget;
		if (widget->GetType() == TEXT("SObjectWidget"))
		{
			const UUserWidget* const user = static_cast<const SObjectWidget&>(widget.Get()).GetWidgetObject();
			if (user && user->GetWorld() == world)
			{
				ViewportWidget->RemoveSlot(widget);
			}
		}
	}
}

void UGameViewportClient::AddViewportWidgetForPlayer(ULocalPlayer*, TSharedRef<SWidget> widget, int32 zOrder)
{
	AddViewportWidgetContent(widget, zOrder);
}

void UGameViewportClient::RemoveViewportWidgetForPlayer(ULocalPlayer*, TSharedRef<SWidget> widget)
{
	RemoveViewportWidgetContent(widget);
}

void SViewport::SetClient(UGameViewportClient* client)
{
	Client = client;
}

void SViewport::AddContent(const TSharedRef<SWidget>& widget, int32 zOrder)
{
	int32 place = NumSlots();
	while (place > 0 && GetSlot(place - 1).ZOrder > zOrder)
	{
		--place;
	}
	AddSlot(place)[widget].ZOrder = zOrder;
}

FReply SViewport::Hand(const FKey& key, EInputEvent event, float amount, int32 user)
{
	UGameViewportClient* const client = Client.Get();
	const bool isTaken = client && client->InputKey({&client->Viewport, user, key, event, amount});
	return isTaken ? FReply::Handled() : FReply::Unhandled();
}

FReply SViewport::OnKeyDown(const FGeometry&, const FKeyEvent& event)
{
	return Hand(event.GetKey(), event.IsRepeat() ? IE_Repeat : IE_Pressed, 1.f, event.GetUserIndex());
}

FReply SViewport::OnKeyUp(const FGeometry&, const FKeyEvent& event)
{
	return Hand(event.GetKey(), IE_Released, 0.f, event.GetUserIndex());
}

FReply SViewport::OnAnalogValueChanged(const FGeometry&, const FAnalogInputEvent& event)
{
	return Hand(event.GetKey(), IE_Axis, event.GetAnalogValue(), event.GetUserIndex());
}

FReply SViewport::OnMouseMove(const FGeometry&, const FPointerEvent& event)
{
	const FVector2D delta = event.GetCursorDelta();
	// On the screen, Y increases downwards. In the game, an upward movement of the mouse is positive.
	Hand(EKeys::MouseX, IE_Axis, float(delta.X), event.GetUserIndex());
	return Hand(EKeys::MouseY, IE_Axis, float(-delta.Y), event.GetUserIndex());
}

FReply SViewport::OnMouseButtonDown(const FGeometry&, const FPointerEvent& event)
{
	return Hand(event.GetEffectingButton(), IE_Pressed, 1.f, event.GetUserIndex());
}

FReply SViewport::OnMouseButtonUp(const FGeometry&, const FPointerEvent& event)
{
	return Hand(event.GetEffectingButton(), IE_Released, 0.f, event.GetUserIndex());
}

FReply SViewport::OnMouseButtonDoubleClick(const FGeometry&, const FPointerEvent& event)
{
	return Hand(event.GetEffectingButton(), IE_DoubleClick, 1.f, event.GetUserIndex());
}

FReply SViewport::OnMouseWheel(const FGeometry&, const FPointerEvent& event)
{
	// Each notch of the mouse wheel counts as a key that is pressed and released.
	const FKey& key = event.GetWheelDelta() < 0.f ? EKeys::MouseScrollDown : EKeys::MouseScrollUp;
	Hand(key, IE_Pressed, 1.f, event.GetUserIndex());
	Hand(key, IE_Released, 0.f, event.GetUserIndex());
	return Hand(EKeys::MouseWheelAxis, IE_Axis, event.GetWheelDelta(), event.GetUserIndex());
}

void SViewport::OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event)
{
	// Releases all held keys, because the game is not notified when the player releases them.
	if (previous.ContainsWidget(this) && !next.ContainsWidget(this))
	{
		OnFocusLost(event);
	}
}

FReply SViewport::OnFocusReceived(const FGeometry&, const FFocusEvent&)
{
	if (UGameViewportClient* const client = Client.Get())
	{
		client->Viewport.bHasFocus = true;
		client->ReceivedFocus(&client->Viewport);
	}
	return FReply::Handled();
}

void SViewport::OnFocusLost(const FFocusEvent&)
{
	if (UGameViewportClient* const client = Client.Get())
	{
		client->Viewport.bHasFocus = false;
		client->LostFocus(&client->Viewport);
	}
}
