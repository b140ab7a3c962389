#pragma once

#include "Framework/Application/IInputProcessor.h"
#include "Framework/Application/NavigationConfig.h"
#include "Framework/Application/SlateUser.h"
#include "Input/Reply.h"

class IVirtualKeyboardEntry;
class SWidget;

/**
 * Distributes input events. First the input processors receive them, then the widgets, and finally the viewport, which passes them to the
 * game.
 *
 * Does not exist on a dedicated server, so callers have to check IsInitialized first. Game thread only. There is only one user, whose index
 * is 0.
 */
class ENGINE_API FSlateApplication
{
public:
	static void Create();
	static void Shutdown();
	static bool IsInitialized() { return Current != nullptr; }
	static FSlateApplication& Get();
	~FSlateApplication();

	// For tests that simulate several computers in one process. Each simulated computer has its own application.

	static TUniquePtr<FSlateApplication> Make();
	/** Sets the current application, and returns the previous one. Null simulates a computer without an application. */
	static FSlateApplication* SetCurrent(FSlateApplication* application);

	/** Updates input processors and visible widgets. Called once per frame. */
	void Tick(float deltaTime);

	/** Returns the user with the index 0. Returns null for all other indices. */
	TSharedPtr<FSlateUser> GetUser(int32 index) const { return index == 0 ? TSharedPtr<FSlateUser>(User) : nullptr; }
	TSharedPtr<FSlateUser> GetCursorUser() const { return User; }

	// Functions that process an input event. They return true if the event was handled. Event handlers may call these functions, too.

	bool ProcessKeyDownEvent(const FKeyEvent& event);
	bool ProcessKeyUpEvent(const FKeyEvent& event);
	bool ProcessKeyCharEvent(const FCharacterEvent& event);
	bool ProcessAnalogInputEvent(const FAnalogInputEvent& event);
	bool ProcessMouseMoveEvent(const FPointerEvent& event);
	bool ProcessMouseButtonDownEvent(const FPointerEvent& event);
	bool ProcessMouseButtonUpEvent(const FPointerEvent& event);
	bool ProcessMouseWheelOrGestureEvent(const FPointerEvent& event, const FPointerEvent* gesture = nullptr);
	/** Returns true if the key is held, even if a widget has handled the key press. */
	bool IsKeyHeld(const FKey& key) const { return HeldKeys.Contains(key); }

	/** Index 0 is called first. Without an index, the new processor is called last. */
	bool RegisterInputPreProcessor(TSharedPtr<IInputProcessor> processor, int32 index = INDEX_NONE);
	void UnregisterInputPreProcessor(const TSharedPtr<IInputProcessor>& processor);

