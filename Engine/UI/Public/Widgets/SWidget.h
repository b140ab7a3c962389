#pragma once

#include "Containers/Array.h"
#include "Input/Reply.h"
#include "Layout/Geometry.h"
#include "Layout/Visibility.h"
#include "Misc/Attribute.h"
#include "Templates/Function.h"
#include "Types/SlateEnums.h"
#include "UObject/NameTypes.h"

class FWeakWidgetPath;
class FWidgetPath;

/**
 * An element of the user interface, in a tree through which events are passed. Nothing is drawn.
 *
 * Created with SNew. Its parent and its creator hold references. It is on screen while the root of its tree is a window.
 */
class ENGINE_API SWidget : public TSharedFromThis<SWidget>
{
public:
	virtual ~SWidget();

	// Event handlers. Preview events go from the window down, all others from the focused widget up.

	virtual FReply OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyUp(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyChar(const FGeometry& geometry, const FCharacterEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnAnalogValueChanged(const FGeometry& geometry, const FAnalogInputEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	/** Called for the second press of a double click. By default, handles it like a single press. */
	virtual FReply OnMouseButtonDoubleClick(const FGeometry& geometry, const FPointerEvent& event)
	{
		return OnMouseButtonDown(geometry, event);
	}
	virtual FReply OnMouseMove(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	/** Called when the mouse enters the widget or a widget inside it, and when it has left all of them. */
	virtual void OnMouseEnter(const FGeometry& geometry, const FPointerEvent& event) {}
	virtual void OnMouseLeave(const FPointerEvent& event) {}
	virtual FReply OnFocusReceived(const FGeometry& geometry, const FFocusEvent& event) { return FReply::Unhandled(); }
	virtual void OnFocusLost(const FFocusEvent& event) {}
	/** Called on each widget of the old and the new focus path, before OnFocusLost and OnFocusReceived. */
	virtual void OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) {}
	virtual bool SupportsKeyboardFocus() const { return false; }

	virtual void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const {}
	/** Returns false for a child that is not shown at the moment, whatever its own visibility is. */
	virtual bool ValidatePathToChild(const SWidget* child) const { return true; }
	TSharedPtr<SWidget> GetParentWidget() const { return ParentWidget.Pin(); }
	/** Called by the new parent, or with null by the old one. */
	void AssignParentWidget(const TSharedPtr<SWidget>& parent);
	bool IsOnScreen() const { return bIsOnScreen; }
	/** Returns true if the widget is visible and its parent shows it. */
	bool IsShownByParent() const;

	EVisibility GetVisibility() const { return Visibility.Get(EVisibility::Visible); }
	void SetVisibility(TAttribute<EVisibility> visibility) { Visibility = MoveTemp(visibility); }
	const FGeometry& GetTickSpaceGeometry() const { return TickSpaceGeometry; }
	const FGeometry& GetPaintSpaceGeometry() const { return PaintSpaceGeometry; }
	const FGeometry& GetCachedGeometry() const { return TickSpaceGeometry; }
	/** There is no layout, so the geometry has to be set, for example by tests. */
	void SetGeometry(const FGeometry& tickSpace, const FGeometry& paintSpace);

	bool HasKeyboardFocus() const;
	/** Returns the name of the class, such as "SButton". */
	FName GetType() const { return Type; }
	FString ToString() const { return Type.ToString(); }
	void SetType(FName type) { Type = type; }

	/** Called when navigation in a direction would leave this widget. Returns the next widget, or null to keep the focus. */
	using FNavigationRule = TDelegate<TSharedPtr<SWidget>(EUINavigation)>;
	void SetNavigationRule(EUINavigation direction, FNavigationRule rule);
	const FNavigationRule* FindNavigationRule(EUINavigation direction) const;

protected:
	SWidget() = default;

	/** Called each frame while on screen, if the constructor has called SetCanTick. */
	virtual void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) {}
	void SetCanTick(bool canTick) { bCanTick = canTick; }
	/** OnScreenEntered is called on the children first, OnScreenLeft on the parent first. */
	virtual void OnScreenEntered() {}
	virtual void OnScreenLeft() {}

private:
	friend class FSlateApplication;
	friend class SWindow;

	void SetOnScreen(bool isOnScreen);
	/** Returns true if neither the widget nor any of its parents is hidden. */
	bool IsShown() const;

	TWeakPtr<SWidget> ParentWidget;
	TAttribute<EVisibility> Visibility;
	FGeometry TickSpaceGeometry;
	FGeometry PaintSpaceGeometry;
	TArray<TPair<EUINavigation, FNavigationRule>> NavigationRules;
	FName Type;
	bool bIsOnScreen = false;
	bool bCanTick = false;
	/** True while the widget is in the application's list of ticking widgets. */
	bool bIsTicking = false;
};

/** Used where there is no widget. */
class ENGINE_API SNullWidget
{
public:
	static const TSharedRef<SWidget> NullWidget;
};
