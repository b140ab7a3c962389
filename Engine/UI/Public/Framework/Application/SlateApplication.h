#pragma once

#include "Framework/Application/IInputProcessor.h"
#include "Framework/Application/NavigationConfig.h"
#include "Framework/Application/SlateUser.h"
#include "Input/Reply.h"

class IVirtualKeyboardEntry;
class SWidget;

/**
 * Distributes input: first to input processors, then to widgets, then to the viewport, which passes it to the game.
 *
 * Does not exist on a dedicated server, so check IsInitialized first. Game thread only. There is only one user, with index 0.
 */
class ENGINE_API FSlateApplication
{
public:
	static void Create();
	static void Shutdown();
	static bool IsInitialized() { return Current != nullptr; }
	static FSlateApplication& Get();
	~FSlateApplication();

	// For tests with several computers in one process. Each simulated computer has its own application, and one of them is current.

	static TUniquePtr<FSlateApplication> Make();
	/** Sets the current application, and returns the previous one. Null stands for a computer without an application. */
	static FSlateApplication* SetCurrent(FSlateApplication* application);

	/** Updates input processors and visible widgets. Called once per frame. */
	void Tick(float deltaTime);

	/** Returns null for all users except 0. */
	TSharedPtr<FSlateUser> GetUser(int32 index) const { return index == 0 ? TSharedPtr<FSlateUser>(User) : nullptr; }
	TSharedPtr<FSlateUser> GetCursorUser() const { return User; }

	// The Process functions return true if the event was handled. Handlers may call these functions again.

	bool ProcessKeyDownEvent(const FKeyEvent& event);
	bool ProcessKeyUpEvent(const FKeyEvent& event);
	bool ProcessKeyCharEvent(const FCharacterEvent& event);
	bool ProcessAnalogInputEvent(const FAnalogInputEvent& event);
	bool ProcessMouseMoveEvent(const FPointerEvent& event);
	bool ProcessMouseButtonDownEvent(const FPointerEvent& event);
	bool ProcessMouseButtonUpEvent(const FPointerEvent& event);
	bool ProcessMouseWheelOrGestureEvent(const FPointerEvent& event, const FPointerEvent* gesture = nullptr);
	/** Returns true if the key is held on the device, whichever widget has handled the press. */
	bool IsKeyHeld(const FKey& key) const { return HeldKeys.Contains(key); }

	/** Adds a processor. Index 0 is called first. Without an index, the processor is called last. */
	bool RegisterInputPreProcessor(TSharedPtr<IInputProcessor> processor, int32 index = INDEX_NONE);
	void UnregisterInputPreProcessor(const TSharedPtr<IInputProcessor>& processor);

	/**
	 * Gives the focus to a widget, or to its nearest parent that supports focus. Does nothing if it has the focus already. If a handler
	 * sets another focus, that one is kept. A widget that is not on screen gets the focus if it appears in this frame or the next.
	 */
	bool SetUserFocus(uint32 user, const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetUserFocus(uint32 user, const FWidgetPath& path, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetKeyboardFocus(const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	void SetUserFocusToGameViewport(uint32 user, EFocusCause cause = EFocusCause::SetDirectly);
	void ClearUserFocus(uint32 user, EFocusCause cause = EFocusCause::Cleared);
	TSharedPtr<SWidget> GetUserFocusedWidget(uint32 user) const { return user == 0 ? User->GetFocusedWidget() : nullptr; }
	TSharedPtr<SWidget> GetKeyboardFocusedWidget() const { return User->GetFocusedWidget(); }
	bool HasFocusedDescendants(const TSharedRef<const SWidget>& widget) const { return User->HasFocusedDescendants(widget); }
	/** Returns false if the widget is not on screen, or if it or one of its parents is hidden. */
	bool FindPathToWidget(const TSharedRef<const SWidget>& widget, FWidgetPath& outPath) const;

	DECLARE_MULTICAST_DELEGATE_FiveParams(FOnFocusChanging, const FFocusEvent&, const FWeakWidgetPath&,
		const TSharedPtr<SWidget>&, const FWidgetPath&, const TSharedPtr<SWidget>&);
	/** Parameters: old path, old widget, new path, new widget. */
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
	/** Sets whether widgets are notified about the mouse above them. */
	void SetMouseHoverEventsEnabled(bool enabled);
	void SetCursorRadius(float radius) { CursorRadius = radius; }

	/** Shows or hides the virtual keyboard. The entry provides the text and receives the player's changes. */
	void ShowVirtualKeyboard(bool show, int32 user, TSharedPtr<IVirtualKeyboardEntry> entry = nullptr);
	/** Returns the entry for which the virtual keyboard is shown. Null if it is hidden. */
	TSharedPtr<IVirtualKeyboardEntry> GetVirtualKeyboardEntry() const { return VirtualKeyboardEntry; }

private:
	friend class FSlateUser;
	friend class SWidget;

	using FHandler = TFunctionRef<FReply(SWidget&)>;

	FSlateApplication();

	bool AskProcessors(TFunctionRef<bool(IInputProcessor&)> ask);
	/** Calls the handler from the window down to the last widget. */
	bool Preview(const FWidgetPath& path, FHandler handle);
	/** Calls the handler from the last widget up to the window. */
	bool Bubble(const FWidgetPath& path, FHandler handle);
	void FollowReply(const FReply& reply);
	FWidgetPath GetPathUnderCursor();
	bool PressMouseButton(const FPointerEvent& event, bool isDoubleClick);
	/** Notifies widgets when the mouse enters or leaves them. */
	void UpdateHovering();
	bool ChangeFocus(uint32 user, const FWidgetPath& newPath, EFocusCause cause);
	/** Called once per frame. Gives the focus to a widget that waits for it, and removes it from a widget that is gone. */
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
	/** Increased with each focus change, so that an outer change can detect a nested one. */
	uint32 FocusChangeCount = 0;
	float CursorRadius = 0.f;
	bool bMouseHoverEvents = true;
	bool bIsHandlingKeyDown = false;
};