	/**
	 * Gives the focus to a widget, or to its nearest parent that supports focus. If an event handler changes the focus during this call,
	 * the handler's choice is kept.
	 *
	 * A widget that is not on screen yet gets the focus if it appears within two frames.
	 */
	bool SetUserFocus(uint32 user, const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetUserFocus(uint32 user, const FWidgetPath& path, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetKeyboardFocus(const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	void SetUserFocusToGameViewport(uint32 user, EFocusCause cause = EFocusCause::SetDirectly);
	void ClearUserFocus(uint32 user, EFocusCause cause = EFocusCause::Cleared);
	TSharedPtr<SWidget> GetUserFocusedWidget(uint32 user) const { return user == 0 ? User->GetFocusedWidget() : nullptr; }
	TSharedPtr<SWidget> GetKeyboardFocusedWidget() const { return User->GetFocusedWidget(); }
	bool HasFocusedDescendants(const TSharedRef<const SWidget>& widget) const { return User->HasFocusedDescendants(widget); }
	/** Finds the path from the window to a widget. Returns false if the widget is hidden or not on screen. */
	bool FindPathToWidget(const TSharedRef<const SWidget>& widget, FWidgetPath& outPath) const;

	DECLARE_MULTICAST_DELEGATE_FiveParams(FOnFocusChanging, const FFocusEvent&, const FWeakWidgetPath&,
		const TSharedPtr<SWidget>&, const FWidgetPath&, const TSharedPtr<SWidget>&);
	/** Raised before the focus changes. Parameters: event, old path, old widget, new path, new widget. */
	FOnFocusChanging& OnFocusChanging() { return FocusChangingEvent; }

	void RegisterGameViewport(const TSharedRef<SWidget>& viewport) { GameViewport = viewport; }
	TSharedPtr<SWidget> GetGameViewport() const { return GameViewport.Pin(); }

	void SetNavigationConfig(TSharedRef<FNavigationConfig> config) { NavigationConfig = config; }
	TSharedRef<FNavigationConfig> GetNavigationConfig() const { return NavigationConfig; }
	EUINavigation GetNavigationDirectionFromKey(const FKeyEvent& event) const;
	EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const;

	EInputDeviceType GetLastUsedInputDeviceType() const { return LastDeviceType; }
	void SetLastUsedInputDeviceType(EInputDeviceType type);
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnLastInputDeviceTypeChanged, EInputDeviceType);
	FOnLastInputDeviceTypeChanged& OnLastInputDeviceTypeChanged() { return DeviceTypeChangedEvent; }
	/** Sets whether widgets are notified when the mouse cursor enters or leaves them. */
	void SetMouseHoverEventsEnabled(bool enabled);
	void SetCursorRadius(float radius) { CursorRadius = radius; }

	/** `entry` provides the text, and receives the changes that the player makes. */
	void ShowVirtualKeyboard(bool show, int32 user, TSharedPtr<IVirtualKeyboardEntry> entry = nullptr);
	/** Returns the entry for which the virtual keyboard is shown. Null if it is hidden. */
	TSharedPtr<IVirtualKeyboardEntry> GetVirtualKeyboardEntry() const { return VirtualKeyboardEntry; }

private:
	friend class FSlateUser;
	friend class SWidget;

	using FHandler = TFunctionRef<FReply(SWidget&)>;

	FSlateApplication();

	bool AskProcessors(TFunctionRef<bool(IInputProcessor&)> ask);
	/** Calls the handler for each widget on the path. Begins with the window and ends with the last widget. */
	bool Preview(const FWidgetPath& path, FHandler handle);
	/** Calls the handler for each widget on the path. Begins with the last widget and ends with the window. */
	bool Bubble(const FWidgetPath& path, FHandler handle);
	void FollowReply(const FReply& reply);
	FWidgetPath GetPathUnderCursor();
	bool PressMouseButton(const FPointerEvent& event, bool isDoubleClick);
	/** Notifies widgets that the mouse cursor has entered or left them. */
	void UpdateHovering();
	bool ChangeFocus(uint32 user, const FWidgetPath& newPath, EFocusCause cause);
	/**
	 * Called once per frame. Focuses a requested widget once it is on screen. If the focused widget has left the screen, focuses its
	 * parent.
	 */
	void SettleFocus();
	void NoteWidgetLeft(const SWidget& widget);
	bool MayMoveFocus(const FKeyEvent& event) const;
	bool MoveFocus(EUINavigation direction);
	void StartTicking(SWidget& widget);

	static FSlateApplication* Current;

	TSharedRef<FSlateUser> User;
	TSharedRef<FNavigationConfig> NavigationConfig;
	TWeakPtr<SWidget> GameViewport;
	TArray<TSharedPtr<IInputProcessor>> Processors;
	TArray<TWeakPtr<SWidget>> TickingWidgets;
	TSharedPtr<IVirtualKeyboardEntry> VirtualKeyboardEntry;
	TSet<FKey> HeldKeys;
	FOnFocusChanging FocusChangingEvent;
	FOnLastInputDeviceTypeChanged DeviceTypeChangedEvent;
	EInputDeviceType LastDeviceType = EInputDeviceType::MouseAndKeyboard;
	/** Widget that requested the focus before it was on screen. */
	TWeakPtr<SWidget> WaitsForFocus;
	EFocusCause WaitsForFocusCause = EFocusCause::SetDirectly;
	int32 WaitsForFrames = 0;
	/** Incremented with each focus change. Shows whether an event handler has changed the focus during another focus change. */
	uint32 FocusChangeCount = 0;
	float CursorRadius = 0.f;
	bool bMouseHoverEvents = true;
	bool bIsHandlingKeyDown = false;
};
