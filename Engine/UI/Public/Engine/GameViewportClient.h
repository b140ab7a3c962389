#pragma once

#include "CoreMinimal.h"
#include "InputCoreTypes.h"
#include "Math/IntPoint.h"
#include "UObject/Object.h"
#include "GameViewportClient.generated.h"

class APlayerController;
class SViewport;
class SWidget;
class SWindow;
class UGameInstance;
class ULocalPlayer;
class UWorld;
struct FInputModeDataBase;

/** State of the game's window. */
class ENGINE_API FViewport
{
public:
	bool HasFocus() const { return bHasFocus; }
	/** Returns true if the key is held, even if a widget has handled the key press. */
	bool KeyState(const FKey& key) const;

	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnViewportResized, FViewport*, uint32);
	static FOnViewportResized ViewportResizedEvent;

	FIntPoint Size = FIntPoint(1920, 1080);

private:
	friend class SViewport;
	bool bHasFocus = false;
};

struct FInputKeyEventArgs
{
	FViewport* Viewport = nullptr;
	int32 ControllerId = 0;
	FKey Key;
	EInputEvent Event = IE_Pressed;
	float AmountDepressed = 1.f;
};

/** Receives the input of a game and contains its widgets. Exists in every game, except on dedicated servers. */
UCLASS(Within = Engine, Transient, Config = Engine)
class ENGINE_API UGameViewportClient : public UObject
{
	GENERATED_BODY()

public:
	UGameViewportClient();
	~UGameViewportClient() override;

	/** Called once per frame, after the world has ticked. */
	virtual void Tick(float deltaTime) {}
	UWorld* GetWorld() const override;
	void PostInitProperties() override;

	/** Called for keys that no widget has handled. The base function passes the key to the player who uses the device. */
	virtual bool InputKey(const FInputKeyEventArgs& event);
	virtual void LostFocus(FViewport* viewport) {}
	virtual void ReceivedFocus(FViewport* viewport) {}
	virtual bool HandleToggleFullscreenCommand() { return true; }

	/** Widgets with a higher zOrder are on top. */
	void AddViewportWidgetContent(TSharedRef<SWidget> widget, int32 zOrder = 0);
	void RemoveViewportWidgetContent(TSharedRef<SWidget> widget);
	bool HasViewportWidgetContent(const TSharedRef<SWidget>& widget) const;
	void AddViewportWidgetForPlayer(ULocalPlayer* player, TSharedRef<SWidget> widget, int32 zOrder);
	void RemoveViewportWidgetForPlayer(ULocalPlayer* player, TSharedRef<SWidget> widget);

	/** Stores the input mode, and gives the focus to the widget that the mode contains. Called when the input mode changes. */
	void SetInputMode(const FInputModeDataBase& mode);
	bool IgnoreInput() const;

	FViewport Viewport;
	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UGameInstance> GameInstance;

private:
	/** Removes the user widgets that belong to a world when this world ends. */
	void OnWorldBeginTearDown(UWorld* world);

	TSharedPtr<SWindow> Window;
	TSharedPtr<SViewport> ViewportWidget;
	TUniquePtr<FInputModeDataBase> InputMode;
};
