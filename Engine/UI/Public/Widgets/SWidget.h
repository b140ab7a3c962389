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
 * A piece of the user interface: part of a tree that events travel through. Nothing is drawn.
 *
 * Made by SNew; held by its parent and by whoever made it. It is on screen as long as its topmost parent is a window.
 */
class ENGINE_API SWidget : public TSharedFromThis<SWidget>
{
public:
	virtual ~SWidget();

	// Events, from the window down in the preview and from the focused widget out afterwards.

	virtual FReply OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyUp(const FGeometry& geometry, const FKeyEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnKeyChar(const FGeometry& geometry, const FCharacterEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnAnalogValueChanged(const FGeometry& geometry, const FAnalogInputEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	/** In the place of the second press. Who does not care hears that press. */
	virtual FReply OnMouseButtonDoubleClick(const FGeometry& geometry, const FPointerEvent& event)
	{
		return OnMouseButtonDown(geometry, event);
	}
	virtual FReply OnMouseMove(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	virtual FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) { return FReply::Unhandled(); }
	/** The mouse came over the widget or something inside it, and left all of it. */
	virtual void OnMouseEnter(const FGeometry& geometry, const FPointerEvent& event) {}
	virtual void OnMouseLeave(const FPointerEvent& event) {}
	virtual FReply OnFocusReceived(const FGeometry& geometry, const FFocusEvent& event) { return FReply::Unhandled(); }
	virtual void OnFocusLost(const FFocusEvent& event) {}
	/** Told to each widget of the old and the new path. */
	virtual void OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) {}
	virtual bool SupportsKeyboardFocus() const { return false; }

	// The tree.

	virtual void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const {}
	/** False for a child that is kept but not shown, whatever its own visibility says. */
	virtual bool ValidatePathToChild(const SWidget* child) const { return true; }
	TSharedPtr<SWidget> GetParentWidget() const { return ParentWidget.Pin(); }
	/** Called by the new parent, or with null by the old one. */
	void AssignParentWidget(const TSharedPtr<SWidget>& parent);
	bool IsOnScreen() const { return bIsOnScreen; }
	/** Neither the widget itself nor its parent hides it. */
	bool IsShownByParent() const;

	// State.

	EVisibility GetVisibility() const { return Visibility.Get(EVisibility::Visible); }
	void SetVisibility(TAttribute<EVisibility> visibility) { Visibility = MoveTemp(visibility); }
	const FGeometry& GetTickSpaceGeometry() const { return TickSpaceGeometry; }
	const FGeometry& GetPaintSpaceGeometry() const { return PaintSpaceGeometry; }
	const FGeometry& GetCachedGeometry() const { return TickSpaceGeometry; }
	/** There is no layout: tests say where things are. */
	void SetGeometry(const FGeometry& tickSpace, const FGeometry& paintSpace);

	bool HasKeyboardFocus() const;
	/** "SButton" */
	FName GetType() const { return Type; }
	FString ToString() const { return Type.ToString(); }
	void SetType(FName type) { Type = type; }

	/** Says who gets the focus in a direction when nobody inside this widget does. None means that it stays. */
	using FNavigationRule = TDelegate<TSharedPtr<SWidget>(EUINavigation)>;
	void SetNavigationRule(EUINavigation direction, FNavigationRule rule);
	const FNavigationRule* FindNavigationRule(EUINavigation direction) const;

protected:
	SWidget() = default;

	/** Each frame while on screen, for those that ask for it in their constructor. */
	virtual void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) {}
	void SetCanTick(bool canTick) { bCanTick = canTick; }
	/** Children come first, and go last. */
	virtual void OnScreenEntered() {}
	virtual void OnScreenLeft() {}

private:
	friend class FSlateApplication;
	friend class SWindow;

	void SetOnScreen(bool isOnScreen);
	/** Nothing between the window and this hides it. */
	bool IsShown() const;

	TWeakPtr<SWidget> ParentWidget;
	TAttribute<EVisibility> Visibility;
	FGeometry TickSpaceGeometry;
	FGeometry PaintSpaceGeometry;
	TArray<TPair<EUINavigation, FNavigationRule>> NavigationRules;
	FName Type;
	bool bIsOnScreen = false;
	bool bCanTick = false;
	/** The application has it on its list. */
	bool bIsTicking = false;
};

/** Stands where no widget is wanted. */
class ENGINE_API SNullWidget
{
public:
	static const TSharedRef<SWidget> NullWidget;
};
