#pragma once

#include "UObject/GCObject.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "Widgets/SCompoundWidget.h"

class UUserWidget;

/** Slate widget of a user widget. Passes events to the user widget, and keeps it alive while it is on screen. */
class ENGINE_API SObjectWidget : public SCompoundWidget, public FGCObject
{
	SLATE_BEGIN_ARGS(SObjectWidget) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_END_ARGS()

	SObjectWidget() { SetCanTick(true); }
	~SObjectWidget() override;
	void Construct(const FArguments& arguments, UUserWidget* widget);

	/** Returns null if the user widget was garbage collected. */
	UUserWidget* GetWidgetObject() const { return Widget.Get(); }

	FReply OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnKeyUp(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) override;
	void OnMouseEnter(const FGeometry& geometry, const FPointerEvent& event) override;
	void OnMouseLeave(const FPointerEvent& event) override;
	FReply OnFocusReceived(const FGeometry& geometry, const FFocusEvent& event) override;
	void OnFocusLost(const FFocusEvent& event) override;
	void OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) override;
	bool SupportsKeyboardFocus() const override;

	void AddReferencedObjects(FReferenceCollector& collector) override;
	FString GetReferencerName() const override;

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;
	void OnScreenEntered() override;
	void OnScreenLeft() override;

private:
	TWeakObjectPtr<UUserWidget> Widget;
};
