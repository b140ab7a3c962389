#pragma once

#include "MVVMViewModelBase.h"
#include "SampleModel.generated.h"

UCLASS()
class USampleModelBase : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	void SetTitle(const FText& title) { UE_MVVM_SET_PROPERTY_VALUE(Title, title); }
	UPROPERTY(FieldNotify)
	FText Title;
	UFUNCTION(FieldNotify)
	bool HasTitle() const { return !Title.IsEmpty(); }
};

/** Data of a screen: plain fields, one without change notifications, and a computed one. */
UCLASS()
class USampleModel : public USampleModelBase
{
	GENERATED_BODY()

public:
	UPROPERTY()
	int32 Silent = 0;
	UPROPERTY(FieldNotify)
	int32 Count = 0;
	UFUNCTION(FieldNotify)
	bool IsFull() const { return Count > 9; }
	UPROPERTY(FieldNotify)
	TObjectPtr<UObject> Owner;

	void SetCount(int32 count)
	{
		if (UE_MVVM_SET_PROPERTY_VALUE(Count, count))
		{
			UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(IsFull);
		}
	}
};
