#pragma once

#include "MVVMViewModelBase.h"
#include "UObject/SoftObjectPtr.h"
#include "QPGenericListModel.generated.h"

class UTexture2D;

/** An entry of a list: an object, and the widget class that shows it. */
UCLASS()
class VARNHOLT_API UQPGenericListItemDescriptor : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	/** Returns the object that a list entry contains, or InObject if it is not a list entry. Null if the result is not a ToClass. */
	UFUNCTION(BlueprintPure)
	static UObject* CastGenericListItemDescriptor(UObject* InObject, UClass* ToClass);

	/** Widget class that shows this entry. Null to use the entry class of the list. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UClass> mWidgetClass;
	UPROPERTY(BlueprintReadOnly, Transient)
	TObjectPtr<UObject> mObject;
};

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

/** View model for simple list entries that need no view model class of their own. */
UCLASS()
class VARNHOLT_API UQPGenericListEntryModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetTitle(const FText& InTitle) { UE_MVVM_SET_PROPERTY_VALUE(Title, InTitle); }
	UFUNCTION(BlueprintCallable)
	void SetBody(const FText& InBody) { UE_MVVM_SET_PROPERTY_VALUE(Body, InBody); }
	UFUNCTION(BlueprintCallable)
	void SetIcon(const TSoftObjectPtr<UTexture2D>& InIcon) { UE_MVVM_SET_PROPERTY_VALUE(Icon, InIcon); }
	UFUNCTION(BlueprintCallable)
	void SetInnerInfo(UQPGenericListEntryModel* InInnerInfo) { UE_MVVM_SET_PROPERTY_VALUE(InnerInfo, InInnerInfo); }
	UFUNCTION(BlueprintCallable)
	void SetIsVisible(bool InIsVisible) { UE_MVVM_SET_PROPERTY_VALUE(bIsVisible, InIsVisible); }

	const FText& GetTitle() const { return Title; }
	const FText& GetBody() const { return Body; }

private:
	UPROPERTY(EditAnywhere, BlueprintReadWrite, FieldNotify)
	FText Title;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, FieldNotify)
	FText Body;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, FieldNotify)
	TSoftObjectPtr<UTexture2D> Icon;
	/** Another entry that is shown inside this one. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, FieldNotify)
	TObjectPtr<UQPGenericListEntryModel> InnerInfo;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, FieldNotify)
	bool bIsVisible = true;
};
