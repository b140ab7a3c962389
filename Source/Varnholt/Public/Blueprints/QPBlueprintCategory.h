#pragma once

#include "Items/QPCategory.h"
#include "QPBlueprintCategory.generated.h"

class UQPBlueprintCategory;
class UQPBlueprintDescriptor;

/**
 * Blueprints that stand together in a menu, in the order of the menu.
 *
 * Objects like those of UQPBlueprintCategory: AQPBlueprintSubsystem makes them anew whenever somebody has changed the order.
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
	/** Whether it holds what has no place of its own. */
	UFUNCTION(BlueprintPure)
	bool IsUndefined() const { return mIsUndefined; }

	UFUNCTION(BlueprintPure)
	UQPBlueprintCategory* GetParentCategory() const { return mParentCategory; }
	UFUNCTION(BlueprintCallable)
	void SetParentCategory(UQPBlueprintCategory* category) { mParentCategory = category; }

	/** Behind the others. */
	UFUNCTION(BlueprintCallable)
	void AddBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	/** At that place, or behind the others. */
	void InsertBlueprintDescriptor(UQPBlueprintDescriptor* descriptor, int32 index);
	/** Whether it was there. */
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

/** A heading of the blueprint menu, made by players. */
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
	/** Whether it holds what has no place of its own. */
	UFUNCTION(BlueprintPure)
	bool IsUndefined() const { return mIsUndefined; }

	UFUNCTION(BlueprintPure)
	void GetSubCategories(TArray<UQPBlueprintSubCategory*>& out_subCategories) const;
	const TArray<TObjectPtr<UQPBlueprintSubCategory>>& GetSubCategories() const { return mSubCategories; }
	/** The name in any case; null if there is none of that priority. */
	UFUNCTION(BlueprintPure)
	UQPBlueprintSubCategory* GetSubCategoryByNameAndPriority(const FString& name, float menuPriority) const;
	UFUNCTION(BlueprintCallable)
	void AddSubCategory(UQPBlueprintSubCategory* subCategory);
	/** In that order from now on. */
	UFUNCTION(BlueprintCallable)
	void SetSubCategories(TArray<UQPBlueprintSubCategory*> subCategories);

private:
	UPROPERTY()
	TArray<TObjectPtr<UQPBlueprintSubCategory>> mSubCategories;
	/** Of the icon database. */
	int32 mIconID = INDEX_NONE;
	bool mIsUndefined = false;
};
