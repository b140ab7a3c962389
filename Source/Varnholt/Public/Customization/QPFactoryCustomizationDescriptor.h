#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Items/QPItemDescriptor.h"
#include "UObject/SoftObjectPtr.h"
#include "QPFactoryCustomizationDescriptor.generated.h"

class AQPBuildable;
class UQPRecipe;

/**
 * A customization of buildings, for example a color or a pattern. Each customization is a class, whose ID materials receive. There are no
 * instances.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPFactoryCustomizationDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	/** -1 if the class is null. */
	static int32 GetID(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass)
	{
		const UQPFactoryCustomizationDescriptor* const defaults = inClass.GetDefaultObject();
		return defaults ? defaults->ID : INDEX_NONE;
	}
	/** Loads the icon if necessary. Returns null if the icon is not a texture. */
	UTexture2D* GetIcon() const;

	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mValidBuildables;
	UPROPERTY(EditDefaultsOnly)
	int32 ID = 0;
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<UObject> mIcon;
};

/** Two colors for painting. The ID is the index of the color slot that contains the colors, or 255 for custom colors. */
UCLASS()
class VARNHOLT_API UQPFactoryCustomizationDescriptor_Swatch : public UQPFactoryCustomizationDescriptor
{
	GENERATED_BODY()
};

/** Defines how paint reflects light. Some finishes also define the color. */
UCLASS()
class VARNHOLT_API UQPFactoryCustomizationDescriptor_PaintFinish : public UQPFactoryCustomizationDescriptor_Swatch
{
	GENERATED_BODY()
public:
	/** Returns zeros and black if the class is null. */
	UFUNCTION(BlueprintPure)
	static void GetPaintFinishSettings(TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> paintFinish,
		float& out_roughness, float& out_metallic, bool& out_hasForcedColor, FLinearColor& out_forcedColor);

protected:
	UPROPERTY(EditDefaultsOnly)
	float RoughnessValue = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float MetallicValue = 0.f;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mForcedColor = FLinearColor(0, 0, 0, 0);
	UPROPERTY(EditDefaultsOnly)
	bool mHasForcedColor = false;
};

UCLASS()
class VARNHOLT_API UQPFactoryCustomizationDescriptor_Pattern : public UQPFactoryCustomizationDescriptor
{
	GENERATED_BODY()
public:
	const FItemAmount& GetRefundCostOnApplication() const { return mRefundCostOnApplication; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FItemAmount mRefundCostOnApplication;
};

/** A building material. Contains the recipe for each building that can be built from this material. */
UCLASS()
class VARNHOLT_API UQPFactoryCustomizationDescriptor_Material : public UQPFactoryCustomizationDescriptor
{
	GENERATED_BODY()
public:
	const TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& GetBuildableMap() const { return mBuildableMap; }
	bool IsDefaultOfCategory() const { return IsCategoryDefault; }
	/** Sets the recipe for a building, and replaces an earlier one. Returns false if the building already has this recipe. */
	bool AddType(TSubclassOf<AQPBuildable> inBuildable, TSubclassOf<UQPRecipe> inRecipe);
	bool BuildableRecipeIsMappedTo(TSubclassOf<UQPRecipe> inRecipe) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>> mBuildableMap;
	UPROPERTY(EditDefaultsOnly)
	bool IsCategoryDefault = false;
};

UCLASS(Abstract)
class VARNHOLT_API UQPFactoryCustomizationDescriptor_Skin : public UQPFactoryCustomizationDescriptor
{
	GENERATED_BODY()
};

/** All customization descriptors of one kind, for example all patterns. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPFactoryCustomizationCollection : public UObject
{
	GENERATED_BODY()
public:
	TSubclassOf<UQPFactoryCustomizationDescriptor> GetCustomizationClass() const { return mCustomizationClass; }
	const TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& GetCustomizations() const { return mCustomizations; }
	TSubclassOf<UQPFactoryCustomizationDescriptor> GetDefaultCustomization() const
	{
		return mCustomizations.IsEmpty() ? nullptr : mCustomizations[0];
	}

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor> mCustomizationClass;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>> mCustomizations;
};
