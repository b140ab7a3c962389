// Menu categories. Menus use UQPBlueprintCategory objects. The category records contain the same data for saves and messages, in the same
// order.

#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintRemoteCallObject.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Engine/Texture2D.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Net/Core/PushModel/PushModel.h"
#include "VarnholtLog.h"

/**
 * Menu priority of the default category, which comes last. It contains all blueprints that players have not assigned to another category.
 */
static constexpr float LastPriority = FLT_MAX;

void UQPBlueprintSubCategory::InitializeData(const FText& displayName, float menuPriority, bool isUndefined)
{
	mDisplayName = displayName;
	mMenuPriority = menuPriority;
	mIsUndefined = isUndefined;
}

void UQPBlueprintSubCategory::AddBlueprintDescriptor(UQPBlueprintDescriptor* descriptor)
{
	mBlueprintDescriptors.Add(descriptor);
}

void UQPBlueprintSubCategory::InsertBlueprintDescriptor(UQPBlueprintDescriptor* descriptor, int32 index)
{
	mBlueprintDescriptors.Insert(descriptor, mBlueprintDescriptors.IsValidIndex(index) ? index : mBlueprintDescriptors.Num());
}

bool UQPBlueprintSubCategory::RemoveBlueprintDescriptor(const UQPBlueprintDescriptor* descriptor)
{
	return mBlueprintDescriptors.RemoveAll(
			   [descriptor](const TObjectPtr<UQPBlueprintDescriptor>& known) { return known == descriptor; }) > 0;
}

void UQPBlueprintSubCategory::SetBlueprintDescriptors(TArray<UQPBlueprintDescriptor*> descriptors)
{
	descriptors.Remove(nullptr);
	mBlueprintDescriptors = TArray<TObjectPtr<UQPBlueprintDescriptor>>(descriptors);
	for (int32 index = 0; index < descriptors.Num(); ++index)
	{
		descriptors[index]->SetPriorityOnInstance(float(index));
	}
}

TArray<UQPBlueprintDescriptor*> UQPBlueprintSubCategory::GetBlueprintDescriptors() const
{
	return TArray<UQPBlueprintDescriptor*>(mBlueprintDescriptors);
}

void UQPBlueprintCategory::InitializeData(const FText& displayName, float menuPriority, int32 iconID, bool isUndefined)
{
	mDisplayName = displayName;
	mMenuPriority = menuPriority;
	mIsUndefined = isUndefined;
	SetIconIdOnInstance(iconID);
}

void UQPBlueprintCategory::SetIconIdOnInstance(int32 iconID)
{
	mIconID = iconID;
	if (const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(this))
	{
		mCategoryIcon = FSlateBrush();
		mCategoryIcon.SetResourceObject(Cast<UTexture2D>(icons->GetIconTextureFromIconID(iconID)));
	}
}

void UQPBlueprintCategory::GetSubCategories(TArray<UQPBlueprintSubCategory*>& out_subCategories) const
{
	out_subCategories = TArray<UQPBlueprintSubCategory*>(mSubCategories);
}

UQPBlueprintSubCategory* UQPBlueprintCategory::GetSubCategoryByNameAndPriority(const FString& name, float menuPriority) const
{
	for (UQPBlueprintSubCategory* const subCategory : mSubCategories)
	{
		if (subCategory->GetCategoryNameFromInstanceAsString() == name &&
			subCategory->GetMenuPriorityFromInstance() == menuPriority)
		{
			return subCategory;
		}
	}
	return nullptr;
}

void UQPBlueprintCategory::AddSubCategory(UQPBlueprintSubCategory* subCategory)
{
	mSubCategories.AddUnique(subCategory);
	subCategory->SetParentCategory(this);
}

void UQPBlueprintCategory::SetSubCategories(TArray<UQPBlueprintSubCategory*> subCategories)
{
	subCategories.Remove(nullptr);
	mSubCategories = TArray<TObjectPtr<UQPBlueprintSubCategory>>(subCategories);
	for (int32 index = 0; index < subCategories.Num(); ++index)
	{
		subCategories[index]->SetPriorityOnInstance(float(index));
	}
}

