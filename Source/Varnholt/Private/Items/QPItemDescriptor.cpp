#include "Items/QPItemDescriptor.h"

#include "Common/QPClassDefaults.h"
#include "Engine/Engine.h"
#include "Engine/StaticMesh.h"
#include "Engine/Texture2D.h"
#include "Engine/World.h"
#include "Environment/QPScannableDetails.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPCategory.h"
#include "Items/QPQuickSwitchGroup.h"
#include "Materials/MaterialInterface.h"
#include "Misc/PlayerTerminal.h"
#include "Player/QPInputLibrary.h"
#include "Progression/QPSchematic.h"
#include "Resources/QPResourceSettings.h"
#include "Saving/VarnholtCustomVersion.h"
#include "Serialization/StructuredArchive.h"

void UQPItemDescriptor::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
	Super::Serialize(archive);
}

void UQPItemDescriptor::Serialize(FStructuredArchiveRecord record)
{
	Serialize(record.GetUnderlyingArchive());
}

void UQPItemDescriptor::BeginDestroy()
{
	Super::BeginDestroy();
	// Blueprint descriptors are destroyed in each game that ends. This is no problem for players.
	const FScopedLogOnly scope;
	UE_LOG(LogGame, Warning, TEXT("[BeginDestroy]: Unloaded %s."), *GetName());
}

static FText GetMissingText()
{
	return FText::FromString(TEXT("N/A"));
}

FText UQPItemDescriptor::GetItemName(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetItemName"));
	return item ? item->GetItemNameInternal() : GetMissingText();
}

FText UQPItemDescriptor::GetItemDescription(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetItemDescription"));
	if (!item)
	{
		return GetMissingText();
	}
	// Replaces the placeholders in the description with the keys that the player has assigned.
	const FText description = item->GetItemDescriptionInternal();
	const UWorld* const world = GEngine ? GEngine->GetCurrentPlayWorld() : nullptr;
	APlayerController* const player = world ? world->GetFirstPlayerController() : nullptr;
	return player ? UQPInputLibrary::FormatStringWithInputActionNames(player, description, true) : description;
}

FText UQPItemDescriptor::GetAbbreviatedDisplayName(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetAbbreviatedDisplayName"));
	return item ? item->mAbbreviatedDisplayName : GetMissingText();
}

UTexture2D* UQPItemDescriptor::GetSmallIcon(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetSmallIcon"));
	return item ? item->Internal_GetBigIcon() : nullptr;
}

UTexture2D* UQPItemDescriptor::GetBigIcon(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetBigIcon"));
	return item ? item->Internal_GetBigIcon() : nullptr;
}

UMaterialInterface* UQPItemDescriptor::GetCrosshairMaterial(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetCrosshairMaterial"));
	return item ? item->mCrosshairMaterial.LoadSynchronous() : nullptr;
}

