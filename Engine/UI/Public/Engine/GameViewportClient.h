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

/** The surface of the window, as far as anybody asks for it. */
class ENGINE_API FViewport
{
public:
	bool HasFocus() const { return bHasFocus; }
	/** Held right now, whoever has taken the press. */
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

/** The window of a game, or what stands for it without a screen. Null on a dedicated server. */
UCLASS(Within = Engine, Transient, Config = Engine)
class ENGINE_API UGameViewportClient : public UObject
{
	GENERATED_BODY()

public:
	UGameViewportClient();
	~UGameViewportClient() override;

	/** Once a frame, after the worlds. */
	virtual void Tick(float deltaTime) {}
	UWorld* GetWorld() const override;
	void PostInitProperties() override;

	/** A key that no widget took. The base hands it to the player of that device. */
	virtual bool InputKey(const FInputKeyEventArgs& event);
	virtual void LostFocus(FViewport* viewport) {}
	virtual void ReceivedFocus(FViewport* viewport) {}
	virtual bool HandleToggleFullscreenCommand() { return true; }

	/** Higher ones lie on top. */
	void AddViewportWidgetContent(TSharedRef<SWidget> widget, int32 zOrder = 0);
	void RemoveViewportWidgetContent(TSharedRef<SWidget> widget);
	bool HasViewportWidgetContent(const TSharedRef<SWidget>& widget) const;
	void AddViewportWidgetForPlayer(ULocalPlayer* player, TSharedRef<SWidget> widget, int32 zOrder);
	void RemoveViewportWidgetForPlayer(ULocalPlayer* player, TSharedRef<SWidget> widget);

	/** Told with every change of an input mode. */
	void SetInputMode(const FInputModeDataBase& mode);
	bool IgnoreInput() const;

	FViewport Viewport;
	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UGameInstance> GameInstance;

private:
	/** User widgets end with the world that they are for. */
	void OnWorldBeginTearDown(UWorld* world);

	TSharedPtr<SWindow> Window;
	TSharedPtr<SViewport> ViewportWidget;
	TUniquePtr<FInputModeDataBase> InputMode;
};