// List of all categories

void AQPBlueprintSubsystem::GetAllBlueprintCategories(TArray<UQPBlueprintCategory*>& out_categories) const
{
	out_categories = TArray<UQPBlueprintCategory*>(mAllBlueprintCategories);
}

TArray<UQPBlueprintDescriptor*> AQPBlueprintSubsystem::GetBlueprintsInMenuOrder() const
{
	TArray<UQPBlueprintDescriptor*> blueprints;
	for (const UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		for (const UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			blueprints.Append(subCategory->GetDescriptors());
		}
	}
	return blueprints;
}

void AQPBlueprintSubsystem::OnIconsAvailable()
{
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		category->SetIconIdOnInstance(category->GetIconIdFromInstance());
	}
	for (UQPBlueprintDescriptor* const descriptor : mAllBlueprintDescriptors)
	{
		OnBlueprintDescriptorUpdated.Broadcast(descriptor);
	}
}

void AQPBlueprintSubsystem::SetBlueprintCategories(const TArray<UQPBlueprintCategory*>& categories)
{
	mAllBlueprintCategories.Reset();
	for (UQPBlueprintCategory* const category : categories)
	{
		if (category)
		{
			category->SetPriorityOnInstance(float(mAllBlueprintCategories.Num()));
			mAllBlueprintCategories.AddUnique(category);
		}
	}
	ListAllBlueprints();
	if (HasAuthority())
	{
		mRecordDataIsDirty = true;
	}
	else if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPBlueprintRemoteCallObject>(GetWorld()))
	{
		TArray<FBlueprintCategoryRecord> records;
		RebuildCategoryRecordsFromDescriptors(records);
		calls->Server_SetCategoryRecordData(records);
	}
}

UQPBlueprintCategory* AQPBlueprintSubsystem::CreateBlueprintCategory(const FText& name, int32 iconID, float menuPriority)
{
	UQPBlueprintCategory* const category = NewObject<UQPBlueprintCategory>(this);
	category->InitializeData(name, menuPriority, iconID, false);
	mAllBlueprintCategories.Add(category);
	mRecordDataIsDirty = true;
	return category;
}

UQPBlueprintSubCategory* AQPBlueprintSubsystem::CreateBlueprintSubCategory(const FText& name, float menuPriority)
{
	UQPBlueprintSubCategory* const subCategory = NewObject<UQPBlueprintSubCategory>(this);
	subCategory->InitializeData(name, menuPriority, false);
	return subCategory;
}

UQPBlueprintCategory* AQPBlueprintSubsystem::FindCategoryWithNameAndPriority(const FString& name, float menuPriority) const
{
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		if (category->GetCategoryNameFromInstanceAsString() == name && category->GetMenuPriorityFromInstance() == menuPriority)
		{
			return category;
		}
	}
	return nullptr;
}

void AQPBlueprintSubsystem::GetBlueprintCategoryAndSubCategoryForDescriptor(const UQPBlueprintDescriptor* descriptor,
	UQPBlueprintCategory*& out_category, UQPBlueprintSubCategory*& out_subCategory) const
{
	out_category = nullptr;
	out_subCategory = nullptr;
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		for (UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			if (subCategory->GetDescriptors().Contains(descriptor))
			{
				out_category = category;
				out_subCategory = subCategory;
			}
		}
	}
}

void AQPBlueprintSubsystem::GetBlueprintCategoryAndSubCategoryByName(const FString& categoryName, const FString& subCategoryName,
	UQPBlueprintCategory*& out_category, UQPBlueprintSubCategory*& out_subCategory) const
{
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		if (category->GetCategoryNameFromInstanceAsString() != categoryName)
		{
			continue;
		}
		for (UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			if (subCategory->GetCategoryNameFromInstanceAsString() == subCategoryName)
			{
				out_category = category;
				out_subCategory = subCategory;
				return;
			}
		}
	}
}

