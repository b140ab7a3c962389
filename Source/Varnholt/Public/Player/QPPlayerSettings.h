#pragma once

#include "Engine/DeveloperSettings.h"
#include "Internationalization/Text.h"
#include "Math/Color.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPPlayerSettings.generated.h"

class UCameraAnimationSequence;
class UQPItemDescriptor;
class UQPRecipe;

/** Colors by which other players recognize a player. */
USTRUCT(BlueprintType)
struct FPlayerColorData
{
	GENERATED_BODY()

	bool operator==(const FPlayerColorData& other) const = default;

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FLinearColor PingColor = FLinearColor::Transparent;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FLinearColor NametagColor = FLinearColor::Transparent;
};

/** The first player of a new world gets the ingredients of `Recipe`, multiplied by `Amount`. */
USTRUCT()
struct FRecipeAmountPair
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UQPRecipe> Recipe;
	UPROPERTY(EditAnywhere)
	int32 Amount = 0;
};

USTRUCT()
struct FRecipeAmounts
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<FRecipeAmountPair> RecipeAmountPairs;
};

/** Items, inventory slots and colors with which players begin. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPPlayerSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPPlayerSettings* Get() { return GetDefault<UQPPlayerSettings>(); }
	/** Logs an error for each negative number of slots, and sets it to 0. */
	void PostInitProperties() override;

	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultPlayerInventorySlots = 0;
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultArmEquipmentSlots = 0;
	/** Slots from which the player uploads items to the central storage. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultUploadSlots = 0;
	/** Colors that are assigned in turn to players who join. */
	UPROPERTY(EditAnywhere, Config)
	TArray<FPlayerColorData> mPlayerColors;
	UPROPERTY(EditAnywhere, Config)
	FLinearColor mOfflinePlayerColor = FLinearColor::Gray;
	/** Name shown for an offline player whose name is not known. */
	UPROPERTY(EditAnywhere, Config)
	FText mNoCachedPlayerName;
	/** Items that every new player gets. */
	UPROPERTY(EditAnywhere, Config)
	TMap<TSoftClassPtr<UQPItemDescriptor>, int32> mStartingItems;
	/** Recipes by tier. The first player of a new world gets the ingredients for all tiers up to the starting tier. */
	UPROPERTY(EditAnywhere, Config)
	TMap<int32, FRecipeAmounts> mRecipesToGivePlayersPerTier;
	/** Camera movements for walking and sprinting while the player holds nothing. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UCameraAnimationSequence> mDefaultWalkHeadBobCameraAnim;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UCameraAnimationSequence> mDefaultSprintHeadBobCameraAnim;
};
