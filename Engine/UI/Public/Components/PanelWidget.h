#pragma once

#include "Components/PanelSlot.h"
#include "Components/Widget.h"
#include "PanelWidget.generated.h"

/** A widget that holds others. */
UCLASS(Abstract)
class ENGINE_API UPanelWidget : public UWidget
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintPure)
	int32 GetChildrenCount() const { return Slots.Num(); }
	/** Null past either end. */
	UFUNCTION(BlueprintPure)
	UWidget* GetChildAt(int32 Index) const;
	/** -1 for one that is not here. */
	UFUNCTION(BlueprintPure)
	int32 GetChildIndex(const UWidget* Content) const;
	UFUNCTION(BlueprintPure)
	bool HasChild(UWidget* Content) const { return GetChildIndex(Content) != INDEX_NONE; }
	/** At the end, out of whatever panel it was in. Null when there is no room for it. */
	UFUNCTION(BlueprintCallable)
	UPanelSlot* AddChild(UWidget* Content);
	UFUNCTION(BlueprintCallable)
	virtual bool RemoveChildAt(int32 Index);
	UFUNCTION(BlueprintCallable)
	bool RemoveChild(UWidget* Content) { return RemoveChildAt(GetChildIndex(Content)); }
	UFUNCTION(BlueprintCallable)
	virtual void ClearChildren();

	bool CanHaveMultipleChildren() const { return bCanHaveMultipleChildren; }
	bool CanAddMoreChildren() const { return bCanHaveMultipleChildren || Slots.IsEmpty(); }
	const TArray<TObjectPtr<UPanelSlot>>& GetSlots() const { return Slots; }

	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	friend class UWidgetTree;

	virtual UClass* GetSlotClass() const { return UPanelSlot::StaticClass(); }
	/** Takes the content of a new slot into the Slate widget, when that is built. */
	virtual void OnSlotAdded(UPanelSlot* slot) {}
	virtual void OnSlotRemoved(UPanelSlot* slot) {}
	/** For a Slate widget that was just built. */
	void AddAllSlots();

	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UPanelSlot>> Slots;
	bool bCanHaveMultipleChildren = true;
};

/** A panel for one child. */
UCLASS(Abstract)
class ENGINE_API UContentWidget : public UPanelWidget
{
	GENERATED_BODY()

public:
	UContentWidget() { bCanHaveMultipleChildren = false; }

	UFUNCTION(BlueprintPure)
	UWidget* GetContent() const { return GetChildAt(0); }
	/** In the place of what is there. */
	UFUNCTION(BlueprintCallable)
	UPanelSlot* SetContent(UWidget* Content);
};
