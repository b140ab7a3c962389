#pragma once

#include "Items/QPCategory.h"
#include "QPBlueprintCategory.generated.h"

class UQPBlueprintCategory;
class UQPBlueprintDescriptor;

/**
 * Blueprints in one subcategory of the menu, in menu order.
 *
 * The objects are short-lived, like those of UQPBlueprintCategory: AQPBlueprintSubsystem creates new ones whenever the order changes.
 */
UCLASS()
class VARNHOLT_API UQPBlueprintSubCategory : public UQPCategory
{
	GENERATED_BODY()
public:
	void InitializeData(const FText& displayName, float menuPriority, bool isUndefined);
	UFUNCTION(BlueprintCallable)
	void SetDisplayNameOnInstance(const FText& displayName) { mDisplayName = displayName; }
	UFUNCTION(BlueprintCallable)
	void SetPriorityOnInstance(float menuPriority) { mMenuPriority = menuPriority; }
	/** True for the default subcategory, which contains all blueprints that players have not assigned to another one */
	UFUNCTION(BlueprintPure)
	bool IsUndefined() const { return mIsUndefined; }

	UFUNCTION(BlueprintPure)
	UQPBlueprintCategory* GetParentCategory() const { return mParentCategory; }
	UFUNCTION(BlueprintCallable)
	void SetParentCategory(UQPBlueprintCategory* category) { mParentCategory = category; }

	UFUNCTION(BlueprintCallable)
	void AddBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	/** An invalid index adds the blueprint at the end. */
	void InsertBlueprintDescriptor(UQPBlueprintDescriptor* descriptor, int32 index);
	/** Returns true if the blueprint was in the subcategory. */
	bool RemoveBlueprintDescriptor(const UQPBlueprintDescriptor* descriptor);
	UFUNCTION(BlueprintCallable)
	void SetBlueprintDescriptors(TArray<UQPBlueprintDescriptor*> descriptors);
	UFUNCTION(BlueprintPure)
	TArray<UQPBlueprintDescriptor*> GetBlueprintDescriptors() const;
	const TArray<TObjectPtr<UQPBlueprintDescriptor>>& GetDescriptors() const { return mBlueprintDescriptors; }

private:
	UPROPERTY()
	TObjectPtr<UQPBlueprintCategory> mParentCategory;
	UPROPERTY()
	TArray<TObjectPtr<UQPBlueprintDescriptor>> mBlueprintDescriptors;
	bool mIsUndefined = false;
};

/** Category in the blueprint menu, created by players */
UCLASS()
class VARNHOLT_API UQPBlueprintCategory : public UQPCategory
{
	GENERATED_BODY()
public:
	void InitializeData(const FText& displayName, float menuPriority, int32 iconID, bool isUndefined);
	UFUNCTION(BlueprintCallable)
	void SetDisplayNameOnInstance(const FText& displayName) { mDisplayName = displayName; }
	UFUNCTION(BlueprintCallable)
	void SetPriorityOnInstance(float menuPriority) { mMenuPriority = menuPriority; }
	UFUNCTION(BlueprintPure)
	int32 GetIconIdFromInstance() const { return mIconID; }
	UFUNCTION(BlueprintCallable)
	void SetIconIdOnInstance(int32 iconID);
	/** True for the default category, which contains all blueprints that players have not assigned to another one */
	UFUNCTION(BlueprintPure)
	bool IsUndefined() const { return mIsUndefined; }

	UFUNCTION(BlueprintPure)
	void GetSubCategories(TArray<UQPBlueprintSubCategory*>& out_subCategories) const;
	const TArray<TObjectPtr<UQPBlueprintSubCategory>>& GetSubCategories() const { return mSubCategories; }
	/** Returns null if no subcategory has this name and priority. */
	UFUNCTION(BlueprintPure)
	UQPBlueprintSubCategory* GetSubCategoryByNameAndPriority(const FString& name, float menuPriority) const;
	UFUNCTION(BlueprintCallable)
	void AddSubCategory(UQPBlueprintSubCategory* subCategory);
	/** Replaces the subcategories. Their order becomes the menu order. */
	UFUNCTION(BlueprintCallable)
	void SetSubCategories(TArray<UQPBlueprintSubCategory*> subCategories);

private:
	UPROPERTY()
	TArray<TObjectPtr<UQPBlueprintSubCategory>> mSubCategories;
	/** ID in the icon database */
	int32 mIconID = INDEX_NONE;
	bool mIsUndefined = false;
};
