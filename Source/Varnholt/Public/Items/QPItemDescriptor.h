#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPItemDescriptor.generated.h"

class AActor;
class UMaterialInterface;
class UQPCategory;
class UQPInventorySettingsWidget;
class UQPItemDescriptor;
class UQPQuickSwitchGroup;
class UQPScannableDetails;
class UQPSchematic;
class UStaticMesh;
class UTexture2D;

UENUM(BlueprintType)
enum class EResourceForm : uint8
{
	RF_INVALID UMETA(DisplayName = "Invalid"),
	RF_SOLID UMETA(DisplayName = "Solid"),
	RF_LIQUID UMETA(DisplayName = "Liquid"),
	RF_GAS UMETA(DisplayName = "Gas"),
	RF_HEAT UMETA(DisplayName = "Heat"),
	RF_LAST_ENUM UMETA(Hidden),
};

/** Returns true for forms that flow through pipes. */
constexpr bool IsFluid(EResourceForm form)
{
	return form == EResourceForm::RF_LIQUID || form == EResourceForm::RF_GAS;
}

/** Category for the number of items that fit into one slot. UQPResourceSettings::mStackSizes defines the number for each category. */
UENUM(BlueprintType)
enum class EStackSize : uint8
{
	SS_ONE UMETA(DisplayName = "One"),
	SS_SMALL UMETA(DisplayName = "Small"),
	SS_MEDIUM UMETA(DisplayName = "Medium"),
	SS_BIG UMETA(DisplayName = "Big"),
	SS_HUGE UMETA(DisplayName = "Huge"),
	SS_FLUID UMETA(DisplayName = "Fluid"),
	SS_LAST_ENUM UMETA(Hidden),
};

UENUM(BlueprintType)
enum class EGasType : uint8
{
	GT_NORMAL UMETA(DisplayName = "Normal"),
	GT_ENERGY UMETA(DisplayName = "Energy"),
	GT_LAST_ENUM UMETA(Hidden),
};

UENUM(BlueprintType)
enum class EScannableActorType : uint8
{
	RTWOT_Default UMETA(DisplayName = "Default"),
	RTWOT_WeakSignal UMETA(DisplayName = "Weak Signal"),
	RTWOT_Fauna UMETA(DisplayName = "Fauna"),
	RTWOT_Flora UMETA(DisplayName = "Flora"),
};

UENUM(BlueprintType)
enum class EDescriptorStatBarType : uint8
{
	DSBT_Damage UMETA(DisplayName = "Damage"),
	DSBT_EnergyEfficiency UMETA(DisplayName = "Energy Efficiency"),
};

UENUM(BlueprintType)
enum class ECompatibleItemType : uint8
{
	CIT_OTHER UMETA(DisplayName = "Other"),
	CIT_AMMO UMETA(DisplayName = "Ammo"),
	CIT_FUEL UMETA(DisplayName = "Fuel"),
	CIT_WEAPON UMETA(DisplayName = "Weapon"),
	CIT_FILTER UMETA(DisplayName = "Filter"),
};