void UQPItemDescriptor::GetDescriptorStatBars(TSubclassOf<UQPItemDescriptor> inClass, TArray<FDescriptorStatBar>& out_statBars)
{
	if (const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetDescriptorStatBars")))
	{
		out_statBars.Append(item->mDescriptorStatBars);
	}
}

UStaticMesh* UQPItemDescriptor::GetItemMesh(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetItemMesh"));
	if (!item || item->mConveyorMesh)
	{
		return item ? item->mConveyorMesh.Get() : nullptr;
	}
	return UQPResourceSettings::Get()->mDefaultItemMesh.LoadSynchronous();
}

FColor UQPItemDescriptor::GetFluidColor(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetFluidColor"));
	return item ? item->mFluidColor : FColor(0, 0, 0, 0);
}

FLinearColor UQPItemDescriptor::GetFluidColorLinear(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetFluidColorLinear"));
	return item ? FLinearColor(item->mFluidColor) : FLinearColor(0, 0, 0, 0);
}

FColor UQPItemDescriptor::GetGasColor(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetGasColor"));
	return item ? item->mGasColor : FColor(0, 0, 0, 0);
}

FLinearColor UQPItemDescriptor::GetGasColorLinear(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetGasColorLinear"));
	return item ? FLinearColor(item->mGasColor) : FLinearColor(0, 0, 0, 0);
}

EResourceForm UQPItemDescriptor::GetForm(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetForm"));
	return item ? item->mForm : EResourceForm::RF_INVALID;
}

EGasType UQPItemDescriptor::GetGasType(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetGasType"));
	return item ? item->mGasType : EGasType::GT_NORMAL;
}

int32 UQPItemDescriptor::GetStackSize(TSubclassOf<UQPItemDescriptor> inClass)
{
	// Several worker threads may write this value at once. All compute the same value.
	UQPItemDescriptor* const item = inClass.GetDefaultObject();
	const int32 known = item ? __atomic_load_n(&item->mCachedStackSize, __ATOMIC_RELAXED) : INDEX_NONE;
	if (LIKELY(known != INDEX_NONE))
	{
		return known;
	}
	const int32 amount = item ? UQPResourceSettings::Get()->GetStackSizeFromEnum(item->mStackSize) : INDEX_NONE;
	if (amount == INDEX_NONE)
	{
		UE_LOG(LogGame, VeryVerbose, TEXT("QPItemDescriptor::GetStackSize: class was nullpeter."));
		return INDEX_NONE;
	}
	__atomic_store_n(&item->mCachedStackSize, amount, __ATOMIC_RELAXED);
	return amount;
}

float UQPItemDescriptor::GetStackSizeConverted(TSubclassOf<UQPItemDescriptor> inClass)
{
	return inClass ? UQPInventoryLibrary::GetAmountConvertedByForm(GetStackSize(inClass), GetForm(inClass)) : -1.f;
}

float UQPItemDescriptor::GetEnergyValue(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetEnergyValue"));
	return item ? item->mEnergyValue : 0;
}

float UQPItemDescriptor::GetRadioactiveDecay(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetRadioactiveDecay"));
	return item ? item->mRadioactiveDecay : 0;
}

bool UQPItemDescriptor::CanBeDiscarded(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::CanBeDiscarded"));
	return item && item->mCanBeDiscarded;
}

bool UQPItemDescriptor::RememberPickUp(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::RememberPickUp"));
	return item && item->mRememberPickUp;
}

bool UQPItemDescriptor::CanItemBePickedup(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::CanItemBePickedup"));
	return item && item->Internal_CanItemBePickedup();
}

bool UQPItemDescriptor::IsAlienItem(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::IsAlienItem"));
	return item && item->mIsAlienItem;
}

TArray<FCompatibleItemDescriptors> UQPItemDescriptor::GetCompatibleItemDescriptors(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetCompatibleItemDescriptors"));
	return item ? item->mCompatibleItemDescriptors : TArray<FCompatibleItemDescriptors>();
}

TSubclassOf<UQPCategory> UQPItemDescriptor::GetCategory(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetCategory"));
	return item ? item->mCategory : nullptr;
}

void UQPItemDescriptor::GetSubCategories(
	TSubclassOf<UQPItemDescriptor> inClass, TArray<TSubclassOf<UQPCategory>>& out_subCategories)
{
	if (const UQPItemDescriptor* const item = FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptor::GetSubCategories")))
	{
		out_subCategories.Append(item->mSubCategories);
	}
}

TArray<TSubclassOf<UQPCategory>> UQPItemDescriptor::GetSubCategoriesOfClass(
	TSubclassOf<UQPItemDescriptor> inClass, TSubclassOf<UQPCategory> category)
{
	const UQPItemDescriptor* const item = FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptor::GetSubCategoriesOfClass"));
	return item ? item->mSubCategories.FilterByPredicate([&](const TSubclassOf<UQPCategory>& subCategory)
					  { return subCategory && subCategory->IsChildOf(category); })
				: TArray<TSubclassOf<UQPCategory>>();
}

TSubclassOf<UQPQuickSwitchGroup> UQPItemDescriptor::GetQuickSwitchGroup(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptor::GetQuickSwitchGroup"));
	return item ? item->mQuickSwitchGroup : nullptr;
}

float UQPItemDescriptor::GetMenuPriority(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptor::GetMenuPriority"));
	return item ? item->mMenuPriority : 0;
}

bool UQPItemDescriptor::NeedsPickupMapMarker(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::NeedsPickupMapMarker"));
	return item && item->mNeedsPickUpMarker;
}

TSubclassOf<AActor> UQPItemDescriptor::GetClassToScanFor(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetClassToScanFor"));
	return item ? item->mClassToScanFor.LoadSynchronous() : nullptr;
}

TSubclassOf<UQPScannableDetails> UQPItemDescriptor::GetCustomScannableDetails(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetCustomScannableDetails"));
	return item ? item->mCustomScannableDetails : nullptr;
}

void UQPItemDescriptor::GetInventorySettingsWidget(
	TSubclassOf<UQPItemDescriptor> inClass, TSubclassOf<UQPInventorySettingsWidget>& out_widgetClass)
{
	if (const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetInventorySettingsWidget")))
	{
		out_widgetClass = item->mInventorySettingsWidget;
	}
}

EScannableActorType UQPItemDescriptor::GetScannableActorType(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetScannableActorType"));
	return item ? item->mScannableType : EScannableActorType::RTWOT_Default;
}

TSubclassOf<UQPSchematic> UQPItemDescriptor::GetRequiredSchematicToScan(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetRequiredSchematicToScan"));
	return item ? item->mRequiredSchematicToScan : nullptr;
}

FText UQPItemDescriptor::GetScannerDisplayText(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetScannerDisplayText"));
	if (!item)
	{
		return FText();
	}
	return item->mShouldOverrideScannerDisplayText ? item->mScannerDisplayText : item->GetItemNameInternal();
}

FColor UQPItemDescriptor::GetScannerLightColor(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::GetScannerLightColor"));
	return item ? item->mScannerLightColor : FColor(0, 0, 0, 0);
}

int32 UQPItemDescriptor::IsItemEncountered(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPItemDescriptor* const item = FindClassDefaults(inClass, TEXT("QPItemDescriptor::IsItemEncountered"));
	return item ? item->mItemIndex : INDEX_NONE;
}

void UQPItemDescriptor::SetItemEncountered(TSubclassOf<UQPItemDescriptor> inClass, int32 index)
{
	if (UQPItemDescriptor* const item =
			const_cast<UQPItemDescriptor*>(FindClassDefaults(inClass, TEXT("QPItemDescriptor::SetItemEncountered"))))
	{
		item->mItemIndex = index;
	}
}

void UQPItemDescriptor::GetSubCategoriesFromInstance(TArray<TSubclassOf<UQPCategory>>& out_subCategories) const
{
	out_subCategories.Append(mSubCategories);
}

FText UQPItemDescriptor::GetItemNameInternal() const
{
	return mDisplayName;
}

FString UQPItemDescriptor::GetItemNameInternalAsString() const
{
	return GetItemNameInternal().ToString();
}

FText UQPItemDescriptor::GetItemDescriptionInternal() const
{
	return mDescription;
}

UTexture2D* UQPItemDescriptor::Internal_GetSmallIcon() const
{
	return mSmallIcon;
}

UTexture2D* UQPItemDescriptor::Internal_GetBigIcon() const
{
	return mPersistentBigIcon;
}

bool UQPItemDescriptor::Internal_CanItemBePickedup() const
{
	return mForm == EResourceForm::RF_SOLID;
}
