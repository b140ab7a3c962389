#pragma once

#include "Components/PanelSlot.h"
#include "Components/Widget.h"
#include "PanelWidget.generated.h"

UCLASS(Abstract)
class ENGINE_API UPanelWidget : public UWidget
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintPure)
	int32 GetChildrenCount() const { return Slots.Num(); }
	/** Returns null if the index is out of range. */
	UFUNCTION(BlueprintPure)
	UWidget* GetChildAt(int32 Index) const;
	/** Returns -1 if the widget is not in this panel. */
	UFUNCTION(BlueprintPure)
	int32 GetChildIndex(const UWidget* Content) const;
	UFUNCTION(BlueprintPure)
	bool HasChild(UWidget* Content) const { return GetChildIndex(Content) != INDEX_NONE; }
	/** Adds a widget at the end and removes it from its old panel. Returns null if the panel is full. */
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
	/** Called when a slot was added. If the Slate widget already exists, overrides must add the slot's content to it. */
	virtual void OnSlotAdded(UPanelSlot* slot) {}
	virtual void OnSlotRemoved(UPanelSlot* slot) {}
	/** Calls OnSlotAdded for all slots. Subclasses have to call this function after they have built the Slate widget. */
	void AddAllSlots();

	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UPanelSlot>> Slots;
	bool bCanHaveMultipleChildren = true;
};

/** A panel with at most one child. */
UCLASS(Abstract)
class ENGINE_API UContentWidget : public UPanelWidget
{
	GENERATED_BODY()

public:
	UContentWidget() { bCanHaveMultipleChildren = false; }

	UFUNCTION(BlueprintPure)
	UWidget* GetContent() const { return GetChildAt(0); }
	UFUNCTION(BlueprintCallable)
	UPanelSlot* SetContent(UWidget* Content);
};