/** A bar in an item's tooltip. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDescriptorStatBar
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EDescriptorStatBarType DescriptorStatBarType = EDescriptorStatBarType::DSBT_Damage;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 Value = 0;
};

/** Camera settings for showing an item. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemView
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float Distance = 200;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FVector FocalOffset = FVector::ZeroVector;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float CameraPitch = -35;
};

/** Items that can be used with another item, for example the ammunition of a weapon. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FCompatibleItemDescriptors
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	ECompatibleItemType CompatibleItemType = ECompatibleItemType::CIT_OTHER;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<TSubclassOf<UQPItemDescriptor>> CompatibleItemDescriptors;
};

/**
 * Describes one type of item. Each type is a subclass. Instances only exist for types that players create, such as blueprints.
 *
 * The static functions can be called on any thread. For classes that are not items, they return an empty value: "N/A", null, 0 or -1.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPItemDescriptor : public UObject
{
	GENERATED_BODY()
public:
	void Serialize(FArchive& archive) override;
	void Serialize(FStructuredArchiveRecord record) override;
	void BeginDestroy() override;

	// Texts, icons and meshes

	UFUNCTION(BlueprintPure)
	static FText GetItemName(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetItemDescription(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetAbbreviatedDisplayName(TSubclassOf<UQPItemDescriptor> inClass);
	/** Returns the same texture as GetBigIcon, because menus scale the icon themselves. */
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetSmallIcon(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetBigIcon(TSubclassOf<UQPItemDescriptor> inClass);
	/** Null if the item has no such material. */
	UFUNCTION(BlueprintPure)
	static UMaterialInterface* GetCrosshairMaterial(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static void GetDescriptorStatBars(TSubclassOf<UQPItemDescriptor> inClass, TArray<FDescriptorStatBar>& out_statBars);
	/** Mesh on conveyor belts and on the ground. */
	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetItemMesh(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FColor GetFluidColor(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FLinearColor GetFluidColorLinear(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FColor GetGasColor(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FLinearColor GetGasColorLinear(TSubclassOf<UQPItemDescriptor> inClass);

	// Properties

	UFUNCTION(BlueprintPure)
	static EResourceForm GetForm(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static EGasType GetGasType(TSubclassOf<UQPItemDescriptor> inClass);
	/** Number of items that fit into one slot. */
	UFUNCTION(BlueprintPure)
	static int32 GetStackSize(TSubclassOf<UQPItemDescriptor> inClass);
	/** Stack size in the unit that players see: cubic meters for fluids, otherwise the number of items. */
	UFUNCTION(BlueprintPure)
	static float GetStackSizeConverted(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetEnergyValue(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetRadioactiveDecay(TSubclassOf<UQPItemDescriptor> inClass);
	/** Inline version for loops over many items. */
	static float GetRadioactiveDecay_inline(TSubclassOf<UQPItemDescriptor> inClass)
	{
		const UQPItemDescriptor* const defaults = inClass.GetDefaultObject();
		return defaults ? defaults->mRadioactiveDecay : 0;
	}
	/** Returns true if the item is radioactive enough to be reported to AQPRadioactivitySubsystem. */
	static bool IsRadioactive(TSubclassOf<UQPItemDescriptor> inClass) { return GetRadioactiveDecay_inline(inClass) > 0.0001f; }
	UFUNCTION(BlueprintPure)
	static bool CanBeDiscarded(TSubclassOf<UQPItemDescriptor> inClass);
	/** Returns true if the game records whether players have picked up this item. */
	UFUNCTION(BlueprintPure)
	static bool RememberPickUp(TSubclassOf<UQPItemDescriptor> inClass);
	static bool CanItemBePickedup(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static bool IsAlienItem(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<FCompatibleItemDescriptors> GetCompatibleItemDescriptors(TSubclassOf<UQPItemDescriptor> inClass);

	/** Returns the widget that shows the item's own settings in the inventory. If inClass is not valid, out_widgetClass is not changed. */
	UFUNCTION(BlueprintPure)
	static void GetInventorySettingsWidget(
		TSubclassOf<UQPItemDescriptor> inClass, TSubclassOf<UQPInventorySettingsWidget>& out_widgetClass);

	// Menus

	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPCategory> GetCategory(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintCallable)
	static void GetSubCategories(TSubclassOf<UQPItemDescriptor> inClass, TArray<TSubclassOf<UQPCategory>>& out_subCategories);
	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPCategory>> GetSubCategoriesOfClass(
		TSubclassOf<UQPItemDescriptor> inClass, TSubclassOf<UQPCategory> category);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPQuickSwitchGroup> GetQuickSwitchGroup(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetMenuPriority(TSubclassOf<UQPItemDescriptor> inClass);

	// Scanning and map markers

	UFUNCTION(BlueprintPure)
	static bool NeedsPickupMapMarker(TSubclassOf<UQPItemDescriptor> inClass);
	static TSubclassOf<AActor> GetClassToScanFor(TSubclassOf<UQPItemDescriptor> inClass);
	static TSubclassOf<UQPScannableDetails> GetCustomScannableDetails(TSubclassOf<UQPItemDescriptor> inClass);
	static EScannableActorType GetScannableActorType(TSubclassOf<UQPItemDescriptor> inClass);
	static TSubclassOf<UQPSchematic> GetRequiredSchematicToScan(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetScannerDisplayText(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FColor GetScannerLightColor(TSubclassOf<UQPItemDescriptor> inClass);

	/** Despite its name, returns the index by which conveyor belts identify the item type. -1 if there is none. */
	static int32 IsItemEncountered(TSubclassOf<UQPItemDescriptor> inClass);
	static void SetItemEncountered(TSubclassOf<UQPItemDescriptor> inClass, int32 index);

	// Functions for items that players create, such as blueprints. These items are objects. All other items exist only as classes.

	UFUNCTION(BlueprintPure)
	FText GetItemNameFromInstance() const { return GetItemNameInternal(); }
	UFUNCTION(BlueprintPure)
	FString GetItemNameFromInstanceAsString() const { return GetItemNameInternalAsString(); }
	UFUNCTION(BlueprintPure)
	FText GetItemDescriptionFromInstance() const { return GetItemDescriptionInternal(); }
	UFUNCTION(BlueprintPure)
	UTexture2D* GetSmallIconFromInstance() const { return Internal_GetSmallIcon(); }
	UFUNCTION(BlueprintPure)
	UTexture2D* GetBigIconFromInstance() const { return Internal_GetBigIcon(); }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPCategory> GetCategoryFromInstance() const { return mCategory; }
	UFUNCTION(BlueprintPure)
	void GetSubCategoriesFromInstance(TArray<TSubclassOf<UQPCategory>>& out_subCategories) const;
	static bool CanItemBePickedup(const UQPItemDescriptor* item) { return item->Internal_CanItemBePickedup(); }
	EResourceForm Form() const { return mForm; }
	EGasType GasType() const { return mGasType; }
	FColor FluidColor() const { return mFluidColor; }
	FColor GasColor() const { return mGasColor; }
	int32 GetConveyorRendererItemIndex() const { return mItemIndex; }

protected:
	virtual FText GetItemNameInternal() const;
	virtual FString GetItemNameInternalAsString() const;
	virtual FText GetItemDescriptionInternal() const;
	virtual UTexture2D* Internal_GetSmallIcon() const;
	virtual UTexture2D* Internal_GetBigIcon() const;
	virtual bool Internal_CanItemBePickedup() const;

	/** False if the item stands for a building or vehicle. Name and description of the building or vehicle are used then. */
	UPROPERTY(Transient)
	bool mUseDisplayNameAndDescription = true;
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	/** Can contain names of input actions, which are replaced by their keys. */
	UPROPERTY(EditDefaultsOnly)
	FText mDescription;
	UPROPERTY(EditDefaultsOnly)
	FText mAbbreviatedDisplayName;
	UPROPERTY(EditDefaultsOnly)
	EStackSize mStackSize = EStackSize::SS_MEDIUM;
	/** True if the trash slot and the resource sink accept the item. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanBeDiscarded = true;
	UPROPERTY(EditDefaultsOnly)
	bool mRememberPickUp = false;
	/** Energy that one item, or one liter of a fluid, releases as fuel, in MJ. */
	UPROPERTY(EditDefaultsOnly)
	float mEnergyValue = 0;
	UPROPERTY(EditDefaultsOnly)
	float mRadioactiveDecay = 0;
	UPROPERTY(EditDefaultsOnly)
	EResourceForm mForm = EResourceForm::RF_SOLID;
	UPROPERTY(EditDefaultsOnly)
	EGasType mGasType = EGasType::GT_NORMAL;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mSmallIcon;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mPersistentBigIcon;
	/** Material of the crosshair while the player holds the item. */
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<UMaterialInterface> mCrosshairMaterial;
	UPROPERTY(EditDefaultsOnly)
	TArray<FDescriptorStatBar> mDescriptorStatBars;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInventorySettingsWidget> mInventorySettingsWidget;
	UPROPERTY(EditDefaultsOnly)
	bool mIsAlienItem = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mConveyorMesh;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCategory> mCategory;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPCategory>> mSubCategories;
	/** Items between which the player can switch with one key. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPQuickSwitchGroup> mQuickSwitchGroup;
	/** Items with lower values come first in menus. */
	UPROPERTY(EditDefaultsOnly)
	float mMenuPriority = 0;
	UPROPERTY(EditDefaultsOnly)
	FColor mFluidColor = FColor(255, 255, 255, 0);
	UPROPERTY(EditDefaultsOnly)
	FColor mGasColor = FColor(255, 255, 255, 0);
	UPROPERTY(EditDefaultsOnly)
	TArray<FCompatibleItemDescriptors> mCompatibleItemDescriptors;
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<AActor> mClassToScanFor;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPScannableDetails> mCustomScannableDetails;
	UPROPERTY(EditDefaultsOnly)
	EScannableActorType mScannableType = EScannableActorType::RTWOT_Default;
	/** The scanner only offers the item after this schematic was purchased. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mRequiredSchematicToScan;
	UPROPERTY(EditDefaultsOnly)
	bool mShouldOverrideScannerDisplayText = false;
	UPROPERTY(EditDefaultsOnly)
	FText mScannerDisplayText;
	UPROPERTY(EditDefaultsOnly)
	FColor mScannerLightColor = FColor(0, 0, 0, 0);
	UPROPERTY(EditDefaultsOnly)
	bool mNeedsPickUpMarker = false;
	UPROPERTY()
	int32 mResourceSinkPoints = 0;
	/** From UQPResourceSettings. -1 until the first call of GetStackSize. */
	UPROPERTY(Transient)
	int32 mCachedStackSize = INDEX_NONE;
	UPROPERTY(Transient)
	int32 mItemIndex = INDEX_NONE;
};