UQPBlueprintCategory* AQPBlueprintSubsystem::GetCategoryForUndefined()
{
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		if (category->IsUndefined())
		{
			return category;
		}
	}
	UQPBlueprintCategory* const category = CreateBlueprintCategory(
		mUndefinedCategoryDefaultName, UQPBlueprintSettings::Get()->mUndefinedCategoryIconID, LastPriority);
	category->InitializeData(mUndefinedCategoryDefaultName, LastPriority, category->GetIconIdFromInstance(), true);
	return category;
}

UQPBlueprintSubCategory* AQPBlueprintSubsystem::GetSubCategoryForUndefined()
{
	UQPBlueprintCategory* const category = GetCategoryForUndefined();
	for (UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
	{
		if (subCategory->IsUndefined())
		{
			return subCategory;
		}
	}
	UQPBlueprintSubCategory* const subCategory = CreateBlueprintSubCategory(mUndefinedCategoryDefaultName, LastPriority);
	subCategory->InitializeData(mUndefinedCategoryDefaultName, LastPriority, true);
	category->AddSubCategory(subCategory);
	mRecordDataIsDirty = true;
	return subCategory;
}

// Category records

void AQPBlueprintSubsystem::CreateBlueprintCategoriesFromRecords()
{
	mAllBlueprintCategories.Reset();
	for (const FBlueprintCategoryRecord& record : mBlueprintCategoryRecords)
	{
		UQPBlueprintCategory* const category = NewObject<UQPBlueprintCategory>(this);
		category->InitializeData(FText::FromString(record.CategoryName), record.MenuPriority, record.IconID, record.IsUndefined);
		mAllBlueprintCategories.Add(category);
		for (const FBlueprintSubCategoryRecord& subRecord : record.SubCategoryRecords)
		{
			UQPBlueprintSubCategory* const subCategory = NewObject<UQPBlueprintSubCategory>(this);
			subCategory->InitializeData(
				FText::FromString(subRecord.SubCategoryName), subRecord.MenuPriority, subRecord.IsUndefined != 0);
			category->AddSubCategory(subCategory);
			for (const FString& name : subRecord.BlueprintNames)
			{
				if (UQPBlueprintDescriptor* const descriptor = GetBlueprintDescriptorByName(name))
				{
					subCategory->AddBlueprintDescriptor(descriptor);
				}
			}
		}
	}
	ListAllBlueprints();
}

void AQPBlueprintSubsystem::ListAllBlueprints()
{
	TSet<const UQPBlueprintDescriptor*> listed;
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		for (UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			TArray<UQPBlueprintDescriptor*> descriptors = subCategory->GetBlueprintDescriptors();
			const int32 numRemoved = descriptors.RemoveAll(
				[&](const UQPBlueprintDescriptor* descriptor)
				{
					bool isTwice = false;
					listed.Add(descriptor, &isTwice);
					return isTwice || !IsStored(descriptor);
				});
			if (numRemoved > 0)
			{
				subCategory->SetBlueprintDescriptors(descriptors);
				mRecordDataIsDirty = true;
			}
		}
	}
	UQPBlueprintSubCategory* const rest = GetSubCategoryForUndefined();
	for (UQPBlueprintDescriptor* const descriptor : mAllBlueprintDescriptors)
	{
		if (!listed.Contains(descriptor))
		{
			rest->AddBlueprintDescriptor(descriptor);
			mRecordDataIsDirty = true;
		}
	}
}

UQPBlueprintSubCategory* AQPBlueprintSubsystem::FindPresentSubCategory(const UQPBlueprintSubCategory* subCategory)
{
	UQPBlueprintCategory* category = nullptr;
	UQPBlueprintSubCategory* present = nullptr;
	const UQPBlueprintCategory* const parent = subCategory ? subCategory->GetParentCategory() : nullptr;
	if (parent && parent->GetSubCategories().Contains(subCategory) && mAllBlueprintCategories.Contains(parent))
	{
		return const_cast<UQPBlueprintSubCategory*>(subCategory);
	}
	if (parent)
	{
		GetBlueprintCategoryAndSubCategoryByName(
			parent->GetCategoryNameFromInstanceAsString(), subCategory->GetCategoryNameFromInstanceAsString(), category, present);
	}
	return present ? present : GetSubCategoryForUndefined();
}

