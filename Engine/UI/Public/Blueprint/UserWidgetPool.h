#pragma once

#include "Blueprint/UserWidget.h"
#include "UserWidgetPool.generated.h"

/** Stores unused user widgets with their Slate widgets, so that they can be used again. */
USTRUCT()
struct ENGINE_API FUserWidgetPool
{
	GENERATED_BODY()

	FUserWidgetPool() = default;
	explicit FUserWidgetPool(UWidget& owner) : Owner(&owner) {}
	FUserWidgetPool(const FUserWidgetPool&) = default;
	/** Does nothing, because each pool needs its own owner and widgets. Called when a new object copies the class defaults. */
	FUserWidgetPool& operator=(const FUserWidgetPool&) { return *this; }

	/** Returns an unused widget of exactly this class, or creates one. */
	template <typename T = UUserWidget>
	T* GetOrCreateInstance(TSubclassOf<UUserWidget> type)
	{
		return Cast<T>(GetOrCreate(type));
	}
	/** Returns a widget to the pool. Does nothing if the widget does not belong to this pool. */
	void Release(UUserWidget* widget);
	/** Removes all widgets from the pool, including those in use. */
	void ResetPool();

private:
	UUserWidget* GetOrCreate(TSubclassOf<UUserWidget> type);

	TWeakObjectPtr<UWidget> Owner;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UUserWidget>> ActiveWidgets;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UUserWidget>> InactiveWidgets;
	/** Slate widgets of all user widgets in the pool. Kept so that reused user widgets are not built again. */
	TArray<TSharedPtr<SWidget>> SlateWidgets;
};
