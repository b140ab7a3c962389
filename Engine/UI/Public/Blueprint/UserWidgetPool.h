#pragma once

#include "Blueprint/UserWidget.h"
#include "UserWidgetPool.generated.h"

/** Keeps user widgets that are not needed at the moment, together with their Slate widgets, for the next who asks for their class. */
USTRUCT()
struct ENGINE_API FUserWidgetPool
{
	GENERATED_BODY()

	FUserWidgetPool() = default;
	explicit FUserWidgetPool(UWidget& owner) : Owner(&owner) {}
	FUserWidgetPool(const FUserWidgetPool&) = default;
	/** Does nothing: objects take over the values of their class, but each pool has an owner and widgets of its own. */
	FUserWidgetPool& operator=(const FUserWidgetPool&) { return *this; }

	/** An idle one of exactly that class first. */
	template <typename T = UUserWidget>
	T* GetOrCreateInstance(TSubclassOf<UUserWidget> type)
	{
		return Cast<T>(GetOrCreate(type));
	}
	/** Nothing happens for a widget that is not from here. */
	void Release(UUserWidget* widget);
	/** Forgets all of them, those that are in use too. */
	void ResetPool();

private:
	UUserWidget* GetOrCreate(TSubclassOf<UUserWidget> type);

	TWeakObjectPtr<UWidget> Owner;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UUserWidget>> ActiveWidgets;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UUserWidget>> InactiveWidgets;
	/** Of all of them: no widget is built twice. */
	TArray<TSharedPtr<SWidget>> SlateWidgets;
};
