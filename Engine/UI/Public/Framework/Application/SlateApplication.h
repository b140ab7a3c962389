#pragma once

#include "Framework/Application/IInputProcessor.h"
#include "Framework/Application/NavigationConfig.h"
#include "Framework/Application/SlateUser.h"
#include "Input/Reply.h"

class IVirtualKeyboardEntry;
class SWidget;

/**
 * Takes input to whom it concerns: processors first, then widgets, then the viewport and through it the game.
 *
 * Exists wherever somebody may play, so not on a dedicated server: ask IsInitialized before anything else. Game thread only. There
 * is one person at a screen, user 0; nobody else gets the focus or is heard.
 */
class ENGINE_API FSlateApplication
{
public:
	static void Create();
	static void Shutdown();
	static bool IsInitialized() { return Current != nullptr; }
	static FSlateApplication& Get();
	~FSlateApplication();

	// Where one process stands for several machines, each has an application of its own, and they take turns.

	static TUniquePtr<FSlateApplication> Make();
	/** Null = a machine without one. Returns whose turn it was. */
	static FSlateApplication* SetCurrent(FSlateApplication* application);

	/** Once a frame: processors, then the widgets on screen that want it. */
	void Tick(float deltaTime);

	/** User 0 is the player; null for any other. */
	TSharedPtr<FSlateUser> GetUser(int32 index) const { return index == 0 ? TSharedPtr<FSlateUser>(User) : nullptr; }
	TSharedPtr<FSlateUser> GetCursorUser() const { return User; }

	// The road of a key. True when somebody took it. They may be called again from inside.

	bool ProcessKeyDownEvent(const FKeyEvent& event);
	bool ProcessKeyUpEvent(const FKeyEvent& event);
	bool ProcessKeyCharEvent(const FCharacterEvent& event);
	bool ProcessAnalogInputEvent(const FAnalogInputEvent& event);
	bool ProcessMouseMoveEvent(const FPointerEvent& event);
	bool ProcessMouseButtonDownEvent(const FPointerEvent& event);
	bool ProcessMouseButtonUpEvent(const FPointerEvent& event);
	bool ProcessMouseWheelOrGestureEvent(const FPointerEvent& event, const FPointerEvent* gesture = nullptr);
	/** Held at the device, whoever has taken the press. */
	bool IsKeyHeld(const FKey& key) const { return HeldKeys.Contains(key); }

	/** Index 0 is asked first; without one the processor comes last. */
	bool RegisterInputPreProcessor(TSharedPtr<IInputProcessor> processor, int32 index = INDEX_NONE);
	void UnregisterInputPreProcessor(const TSharedPtr<IInputProcessor>& processor);

	// Focus.

	/**
	 * Gives the focus to a widget, or to the nearest one around it that takes any. Nothing happens when it is there already.
	 * A handler that sets another focus has the last word. A widget that is not on screen yet gets it if it comes there in this
	 * frame or the next.
	 */
	bool SetUserFocus(uint32 user, const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetUserFocus(uint32 user, const FWidgetPath& path, EFocusCause cause = EFocusCause::SetDirectly);
	bool SetKeyboardFocus(const TSharedPtr<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	void SetUserFocusToGameViewport(uint32 user, EFocusCause cause = EFocusCause::SetDirectly);
	void ClearUserFocus(uint32 user, EFocusCause cause = EFocusCause::Cleared);
	TSharedPtr<SWidget> GetUserFocusedWidget(uint32 user) const { return user == 0 ? User->GetFocusedWidget() : nullptr; }
	TSharedPtr<SWidget> GetKeyboardFocusedWidget() const { return User->GetFocusedWidget(); }
	bool HasFocusedDescendants(const TSharedRef<const SWidget>& widget) const { return User->HasFocusedDescendants(widget); }
	/** False when the widget is not on screen, or something on the way to it cannot be seen. */
	bool FindPathToWidget(const TSharedRef<const SWidget>& widget, FWidgetPath& outPath) const;

	DECLARE_MULTICAST_DELEGATE_FiveParams(FOnFocusChanging, const FFocusEvent&, const FWeakWidgetPath&,
		const TSharedPtr<SWidget>&, const FWidgetPath&, const TSharedPtr<SWidget>&);
	/** Old path and widget, new path and widget. */
	FOnFocusChanging& OnFocusChanging() { return FocusChangingEvent; }

	void RegisterGameViewport(const TSharedRef<SWidget>& viewport) { GameViewport = viewport; }
	TSharedPtr<SWidget> GetGameViewport() const { return GameViewport.Pin(); }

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
	/** Whether widgets hear of the mouse that is over them. */
	void SetMouseHoverEventsEnabled(bool enabled);
	void SetCursorRadius(float radius) { CursorRadius = radius; }

	/** The entry is asked for its text, and told what the player makes of it. */
	void ShowVirtualKeyboard(bool show, int32 user, TSharedPtr<IVirtualKeyboardEntry> entry = nullptr);
	/** For whom the keyboard is shown; null while there is none. */
	TSharedPtr<IVirtualKeyboardEntry> GetVirtualKeyboardEntry() const { return VirtualKeyboardEntry; }

private:
	friend class FSlateUser;
	friend class SWidget;

	using FHandler = TFunctionRef<FReply(SWidget&)>;

	FSlateApplication();

	bool AskProcessors(TFunctionRef<bool(IInputProcessor&)> ask);
	/** From the window down. */
	bool Preview(const FWidgetPath& path, FHandler handle);
	/** From the last widget out. */
	bool Bubble(const FWidgetPath& path, FHandler handle);
	void FollowReply(const FReply& reply);
	FWidgetPath GetPathUnderCursor();
	bool PressMouseButton(const FPointerEvent& event, bool isDoubleClick);
	/** Tells widgets whether the mouse is over them. */
	void UpdateHovering();
	bool ChangeFocus(uint32 user, const FWidgetPath& newPath, EFocusCause cause);
	/** Once a frame: gives the focus to who waits for it, and takes it from who is gone. */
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
	/** Asked for the focus before it was on screen. */
	TWeakPtr<SWidget> WaitsForFocus;
	EFocusCause WaitsForFocusCause = EFocusCause::SetDirectly;
	int32 WaitsForFrames = 0;
	/** Grows with every change, so that an outer one learns that it was overtaken. */
	uint32 FocusChangeCount = 0;
	float CursorRadius = 0.f;
	bool bMouseHoverEvents = true;
	bool bIsHandlingKeyDown = false;
};
