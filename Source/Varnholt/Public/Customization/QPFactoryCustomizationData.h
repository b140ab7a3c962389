#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/StructTraits.h"
#include "QPFactoryCustomizationData.generated.h"

class AQPGameState;
class UQPFactoryCustomizationDescriptor;
class UQPFactoryCustomizationDescriptor_Material;
class UQPFactoryCustomizationDescriptor_PaintFinish;
class UQPFactoryCustomizationDescriptor_Pattern;
class UQPFactoryCustomizationDescriptor_Skin;
class UQPFactoryCustomizationDescriptor_Swatch;

/** Two colors and a paint finish. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFactoryCustomizationColorSlot
{
	GENERATED_BODY()
public:
	/** ID of custom colors, which are not in a color slot. All other IDs refer to a color slot. */
	static constexpr int32 CustomID = 255;

	FFactoryCustomizationColorSlot() = default;
	FFactoryCustomizationColorSlot(const FLinearColor& primary, const FLinearColor& secondary)
		: PrimaryColor(primary), SecondaryColor(secondary)
	{
	}

	bool operator==(const FFactoryCustomizationColorSlot& other) const;
	/** Alpha is not sent. Received colors are opaque. */
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY(EditAnywhere, SaveGame)
	FLinearColor PrimaryColor = FLinearColor::Black;
	UPROPERTY(EditAnywhere, SaveGame)
	FLinearColor SecondaryColor = FLinearColor::Black;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> PaintFinish;
};

template <>
struct TStructOpsTypeTraits<FFactoryCustomizationColorSlot> : TStructOpsTypeTraitsBase2<FFactoryCustomizationColorSlot>
{
	enum
	{
		WithNetSerializer = true
	};
};

/** Indices of the custom values that materials read. A color takes three values. */
namespace CustomizationValue
{
	enum
	{
		PrimaryColor = 0,
		SecondaryColor = 3,
		HasPower = 6,
		/** ID of the pattern plus a tenth of its rotation. For example, 3.2 is pattern 3 with rotation 2. */
		Pattern = 7,
		Material = 8,
		Metallic = 9,
		Roughness = 10,
		/** First index for additional values of certain buildings. */
		Extra = 11
	};
}

/** The look of a building or vehicle: the chosen customizations, and the values that its materials read. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFactoryCustomizationData
{
	GENERATED_BODY()
public:
	/** Recalculates the material values in Data. `count` is the size of Data, or -1 for all values. */
	void Initialize(const AQPGameState* gameState, int32 count = -1);
	bool IsInitialized() const { return !Data.IsEmpty(); }
	/** Applies the customizations that are set in `other`. A descriptor for "none" removes the customization. */
	void InlineCombine(const FFactoryCustomizationData& other);
	void GetCustomizationArray(TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations) const;
	void UpdateHasPowerData();
	/** Writes the colors to Data, from which the materials read them. SwatchDesc and the other chosen customizations stay the same. */
	void SetColors(const FFactoryCustomizationColorSlot& colors) { WriteColors(Data, colors); }
	/** Writes the colors and the paint finish to the indices from which materials read them. */
	static void WriteColors(TArray<float>& data, const FFactoryCustomizationColorSlot& colors);

	/** Returns true if the chosen customizations are equal. Does not compare the values for the materials. */
	bool operator==(const FFactoryCustomizationData& other) const;

	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> SwatchDesc;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> PatternDesc;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> MaterialDesc;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> SkinDesc;
	/** Custom colors. Only used if the ID of the swatch is FFactoryCustomizationColorSlot::CustomID. */
	UPROPERTY(EditAnywhere, SaveGame)
	FFactoryCustomizationColorSlot OverrideColorData;
	UPROPERTY(EditAnywhere, SaveGame)
	uint8 PatternRotation = 0;

	UPROPERTY(NotReplicated)
	TArray<float> Data;
	UPROPERTY()
	TArray<float> ExtraData;
	UPROPERTY()
	uint8 ColorSlot = FFactoryCustomizationColorSlot::CustomID;
	UPROPERTY()
	uint8 HasPower = 0;
	/** True if the meshes do not have the materials of the skin yet. */
	UPROPERTY(NotReplicated)
	bool NeedsSkinUpdate = false;

private:
	void SetValue(int32 index, float value);
};
