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
 * A screen, or a part of one: a tree of widgets that content puts together, with code of its own. Made by CreateWidget.
 *
 * Constructed each time it comes on screen (into the viewport, a slot or the row of a list), destructed when it leaves. While it is
 * there nothing collects it.
 */
UCLASS(Abstract, Blueprintable)
class ENGINE_API UUserWidget : public UWidget
{
	GENERATED_BODY()

public:
	/** Behind CreateWidget. The owner is a player controller, a world, a game instance or another widget. */
	static UUserWidget* CreateWidgetInstance(UObject* owner, TSubclassOf<UUserWidget> type, FName name);
	/** Makes the widget's parts ready, once. Those inside others are initialised with them. */
	void Initialize();

	// On screen.

	/** Higher ones lie on top. */
	UFUNCTION(BlueprintCallable)
	void AddToViewport(int32 ZOrder = 0);
	/** False when the widget has no player at this machine. */
	UFUNCTION(BlueprintCallable)
	bool AddToPlayerScreen(int32 ZOrder = 0);
	UFUNCTION(BlueprintPure)
	bool IsInViewport() const;
	void RemoveFromParent() override;
	bool IsConstructed() const { return bIsConstructed; }
	void ReleaseSlateResources(bool releaseChildren) override;

	// Whose it is.

	/** The one it was made for; for one made for a world or game, the first at this machine. */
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

	// Its parts.

	UWidget* GetRootWidget() const;
	UWidget* GetWidgetFromName(const FName& name) const;
	UUserWidgetExtension* GetExtension(TSubclassOf<UUserWidgetExtension> type) const;
	template <typename T>
	T* GetExtension() const
	{
		return static_cast<T*>(GetExtension(T::StaticClass()));
	}

	// Events. Each base raises the script event of the same name.

	virtual void NativeOnInitialized();
	virtual void NativePreConstruct();
	virtual void NativeConstruct();
	/** Each frame while the widget can be seen. */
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
	/** Grows from one widget to the next. */
	uint32 GetCreationNumber() const { return CreationNumber; }

	// Input: a layer of bindings above the player controller's, for as long as the widget is on screen.

	/** Nothing happens without a player. */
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
	/** What a binding made by ListenForInputAction calls. */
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
	/** The focus came to the widget, or to something inside it. */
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

/** Null without an owner, on a dedicated server, and for classes that are abstract or no user widgets. */
template <typename T = UUserWidget>
T* CreateWidget(UObject* owner, TSubclassOf<UUserWidget> type = T::StaticClass(), FName name = NAME_None)
{
	return Cast<T>(UUserWidget::CreateWidgetInstance(owner, type, name));
}
