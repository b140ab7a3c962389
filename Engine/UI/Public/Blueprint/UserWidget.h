#pragma once

#include "Components/Widget.h"
#include "Templates/Casts.h"
#include "Templates/SubclassOf.h"
#include "UserWidget.generated.h"

class APawn;
class FWeakWidgetPath;
class FWidgetPath;
class UInputComponent;
class UUserWidgetExtension;
class UWidgetTree;
enum EInputEvent : int;

DECLARE_DYNAMIC_DELEGATE(FOnInputAction);

/**
 * A screen or a part of a screen: a tree of widgets from a content file, with its own code. Created by CreateWidget.
 *
 * NativeConstruct is called each time the widget appears on screen, and NativeDestruct when it disappears. The widget is not garbage
 * collected while it is on screen.
 */
UCLASS(Abstract, Blueprintable)
class ENGINE_API UUserWidget : public UWidget
{
	GENERATED_BODY()

public:
	/** Implements CreateWidget. The owner can be a player controller, a world, a game instance or another widget. */
	static UUserWidget* CreateWidgetInstance(UObject* owner, TSubclassOf<UUserWidget> type, FName name);
	/** Initializes the widget and the user widgets inside it. Only the first call has an effect. */
	void Initialize();

	/** Widgets with a higher ZOrder are on top. */
	UFUNCTION(BlueprintCallable)
	void AddToViewport(int32 ZOrder = 0);
	/** Returns false if the widget has no local player. */
	UFUNCTION(BlueprintCallable)
	bool AddToPlayerScreen(int32 ZOrder = 0);
	UFUNCTION(BlueprintPure)
	bool IsInViewport() const;
	void RemoveFromParent() override;
	bool IsConstructed() const { return bIsConstructed; }
	void ReleaseSlateResources(bool releaseChildren) override;

	/** Returns the player for whom the widget was created, or the first local player if there was none. */
	APlayerController* GetOwningPlayer() const override;
	template <typename T>
	T* GetOwningPlayer() const
	{
		return Cast<T>(GetOwningPlayer());
	}
	ULocalPlayer* GetOwningLocalPlayer() const override;
	UFUNCTION(BlueprintPure)
	APawn* GetOwningPlayerPawn() const;
	template <typename T>
	T* GetOwningPlayerPawn() const
	{
		return Cast<T>(GetOwningPlayerPawn());
	}
	UWorld* GetWorld() const override;

	UWidget* GetRootWidget() const;
	UWidget* GetWidgetFromName(const FName& name) const;
	UUserWidgetExtension* GetExtension(TSubclassOf<UUserWidgetExtension> type) const;
	template <typename T>
	T* GetExtension() const
	{
		return static_cast<T*>(GetExtension(T::StaticClass()));
	}

	// Events. Each base function calls the script event that has the same name without "Native".

	virtual void NativeOnInitialized();
	virtual void NativePreConstruct();
	virtual void NativeConstruct();
	/** Called each frame while the widget is visible. */
	virtual void NativeTick(const FGeometry& geometry, float deltaTime);
	virtual void NativeDestruct();
	virtual FReply NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event);
	virtual FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event);
	virtual FReply NativeOnKeyUp(const FGeometry& geometry, const FKeyEvent& event);
	virtual FReply NativeOnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event);
	virtual FReply NativeOnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event);
	virtual FReply NativeOnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event);
	virtual void NativeOnMouseEnter(const FGeometry& geometry, const FPointerEvent& event);
	virtual void NativeOnMouseLeave(const FPointerEvent& event);
	virtual FReply NativeOnFocusReceived(const FGeometry& geometry, const FFocusEvent& event);
	virtual void NativeOnFocusLost(const FFocusEvent& event);
	virtual void NativeOnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event);
	bool IsFocusable() const { return bIsFocusable; }
	/** Returns the number of this widget. Widgets that are created later have higher numbers. */
	uint32 GetCreationNumber() const { return CreationNumber; }

	// Input. A widget on screen can have its own bindings, which receive input before those of the player controller.

	/** Starts to pass input to the widget's own bindings. Does nothing if the widget has no owning player. */
	UFUNCTION(BlueprintCallable)
	void RegisterInputComponent();
	UFUNCTION(BlueprintCallable)
	void UnregisterInputComponent();
	UFUNCTION(BlueprintCallable)
	void ListenForInputAction(FName ActionName, TEnumAsByte<EInputEvent> EventType, bool bConsume, FOnInputAction Callback);

	UPROPERTY(EditAnywhere, Instanced)
	TObjectPtr<UWidgetTree> WidgetTree;

protected:
	virtual void InitializeInputComponent();
	/** Called when an input action is triggered. `callback` was passed to ListenForInputAction for this action. */
	virtual void OnInputAction(FOnInputAction callback);

	TSharedRef<SWidget> RebuildWidget() override;
	TSharedRef<SWidget> WrapWidget(const TSharedRef<SWidget>& rebuilt) override;

	UPROPERTY(EditAnywhere)
	uint8 bIsFocusable : 1 = false;
	UPROPERTY(Transient)
	TObjectPtr<UInputComponent> InputComponent;

	UFUNCTION(BlueprintImplementableEvent)
	void OnInitialized();
	UFUNCTION(BlueprintImplementableEvent)
	void PreConstruct(bool IsDesignTime);
	UFUNCTION(BlueprintImplementableEvent)
	void Construct();
	UFUNCTION(BlueprintImplementableEvent)
	void Tick(FGeometry MyGeometry, float InDeltaTime);
	UFUNCTION(BlueprintImplementableEvent)
	void Destruct();
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnPreviewKeyDown(FGeometry MyGeometry, FKeyEvent InKeyEvent);
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnKeyDown(FGeometry MyGeometry, FKeyEvent InKeyEvent);
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnKeyUp(FGeometry MyGeometry, FKeyEvent InKeyEvent);
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnPreviewMouseButtonDown(FGeometry MyGeometry, const FPointerEvent& MouseEvent);
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnMouseButtonDown(FGeometry MyGeometry, const FPointerEvent& MouseEvent);
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnMouseButtonUp(FGeometry MyGeometry, const FPointerEvent& MouseEvent);
	UFUNCTION(BlueprintImplementableEvent)
	void OnMouseEnter(FGeometry MyGeometry, const FPointerEvent& MouseEvent);
	UFUNCTION(BlueprintImplementableEvent)
	void OnMouseLeave(const FPointerEvent& MouseEvent);
	UFUNCTION(BlueprintImplementableEvent)
	FEventReply OnFocusReceived(FGeometry MyGeometry, FFocusEvent InFocusEvent);
	UFUNCTION(BlueprintImplementableEvent)
	void OnFocusLost(FFocusEvent InFocusEvent);
	/** Called when the focus moves to the widget or to a widget inside it. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnAddedToFocusPath(FFocusEvent InFocusEvent);
	UFUNCTION(BlueprintImplementableEvent)
	void OnRemovedFromFocusPath(FFocusEvent InFocusEvent);

private:
	friend class SObjectWidget;

	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UUserWidgetExtension>> Extensions;
	TWeakObjectPtr<ULocalPlayer> OwningLocalPlayer;
	uint32 CreationNumber = 0;
	bool bIsInitialized = false;
	bool bIsConstructed = false;
};

/** Creates a user widget. Returns null for a null owner, an abstract class or a dedicated server. */
template <typename T = UUserWidget>
T* CreateWidget(UObject* owner, TSubclassOf<UUserWidget> type = T::StaticClass(), FName name = NAME_None)
{
	return Cast<T>(UUserWidget::CreateWidgetInstance(owner, type, name));
}
