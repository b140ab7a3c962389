#pragma once

#include "Framework/Application/IInputProcessor.h"
#include "Framework/Application/NavigationConfig.h"
#include "Input/Reply.h"
#include "Layout/WidgetPath.h"

class SWidget;

/** A person at the screen, as widgets know them. */
class FSlateUser
{
public:
	void SetCursorVisibility(bool visible) { bIsCursorVisible = visible; }
	bool IsCursorVisible() const { return bIsCursorVisible; }
	bool IsWidgetUnderCursor(const TSharedPtr<SWidget>& widget) const;
	TSharedPtr<SWidget> GetFocusedWidget() const { return FocusPath.GetLastWidget(); }

	/** From the window down; set by tests, since there is no cursor. */
	FWidgetPath WidgetsUnderCursor;

private:
	friend class FSlateApplication;
	FWeakWidgetPath FocusPath;
	bool bIsCursorVisible = true;
};

/**
 * Takes input to whom it concerns: processors first, then widgets, then the viewport and through it the game.
 *
 * Exists wherever somebody may play, so not on a dedicated server: ask IsInitialized before anything else. Game thread only.
 */
class ENGINE_API FSlateApplication
{
public:
	static void Create();
	static void Shutdown();
	static bool IsInitialized() { return Current != nullptr; }
	static FSlateApplication& Get();

	/** The user of this number; null for one who is not there. */
	TSharedPtr<FSlateUser> GetUser(int32 index) const { return index == 0 ? TSharedPtr<FSlateUser>(User) : nullptr; }
	TSharedPtr<FSlateUser> GetCursorUser() const { return User; }

	// The road of a key. True when somebody took it.

	bool ProcessKeyDownEvent(const FKeyEvent& event);
	bool ProcessKeyUpEvent(const FKeyEvent& event);
	bool ProcessAnalogInputEvent(const FAnalogInputEvent& event);
	bool ProcessMouseButtonDownEvent(const FPointerEvent& event);
	bool ProcessMouseButtonUpEvent(const FPointerEvent& event);
	void Tick(float deltaTime);

	/** Index 0 is asked first; without one the processor comes last. */
	bool RegisterInputPreProcessor(TSharedPtr<IInputProcessor> processor, int32 index = INDEX_NONE);
	void UnregisterInputPreProcessor(const TSharedPtr<IInputProcessor>& processor);

	// Focus.

	/** Nothing happens when it is there already. A handler that sets another focus has the last word. */
	bool SetUserFocus(uint32 user, const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetKeyboardFocus(const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	void ClearUserFocus(uint32 user, EFocusCause cause = EFocusCause::Cleared);
	TSharedPtr<SWidget> GetUserFocusedWidget(uint32 user) const { return User->GetFocusedWidget(); }
	TSharedPtr<SWidget> GetKeyboardFocusedWidget() const { return User->GetFocusedWidget(); }
	bool HasFocusedDescendants(const TSharedRef<SWidget>& widget) const;

	DECLARE_MULTICAST_DELEGATE_FiveParams(FOnFocusChanging, const FFocusEvent&, const FWeakWidgetPath&,
		const TSharedPtr<SWidget>&, const FWidgetPath&, const TSharedPtr<SWidget>&);
	FOnFocusChanging& OnFocusChanging() { return FocusChangingEvent; }

	// Navigation.

	void SetNavigationConfig(TSharedRef<FNavigationConfig> config) { NavigationConfig = config; }
	TSharedRef<FNavigationConfig> GetNavigationConfig() const { return NavigationConfig; }
	EUINavigation GetNavigationDirectionFromKey(const FKeyEvent& event) const;
	EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const;

	// The device that was used last.

	EInputDeviceType GetLastUsedInputDeviceType() const { return LastDeviceType; }
	void SetLastUsedInputDeviceType(EInputDeviceType type);
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnLastInputDeviceTypeChanged, EInputDeviceType);
	FOnLastInputDeviceTypeChanged& OnLastInputDeviceTypeChanged() { return DeviceTypeChangedEvent; }
	void SetMouseHoverEventsEnabled(bool enabled) { bMouseHoverEvents = enabled; }
	bool AreMouseHoverEventsEnabled() const { return bMouseHoverEvents; }
	void SetCursorRadius(float radius) { CursorRadius = radius; }
	float GetCursorRadius() const { return CursorRadius; }

private:
	FSlateApplication();

	bool AskProcessors(TFunctionRef<bool(IInputProcessor&)> ask);
	void FollowReply(const FReply& reply);
	bool MoveFocus(EUINavigation direction);

	static FSlateApplication* Current;

	TSharedRef<FSlateUser> User;
	TSharedRef<FNavigationConfig> NavigationConfig;
	TArray<TSharedPtr<IInputProcessor>> Processors;
	FOnFocusChanging FocusChangingEvent;
	FOnLastInputDeviceTypeChanged DeviceTypeChangedEvent;
	EInputDeviceType LastDeviceType = EInputDeviceType::MouseAndKeyboard;
	/** Grows with every change, so that an outer one learns that it was overtaken. */
	uint32 FocusChangeCount = 0;
	float CursorRadius = 0.f;
	bool bMouseHoverEvents = true;
};
