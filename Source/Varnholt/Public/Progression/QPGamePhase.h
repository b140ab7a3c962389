#pragma once

#include "Engine/DataAsset.h"
#include "GameplayTagContainer.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPGamePhase.generated.h"

UENUM(BlueprintType)
enum class EGamePhase : uint8
{
	EGP_EarlyGame,
	EGP_MidGame,
	EGP_LateGame,
	EGP_EndGame,
	EGP_FoodCourt,
	EGP_Victory,
	/** No phase. */
	EGP_NA,
};

/** A phase of the game. Each phase is an asset in the game's `Content` folder. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPGamePhase : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** Loads and returns all phase assets, in order. */
	UFUNCTION(BlueprintCallable)
	static TArray<UQPGamePhase*> GetAllGamePhaseAssetsSorted();

	// Comparison of two phases by their order. The functions for Blueprints return false if a phase is null

	bool operator==(const UQPGamePhase& other) const;
	bool operator!=(const UQPGamePhase& other) const { return !(*this == other); }
	bool operator<(const UQPGamePhase& other) const;
	bool operator<=(const UQPGamePhase& other) const { return !(other < *this); }
	bool operator>(const UQPGamePhase& other) const { return other < *this; }
	bool operator>=(const UQPGamePhase& other) const { return !(*this < other); }
	UFUNCTION(BlueprintPure)
	static bool Less_GamePhaseGamePhase(const UQPGamePhase* a, const UQPGamePhase* b) { return a && b && *a < *b; }
	UFUNCTION(BlueprintPure)
	static bool LessEqual_GamePhaseGamePhase(const UQPGamePhase* a, const UQPGamePhase* b) { return a && b && *a <= *b; }
	UFUNCTION(BlueprintPure)
	static bool Greater_GamePhaseGamePhase(const UQPGamePhase* a, const UQPGamePhase* b) { return a && b && *a > *b; }
	UFUNCTION(BlueprintPure)
	static bool GreaterEqual_GamePhaseGamePhase(const UQPGamePhase* a, const UQPGamePhase* b) { return a && b && *a >= *b; }

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	/** Phases are ordered by mLastTierOfPhase, and then by mPriority. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 mLastTierOfPhase = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPriority = 0.f;
	/** Items that players have to deliver to reach this phase. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mCosts;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EGamePhase mGamePhase = EGamePhase::EGP_EarlyGame;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FGameplayTag mPhaseTag;
};
