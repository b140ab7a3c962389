#pragma once

#include "UObject/WeakObjectPtrTemplates.h"
#include "Widgets/SOverlay.h"

class UGameViewportClient;

class FViewportSlot : public TSlotBase<FViewportSlot>
{
public:
	int32 ZOrder = 0;
};

/** The widget that shows the game. Passes input events to the viewport client if no widget in front handles them. */
class ENGINE_API SViewport : public TPanel<FViewportSlot>
{
	SLATE_BEGIN_ARGS(SViewport) {}
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) {}
	void SetClient(UGameViewportClient* client);

	/** Adds a widget in front of the game. Higher zOrders are on top, and among equal ones the newest. */
	void AddContent(const TSharedRef<SWidget>& widget, int32 zOrder);

	bool SupportsKeyboardFocus() const override { return true; }
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnKeyUp(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnAnalogValueChanged(const FGeometry& geometry, const FAnalogInputEvent& event) override;
	FReply OnMouseMove(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonDoubleClick(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) override;
	void OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) override;
	FReply OnFocusReceived(const FGeometry& geometry, const FFocusEvent& event) override;
	void OnFocusLost(const FFocusEvent& event) override;

private:
	FReply Hand(const FKey& key, enum EInputEvent event, float amount, int32 user);

	TWeakObjectPtr<UGameViewportClient> Client;
};