void AQPBlueprintSubsystem::RebuildCategoryRecordsFromDescriptors(TArray<FBlueprintCategoryRecord>& out_records) const
{
	out_records.Reset();
	for (const UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		FBlueprintCategoryRecord& record = out_records.AddDefaulted_GetRef();
		record.CategoryName = category->GetCategoryNameFromInstanceAsString();
		record.IconID = category->GetIconIdFromInstance();
		record.MenuPriority = category->GetMenuPriorityFromInstance();
		record.IsUndefined = category->IsUndefined();
		for (const UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			FBlueprintSubCategoryRecord& subRecord = record.SubCategoryRecords.AddDefaulted_GetRef();
			subRecord.SubCategoryName = subCategory->GetCategoryNameFromInstanceAsString();
			subRecord.MenuPriority = subCategory->GetMenuPriorityFromInstance();
			subRecord.IsUndefined = subCategory->IsUndefined();
			for (const UQPBlueprintDescriptor* const descriptor : subCategory->GetDescriptors())
			{
				subRecord.BlueprintNames.Add(descriptor->GetBlueprintNameAsString());
			}
		}
	}
}

void AQPBlueprintSubsystem::UpdateCategoryRecords()
{
	if (Exchange(mRecordDataIsDirty, false) && HasAuthority())
	{
		RebuildCategoryRecordsFromDescriptors(mBlueprintCategoryRecords);
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPBlueprintSubsystem, mBlueprintCategoryRecords, this);
	}
}

void AQPBlueprintSubsystem::PreSaveGame_Implementation(int32, int32)
{
	UpdateCategoryRecords();
}

void AQPBlueprintSubsystem::OnRep_BlueprintCategoryRecords()
{
	if (mHasInitialized)
	{
		CreateBlueprintCategoriesFromRecords();
	}
}

void AQPBlueprintSubsystem::SetCategoryRecords(TArray<FBlueprintCategoryRecord> records)
{
	// Limits the categories and subcategories that clients can send, because each is saved and replicated.
	constexpr int32 MaxHeadings = 500;
	constexpr int32 MaxCharacters = 32000;
	UpdateCategoryRecords();
	// Blueprints that the client has not received yet stay in their categories.
	TSet<FString> named;
	int32 numHeadings = records.Num();
	int32 numCharacters = 0;
	for (const FBlueprintCategoryRecord& record : records)
	{
		numHeadings += record.SubCategoryRecords.Num();
		numCharacters += record.CategoryName.Len();
		for (const FBlueprintSubCategoryRecord& subRecord : record.SubCategoryRecords)
		{
			numCharacters += subRecord.SubCategoryName.Len();
			named.Append(subRecord.BlueprintNames);
		}
	}
	if (numHeadings > MaxHeadings || numCharacters > MaxCharacters)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("A menu of blueprints with %i headings and %i characters is refused"),
			numHeadings, numCharacters);
		return;
	}
	for (const FBlueprintCategoryRecord& old : mBlueprintCategoryRecords)
	{
		FBlueprintCategoryRecord* const record = records.FindByPredicate(
			[&](const FBlueprintCategoryRecord& candidate) { return candidate.CategoryName == old.CategoryName; });
		for (const FBlueprintSubCategoryRecord& oldSub : record ? old.SubCategoryRecords : TArray<FBlueprintSubCategoryRecord>())
		{
			FBlueprintSubCategoryRecord* const subRecord =
				record->SubCategoryRecords.FindByPredicate([&](const FBlueprintSubCategoryRecord& candidate)
					{ return candidate.SubCategoryName == oldSub.SubCategoryName; });
			for (const FString& name : subRecord ? oldSub.BlueprintNames : TArray<FString>())
			{
				if (!named.Contains(name))
				{
					subRecord->BlueprintNames.Add(name);
				}
			}
		}
	}
	mBlueprintCategoryRecords = MoveTemp(records);
	CreateBlueprintCategoriesFromRecords();
	mRecordDataIsDirty = true;
}
