#include "Engine/GameViewportClient.h"

#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerInput.h"
#include "Slate/SViewport.h"

UGameViewportClient::UGameViewportClient() : InputMode(MakeUnique<FInputModeDataBase>(FInputModeGameOnly())) {}

UGameViewportClient::~UGameViewportClient() = default;

UWorld* UGameViewportClient::GetWorld() const
{
	return GameInstance ? GameInstance->GetWorld() : nullptr;
}

void UGameViewportClient::PostInitProperties()
{
	Super::PostInitProperties();
	if (!IsTemplate() && FSlateApplication::IsInitialized())
	{
		ViewportWidget = SNew(SViewport);
		ViewportWidget->SetClient(this);
		FSlateApplication::Get().SetKeyboardFocus(ViewportWidget);
	}
}

// Keys.

bool UGameViewportClient::InputKey(const FInputKeyEventArgs& event)
{
	if (event.Event == IE_Pressed)
	{
		Viewport.HeldKeys.Add(event.Key);
	}
	else if (event.Event == IE_Released)
	{
		Viewport.HeldKeys.Remove(event.Key);
	}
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

void UGameViewportClient::ReceivedFocus(FViewport*)
{
	Viewport.bHasFocus = true;
}

void UGameViewportClient::LostFocus(FViewport*)
{
	Viewport.bHasFocus = false;
	Viewport.HeldKeys.Empty();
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

// Widgets over the game.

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
		ViewportWidget->RemoveContent(widget);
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
	const int32 above = Contents.IndexOfByPredicate([zOrder](const FContent& content) { return content.ZOrder > zOrder; });
	Contents.Insert(FContent{widget, zOrder}, above == INDEX_NONE ? Contents.Num() : above);
	widget->AssignParentWidget(AsShared());
}

void SViewport::RemoveContent(const TSharedRef<SWidget>& widget)
{
	const int32 removed = Contents.RemoveAll([&widget](const FContent& content) { return content.Widget == widget; });
	if (removed > 0)
	{
		widget->AssignParentWidget(nullptr);
	}
}

void SViewport::ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const
{
	for (const FContent& content : Contents)
	{
		visit(content.Widget);
	}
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

FReply SViewport::OnMouseButtonDown(const FGeometry&, const FPointerEvent& event)
{
	return Hand(event.GetEffectingButton(), IE_Pressed, 1.f, event.GetUserIndex());
}

FReply SViewport::OnMouseButtonUp(const FGeometry&, const FPointerEvent& event)
{
	return Hand(event.GetEffectingButton(), IE_Released, 0.f, event.GetUserIndex());
}

FReply SViewport::OnFocusReceived(const FGeometry&, const FFocusEvent&)
{
	if (UGameViewportClient* const client = Client.Get())
	{
		client->ReceivedFocus(&client->Viewport);
	}
	return FReply::Handled();
}

void SViewport::OnFocusLost(const FFocusEvent&)
{
	if (UGameViewportClient* const client = Client.Get())
	{
		client->LostFocus(&client->Viewport);
	}
}
