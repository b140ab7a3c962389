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

/** Two colours and how they shine. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFactoryCustomizationColorSlot
{
	GENERATED_BODY()
public:
	/** In place of a slot's number: colours of one's own. The swatch for these has it as its ID. */
	static constexpr int32 CustomID = 255;

	FFactoryCustomizationColorSlot() = default;
	FFactoryCustomizationColorSlot(const FLinearColor& primary, const FLinearColor& secondary)
		: PrimaryColor(primary), SecondaryColor(secondary)
	{
	}

	bool operator==(const FFactoryCustomizationColorSlot& other) const;
	/** Colours arrive opaque. */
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

/** Where the floats for materials stand. Colours take three of them. */
namespace CustomizationValue
{
	enum
	{
		PrimaryColor = 0,
		SecondaryColor = 3,
		HasPower = 6,
		/** With its rotation in tenths. */
		Pattern = 7,
		Material = 8,
		Metallic = 9,
		Roughness = 10,
		/** Whatever the building adds, from here on. */
		Extra = 11
	};
}

/** How one building or vehicle looks: what was chosen, and the floats that its materials are handed for it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFactoryCustomizationData
{
	GENERATED_BODY()
public:
	/** Works the floats out anew. Without a count, as many as there are. Colour slots come from the game state. */
	void Initialize(const AQPGameState* gameState, int32 count = -1);
	bool IsInitialized() const { return !Data.IsEmpty(); }
	/** Takes over what the other one sets. Numbers that stand for "none" clear the choice. */
	void InlineCombine(const FFactoryCustomizationData& other);
	void GetCustomizationArray(TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations) const;
	void UpdateHasPowerData();
	/** Only what the materials are handed. */
	void SetColors(const FFactoryCustomizationColorSlot& colors) { WriteColors(Data, colors); }
	/** Writes them where materials look for them. */
	static void WriteColors(TArray<float>& data, const FFactoryCustomizationColorSlot& colors);

	/** The same choices. */
	bool operator==(const FFactoryCustomizationData& other) const;

	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> SwatchDesc;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> PatternDesc;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> MaterialDesc;
	UPROPERTY(EditAnywhere, SaveGame)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> SkinDesc;
	/** For the swatch of own colours. */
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
	/** The meshes still have other materials than those of the skin. */
	UPROPERTY(NotReplicated)
	bool NeedsSkinUpdate = false;

private:
	void SetValue(int32 index, float value);
};
