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

/** By what others know a player. */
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

/** The ingredients of a recipe, so many times. */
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

/** What players begin with. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPPlayerSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPPlayerSettings* Get() { return GetDefault<UQPPlayerSettings>(); }
	/** Says which numbers cannot be, and takes none instead. */
	void PostInitProperties() override;

	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultPlayerInventorySlots = 0;
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultArmEquipmentSlots = 0;
	/** From which the player sends items to the central storage. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultUploadSlots = 0;
	/** Handed out in turn to those who join. */
	UPROPERTY(EditAnywhere, Config)
	TArray<FPlayerColorData> mPlayerColors;
	/** Of bodies whose players have left, and the name of those whose players are not known. */
	UPROPERTY(EditAnywhere, Config)
	FLinearColor mOfflinePlayerColor = FLinearColor::Gray;
	UPROPERTY(EditAnywhere, Config)
	FText mNoCachedPlayerName;
	/** In the pockets of every new player. */
	UPROPERTY(EditAnywhere, Config)
	TMap<TSoftClassPtr<UQPItemDescriptor>, int32> mStartingItems;
	/** To the first player of a world, for every tier up to the one it begins with. */
	UPROPERTY(EditAnywhere, Config)
	TMap<int32, FRecipeAmounts> mRecipesToGivePlayersPerTier;
	/** How the view sways when players have nothing in their hands. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UCameraAnimationSequence> mDefaultWalkHeadBobCameraAnim;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UCameraAnimationSequence> mDefaultSprintHeadBobCameraAnim;
};
