#pragma once

#include "MVVMViewModelBase.h"
#include "QPGenericListModel.generated.h"

/** One entry of a list: an object, and the widget that shows it. */
UCLASS()
class VARNHOLT_API UQPGenericListItemDescriptor : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	/** What the entry holds, or the object itself when it is no entry. Null when that is not of the class. */
	UFUNCTION(BlueprintPure)
	static UObject* CastGenericListItemDescriptor(UObject* InObject, UClass* ToClass);

	/** Null: whatever the list shows its entries with. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UClass> mWidgetClass;
	UPROPERTY(BlueprintReadOnly, Transient)
	TObjectPtr<UObject> mObject;
};

/** A list of things, for a widget that shows them one below the other. */
UCLASS()
class VARNHOLT_API UQPGenericListModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	const TArray<TObjectPtr<UQPGenericListItemDescriptor>>& GetListEntries() const { return mListEntries; }

protected:
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TArray<TObjectPtr<UQPGenericListItemDescriptor>> mListEntries;
};
