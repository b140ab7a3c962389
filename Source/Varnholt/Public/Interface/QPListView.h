#pragma once

#include "Components/ListView.h"
#include "Components/PanelSlot.h"
#include "Styling/SlateTypes.h"
#include "QPListView.generated.h"

/** A list view with a configurable scroll bar style. */
UCLASS()
class VARNHOLT_API UQPListView : public UListView
{
	GENERATED_BODY()
public:
	UQPListView();

	/** Returns null if the list does not contain the item, or if the item's row was not created yet. */
	UFUNCTION(BlueprintPure)
	UUserWidget* GetEntryWidgetForItem(UObject* item) const { return GetEntryWidgetFromItem(item); }

protected:
	TSharedRef<STableViewBase> RebuildListWidget() override;

private:
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FScrollBarStyle mWidgetBarStyle;
};

/** A list view for entries of the class UQPGenericListItemDescriptor. Each entry can specify the class of the widget that shows it. */
UCLASS()
class VARNHOLT_API UQPGenericListView : public UQPListView
{
	GENERATED_BODY()
protected:
	TSubclassOf<UUserWidget> GetDesiredEntryClassForItem(UObject* item) const override;
};

/** Panel slot for one entry of a list. Only used by Blueprint classes. */
UCLASS()
class VARNHOLT_API UQPListViewSlot : public UPanelSlot
{
	GENERATED_BODY()
};
