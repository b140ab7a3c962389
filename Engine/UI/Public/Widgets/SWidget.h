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
 * An element of the user interface. Events pass through the tree of widgets.
 *
 * Created with SNew. The parent widget and the creator keep it alive. A widget is on screen if the root of its tree is a window.
 */
class ENGINE_API SWidget : public TSharedFromThis<SWidget>
{
public:
	virtual ~SWidget();

	// Event handlers. Preview events go from the window to the focused widget, all others the opposite way.

	virtual FReply OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyUp(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyChar(const FGeometry& geometry, const FCharacterEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnAnalogValueChanged(const FGeometry& geometry, const FAnalogInputEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	/** Called for the second press of a double click. By default, it is handled like a normal press. */
	virtual FReply OnMouseButtonDoubleClick(const FGeometry& geometry, const FPointerEvent& event)
	{
		return OnMouseButtonDown(geometry, event);
	}
	virtual FReply OnMouseMove(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	/** Called when the cursor enters this widget or a widget inside it. */
	virtual void OnMouseEnter(const FGeometry& geometry, const FPointerEvent& event) {}
	virtual void OnMouseLeave(const FPointerEvent& event) {}
	virtual FReply OnFocusReceived(const FGeometry& geometry, const FFocusEvent& event) { return FReply::Unhandled(); }
	virtual void OnFocusLost(const FFocusEvent& event) {}
	/** Called before OnFocusLost and OnFocusReceived, for each widget on the old and on the new focus path. */
	virtual void OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) {}
	virtual bool SupportsKeyboardFocus() const { return false; }

	virtual void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const {}
	/** Returns false if this widget hides the child, as a switcher does with all of its children except one. */
	virtual bool ValidatePathToChild(const SWidget* child) const { return true; }
	TSharedPtr<SWidget> GetParentWidget() const { return ParentWidget.Pin(); }
	/** Called by the new parent. When the widget is removed, the old parent calls this function with null. */
	void AssignParentWidget(const TSharedPtr<SWidget>& parent);
	bool IsOnScreen() const { return bIsOnScreen; }
	/** Returns true if the widget is visible and its parent does not hide it. Ignores whether the parent itself is visible. */
	bool IsShownByParent() const;

	EVisibility GetVisibility() const { return Visibility.Get(EVisibility::Visible); }
	void SetVisibility(TAttribute<EVisibility> visibility) { Visibility = MoveTemp(visibility); }
	const FGeometry& GetTickSpaceGeometry() const { return TickSpaceGeometry; }
	const FGeometry& GetPaintSpaceGeometry() const { return PaintSpaceGeometry; }
	const FGeometry& GetCachedGeometry() const { return TickSpaceGeometry; }
	/** Game code has to call this, because the engine computes no layout. */
	void SetGeometry(const FGeometry& tickSpace, const FGeometry& paintSpace);

	bool HasKeyboardFocus() const;
	/** Returns the name of the class, such as "SButton". */
	FName GetType() const { return Type; }
	FString ToString() const { return Type.ToString(); }
	void SetType(FName type) { Type = type; }

	/** Called when navigation would leave this widget. Returns the widget that gets the focus, or null to keep it. */
	using FNavigationRule = TDelegate<TSharedPtr<SWidget>(EUINavigation)>;
	void SetNavigationRule(EUINavigation direction, FNavigationRule rule);
	const FNavigationRule* FindNavigationRule(EUINavigation direction) const;

protected:
	SWidget() = default;

	/** Called each frame while the widget is on screen. The constructor has to call SetCanTick to enable it. */
	virtual void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) {}
	void SetCanTick(bool canTick) { bCanTick = canTick; }
	/**
	 * Called when the widget appears on screen or disappears. OnScreenEntered is called for the children first, OnScreenLeft for the parent
	 * first.
	 */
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

/** Used instead of null in places where no widget is set. */
class ENGINE_API SNullWidget
{
public:
	static const TSharedRef<SWidget> NullWidget;
};
