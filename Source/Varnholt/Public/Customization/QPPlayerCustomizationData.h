#pragma once

#include "Customization/QPPlayerCustomizationDesc.h"
#include "Math/Color.h"
#include "QPPlayerCustomizationData.generated.h"

/** The look that a player has chosen. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPlayerCustomizationData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FLinearColor PrimaryColor = FLinearColor::Transparent;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FLinearColor SecondaryColor = FLinearColor::Transparent;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FLinearColor DetailColor = FLinearColor::Transparent;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	TSubclassOf<UQPPlayerHelmetCustomizationDesc> HelmetCustomizationDesc;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	TSubclassOf<UQPPlayerTrinketCustomizationDesc> TrinketCustomizationDesc;
	/** At most one skin for each class of equipment. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	TArray<TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>> EquipmentCustomizationDesc;

	bool operator==(const FPlayerCustomizationData& other) const = default;
};
